import { createViewState } from '@/core/state/viewState';
import { forgetBetweenUsers } from '@/core/storage/forgetUser';
import { breathe } from '@/core/support/breathe';
import type { AttrGroup } from '@/model/records/attributes';
import type { ModelRecord } from '@/model/records/model';
import { type AttributeApplyResult, applyAttributeChanges, findRefused } from './applyAttributeChanges';
import { batchRowsOfAll } from './batchColumns';
import { uploadIn } from './batchUpload';
import { type AttributeCompareRow, compareAttributes } from './compareAttributes';
import type { PlannedRow } from './correctRows';
import type { BatchSetup } from './records';
import { isUndone } from './revertChanges';

/** What a file would change, as the user sees it before it is done. */
export interface BatchPlan {
  id: string;
  /** How the file was read. */
  setup: BatchSetup;
  rows: AttributeCompareRow[];
  /** What it was compared with, by model. */
  attrs: AttrGroup[][];
  /** Foreign keys that took the new type of their identifier when the file was applied before a restart. */
  followers: number;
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
  followers = 0,
): Promise<BatchPlan> {
  const upload = setup.file ? uploadIn(setup.file) : { columns: [], rows: [] };
  const compared = await compareAttributes(batchRowsOfAll(models), upload, setup, breatheNow);
  const refused = await findRefused(modifiedRows(compared), breatheNow);
  const rows = compared.map((row): AttributeCompareRow => {
    const errorMessage = row.changeType === 'modify' && row.original && refused.get(row.original);
    return errorMessage ? { ...row, changeType: 'error', fieldChanges: {}, errorMessage } : row;
  });
  const plan = {
    id,
    setup,
    rows: withoutFollowers(rows, followers),
    attrs: models.map(({ attrs }) => attrs),
    followers,
  };
  keepPlan(modelKey, plan);
  return plan;
}

/**
 * What a file that was applied has left. The keys that followed their identifiers then are not to get the types back that it
 * still has for them; where it has one for an identifier, too, all of it was undone.
 */
function withoutFollowers(rows: AttributeCompareRow[], followers: number): AttributeCompareRow[] {
  const retyped = rows.filter(
    ({ fieldChanges }) => fieldChanges.dataType || fieldChanges.dataLength || fieldChanges.dataPrecision,
  );
  if (retyped.length > followers || !retyped.every(({ original }) => original?.isFK)) return rows;
  return rows.map((row) => {
    if (row.changeType !== 'modify') return row;
    const { dataType, dataLength, dataPrecision, ...fieldChanges } = row.fieldChanges;
    return {
      ...row,
      fieldChanges,
      changeType: Object.keys(fieldChanges).length > 0 ? 'modify' : 'unchanged',
    };
  });
}

const modifiedRows = (rows: AttributeCompareRow[]): PlannedRow[] =>
  rows.flatMap(({ changeType, original, fieldChanges }) =>
    changeType === 'modify' && original ? [{ original, fieldChanges }] : [],
  );

export function applyPlan(modelKey: string, plan: BatchPlan): AttributeApplyResult {
  const applied = applyAttributeChanges(modifiedRows(plan.rows));
  if (applied.success > 0) keepPlan(modelKey, { ...plan, applied });
  return applied;
}
