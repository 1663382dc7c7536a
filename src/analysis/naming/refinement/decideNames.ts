import type { StepJob } from '@/analysis/workflow/defineWorkflow';
import { type RefinedName, workflowActions } from '@/core/state/daExtensionSlice';
import { store } from '@/core/state/store';
import type { NameKind } from './nameKinds';
import { answersTo, type ProposedName, proposeNames } from './proposeNames';
import type { Refinement } from './records';

export interface DecidedName extends ProposedName {
  finalName: string;
}

export const isByHand = ({ finalName, proposedName }: DecidedName): boolean => finalName !== proposedName;

/** A name that was emptied stays as it is. */
export const isChanged = ({ finalName, name }: DecidedName): boolean => !!finalName && finalName !== name;

/** The names that the steps propose, except where the user has saved one of his own for the same name. */
export function finalNames(results: Partial<Refinement>): DecidedName[] {
  const ownName = answersTo(results.step4?.ownNames);
  return proposeNames(results).map((row) => ({
    ...row,
    finalName: ownName(row)?.finalName ?? row.proposedName,
  }));
}

/** Keeps the changed names for whoever applies them, each with its own model. */
export function decideNames(
  kind: NameKind,
  { results, modelKey, say }: StepJob<Refinement>,
  rows = finalNames(results),
  isChosen: (row: DecidedName) => boolean = () => true,
): Refinement['step4'] {
  const names: Record<string, RefinedName[]> = { [modelKey]: [] };
  const changed: RefinedName[] = [];
  for (const row of rows) {
    names[row.modelKey] ??= [];
    if (!isChanged(row) || !isChosen(row)) continue;
    const { entityId, attrId, entityName, physicalName, name: originalName, finalName: refinedName } = row;
    const decided = { entityId, attrId, entityName, physicalName, originalName, refinedName };
    changed.push(decided);
    names[row.modelKey].push(decided);
  }
  store.dispatch(workflowActions.storeRefinedNames({ kind: kind.result, names }));
  say(`정제 결과 저장 완료 (${changed.length.toLocaleString()}개 항목 변경)`);
  const ownNames = rows
    .filter(isByHand)
    .map(({ id, name, physicalName, finalName }) => ({ id, name, physicalName, finalName }));
  return { changed, ownNames };
}
