import type { NameRow, Refinement, RuleResult, SuggestedName } from './records';

/** A name with what the steps have made of it so far. */
export interface ProposedName extends NameRow {
  rule?: RuleResult;
  suggestion?: SuggestedName;
  /** The best name that the steps have found: the one it has where they found none. */
  proposedName: string;
  method: 'llm' | 'rule' | 'none';
}

type About = Pick<NameRow, 'id' | 'name' | 'physicalName'>;

/** A function that finds what was said of a name, as long as it is still called the same. */
export function answersTo<Answer extends About>(answers: Answer[] = []) {
  const byId = new Map(answers.map((answer) => [answer.id, answer]));
  return ({ id, name, physicalName }: About): Answer | undefined => {
    const answer = byId.get(id);
    return answer?.name === name && answer.physicalName === physicalName ? answer : undefined;
  };
}

/** All names of the run, with what the later steps say of them. */
export function proposeNames({ step1, step2, step3 }: Partial<Refinement>): ProposedName[] {
  const ruledName = answersTo(step2?.names);
  const suggestedName = answersTo(step3?.names);
  return (step1?.rows ?? []).map((row) => {
    const rule = ruledName(row)?.rule;
    const suggestion = suggestedName(row);
    const isRuled = !!rule?.refinedName && rule.reasons.length > 0;
    return {
      ...row,
      rule,
      suggestion,
      proposedName: suggestion?.refinedName || rule?.refinedName || row.name,
      method: suggestion ? 'llm' : isRuled ? 'rule' : 'none',
    };
  });
}
