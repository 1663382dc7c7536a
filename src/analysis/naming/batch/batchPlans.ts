import { createViewState } from '@/core/state/viewState';
import { forgetBetweenUsers } from '@/core/storage/forgetUser';
import { breathe } from '@/core/support/breathe';
import type { AttrGroup } from '@/model/records/attributes';
import type { ModelRecord } from '@/model/records/model';
import { type AttributeApplyResult, applyAttributeChanges, findRefused } from './applyAttributeChanges';
import { ATTRIBUTE_BATCH_COLUMNS, batchRowsOfAll } from './batchColumns';
import { uploadIn } from './batchUpload';
import { type AttributeCompareRow, compareAttributes } from './compareAttributes';
import type { PlannedRow } from './correctRows';
import type { BatchSetup, ChangedRows } from './records';
import { isUndone } from './revertChanges';

/** What a file would change, as the user sees it before it is done. */
export interface BatchPlan {
  id: string;
  /** How the file was read. */
  setup: BatchSetup;
  rows: AttributeCompareRow[];
  /** What it was compared with, by model. */
  attrs: AttrGroup[][];
  /** What the file changed when it was applied before a restart. */
  changed?: ChangedRows;
  applied?: AttributeApplyResult;
}

/** The newest plan of each record. Plans are too big to be stored with the record, and can be made again. */
export const batchPlans = createViewState<Record<string, BatchPlan | undefined>>({});
forgetBetweenUsers('attribute batch', () => batchPlans.set({}));

const keepPlan = (modelKey: string, plan: BatchPlan): void =>
  batchPlans.set({ ...batchPlans.get(), [modelKey]: plan });

/** What was applied and still stands: after an undo the plan can be applied again. */
export const standingResult = (
  { applied }: BatchPlan,
  openModels: ModelRecord[],
): AttributeApplyResult | undefined => (applied && !isUndone(applied, openModels) ? applied : undefined);

/** Compares the models with the file of the setup, and notes its plan under `id`. */
export async function makePlan(
  modelKey: string,
  id: string,
  models: ModelRecord[],
  setup: BatchSetup,
  breatheNow: () => Promise<void> = breathe,
  changed?: ChangedRows,
): Promise<BatchPlan> {
  const upload = setup.file ? uploadIn(setup.file) : { columns: [], rows: [] };
  const differing = await compareAttributes(batchRowsOfAll(models), upload, setup, breatheNow);
  const compared = changed ? withoutLaterEdits(differing, changed) : differing;
  const refused = await findRefused(modifiedRows(compared), breatheNow);
  const rows = compared.map((row): AttributeCompareRow => {
    const errorMessage = row.changeType === 'modify' && row.original && refused.get(row.original);
    return errorMessage ? { ...row, changeType: 'error', fieldChanges: {}, errorMessage } : row;
  });
  const plan = { id, setup, rows, attrs: models.map(({ attrs }) => attrs), changed };
  keepPlan(modelKey, plan);
  return plan;
}

/** What an applied file may still change: all else that differs was edited since, or followed its identifier. */
function withoutLaterEdits(rows: AttributeCompareRow[], changed: ChangedRows): AttributeCompareRow[] {
  const places = new Map(Object.entries(changed).map(([field, indexes]) => [field, new Set(indexes)]));
  return rows.map((row) => {
    if (row.changeType !== 'modify') return row;
    const left = Object.entries(row.fieldChanges).filter(([field]) => places.get(field)?.has(row.rowIndex));
    const changeType = left.length > 0 ? 'modify' : 'unchanged';
    return { ...row, fieldChanges: Object.fromEntries(left), changeType };
  });
}

/** Nothing for a plan without changes: its file was applied before, and all of that may still be undone. */
export const changedRowsOf = ({ rows }: BatchPlan): ChangedRows | undefined =>
  rows.some(({ changeType }) => changeType === 'modify')
    ? Object.fromEntries(
        ATTRIBUTE_BATCH_COLUMNS.map(({ key }) => [
          key,
          rows.flatMap(({ changeType, fieldChanges, rowIndex }) =>
            changeType === 'error' || fieldChanges[key] ? rowIndex : [],
          ),
        ]),
      )
    : undefined;

const modifiedRows = (rows: AttributeCompareRow[]): PlannedRow[] =>
  rows.flatMap(({ changeType, original, fieldChanges }) =>
    changeType === 'modify' && original ? [{ original, fieldChanges }] : [],
  );

export function applyPlan(modelKey: string, plan: BatchPlan): AttributeApplyResult {
  const applied = applyAttributeChanges(modifiedRows(plan.rows));
  if (applied.success > 0) keepPlan(modelKey, { ...plan, applied });
  return applied;
}
