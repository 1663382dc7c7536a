import { layCorrections } from '@/analysis/results/corrections';
import type { DecidedName, ProposedName, Refinement } from './records';

const byOrigin = <Answer extends { origin: string }>(answers: Answer[] = []) =>
  new Map(answers.map((answer) => [answer.origin, answer]));

/** All names of the run, with what the later steps say of them. */
export function proposeNames({ step1, step2, step3 }: Partial<Refinement>): ProposedName[] {
  const ruled = byOrigin(step2?.names);
  const suggested = byOrigin(step3?.names);
  return (step1?.rows ?? []).map((row) => {
    const rule = ruled.get(row.origin);
    const suggestion = suggested.get(row.origin);
    return {
      ...row,
      corrections: undefined,
      rule,
      suggestion,
      proposedName: suggestion?.refinedName || rule?.refinedName || row.name,
      method: suggestion ? 'llm' : rule?.refinedName && rule.reasons.length > 0 ? 'rule' : 'none',
    };
  });
}

export const needsLlm = ({ rule }: ProposedName): boolean => !!rule?.needsLLM;

export const isByHand = ({ finalName, proposedName }: DecidedName): boolean => finalName !== proposedName;

/** A name that was emptied stays as it is. */
export const isChanged = ({ finalName, name }: Pick<DecidedName, 'finalName' | 'name'>): boolean =>
  !!finalName && finalName !== name;

/** The proposed names, with what the user has made of them. */
export function decidedNames(results: Partial<Refinement>): DecidedName[] {
  const proposed = proposeNames(results).map((row) => {
    const decided = { ...row, finalName: row.proposedName };
    return { ...decided, isChosen: isChanged(decided) };
  });
  return layCorrections(proposed, results.step4?.rows);
}
