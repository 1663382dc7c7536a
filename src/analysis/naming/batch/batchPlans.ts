import { createViewState } from '@/core/state/viewState';
import { forgetBetweenUsers } from '@/core/storage/forgetUser';
import {
  type AttributeApplyResult,
  applyAttributeChanges,
  isUndone,
  type PlannedRow,
} from './applyAttributeChanges';
import type { AttributeCompareRow } from './compareAttributes';
import type { BatchSetup } from './records';

/** What a file would change, as the user sees it before it is done. */
export interface BatchPlan {
  id: string;
  /** How the file was read. */
  setup: BatchSetup;
  rows: AttributeCompareRow[];
  applied?: AttributeApplyResult;
}

/** The newest plan of each record. They are too big to be kept with it, and can be made again. */
export const batchPlans = createViewState<Record<string, BatchPlan | undefined>>({});
forgetBetweenUsers('attribute batch', () => batchPlans.set({}));

export const keepPlan = (modelKey: string, plan: BatchPlan): void =>
  batchPlans.set({ ...batchPlans.get(), [modelKey]: plan });

/** What was applied and still stands: after an undo the plan can be applied again. */
export const standingResult = ({ applied }: BatchPlan): AttributeApplyResult | undefined =>
  applied && !isUndone(applied) ? applied : undefined;

export const modifiedRows = ({ rows }: BatchPlan): PlannedRow[] =>
  rows.flatMap(({ changeType, original, fieldChanges }) =>
    changeType === 'modify' && original ? [{ original, fieldChanges }] : [],
  );

export function applyPlan(modelKey: string, plan: BatchPlan): AttributeApplyResult {
  const applied = applyAttributeChanges(modifiedRows(plan));
  if (applied.success > 0) keepPlan(modelKey, { ...plan, applied });
  return applied;
}
