/*
 * Turns the reviewed proposals into the lists of names that can be applied, grouped by model. It
 * combines the decisions of this run with those in the stored reviews of other models, stores the
 * lists, and returns the rows for the review.
 */
import type { StepJob } from '@/analysis/workflow/defineWorkflow';
import { type RefinedName, workflowActions } from '@/core/state/daExtensionSlice';
import { store } from '@/core/state/store';
import type { NameKind } from './nameKinds';
import { decidedEverywhere, decidedNames, isByHand, isChanged, withOthers } from './proposeNames';
import type { Refinement } from './records';

/** Keeps the changed names for whoever applies them, each with its own model. */
export function decideNames(
  { records, result, hasChoice }: NameKind,
  { results, modelKey, say }: StepJob<Refinement>,
): Refinement['step4'] {
  const before = decidedNames(results);
  const rows = decidedEverywhere(results, store.getState().base.daExtension[records], modelKey);
  // The model of this run has a list from the start, so a run that changes nothing still stores an
  // empty one for it.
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
  // Rows are paired with the earlier decisions by index, so both lists must have the same order
  // and length.
  const keptCount = rows.filter((row, i) => isByHand(row) && row.finalName !== before[i].finalName).length;
  say(
    `정제 결과 저장 완료 (${count.toLocaleString()}개 항목 변경)`,
    keptCount > 0
      ? `다른 모델의 정제에서 직접 고친 이름 ${keptCount.toLocaleString()}개는 그대로 둡니다.`
      : undefined,
  );
  return { rows: withOthers(rows, results.step4?.rows) };
}
