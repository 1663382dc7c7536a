import type { StepJob } from '@/analysis/workflow/defineWorkflow';
import { type RefinedName, workflowActions } from '@/core/state/daExtensionSlice';
import { store } from '@/core/state/store';
import type { NameKind } from './nameKinds';
import { decidedNames, isChanged, withOthers } from './proposeNames';
import type { Refinement } from './records';

/** Keeps the changed names for whoever applies them, each with its own model. */
export function decideNames(
  { result, hasChoice }: NameKind,
  { results, modelKey, say }: StepJob<Refinement>,
): Refinement['step4'] {
  const rows = decidedNames(results);
  const names: Record<string, RefinedName[]> = { [modelKey]: [] };
  let count = 0;
  for (const row of rows) {
    names[row.modelKey] ??= [];
    if (!isChanged(row) || (hasChoice && !row.isChosen)) continue;
    const { entityId, attrId, entityName, physicalName, name: originalName, finalName: refinedName } = row;
    names[row.modelKey].push({ entityId, attrId, entityName, physicalName, originalName, refinedName });
    count += 1;
  }
  store.dispatch(workflowActions.storeRefinedNames({ kind: result, names }));
  say(`정제 결과 저장 완료 (${count.toLocaleString()}개 항목 변경)`);
  return { rows: withOthers(rows, results.step4?.rows) };
}
