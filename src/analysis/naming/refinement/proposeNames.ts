import { followModels, layCorrections } from '@/analysis/results/corrections';
import type { WorkflowMap } from '@/core/state/daExtensionSlice';
import type { NameKind } from './nameKinds';
import type { DecidedName, NameRow, ProposedName, Refinement } from './records';

const byOrigin = <Answer extends { origin: string }>(answers: Answer[] = []) =>
  new Map(answers.map((answer) => [answer.origin, answer]));

/** All names of the run, with what the later steps say of them. */
export function proposeNames({ step1, step2, step3 }: Partial<Refinement>): ProposedName[] {
  const ruled = byOrigin(step2?.names);
  const suggested = byOrigin(step3?.names);
  return (step1?.rows ?? []).map((row) => {
    const rule = ruled.get(row.origin);
    // Where the rules have a name by now, theirs counts.
    const suggestion = rule?.needsLLM === false ? undefined : suggested.get(row.origin);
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

/** Tells that all names of the model fit; nothing where some don't, or where the user has called one unfit since. */
export const noTargetsText = ({ noun }: NameKind, { rows }: Refinement['step1']): string | false =>
  rows.every(({ isTarget, isValid }) => isValid && !isTarget) &&
  `부적합한 ${noun}명이 없어 정제할 항목이 없습니다.`;

export const needsLlm = ({ rule }: ProposedName): boolean => !!rule?.needsLLM;

export const isByHand = ({ finalName, proposedName }: DecidedName): boolean => finalName !== proposedName;

/** A name that was emptied stays as it is. */
export const isChanged = ({ finalName, name }: Pick<DecidedName, 'finalName' | 'name'>): boolean =>
  !!finalName && finalName !== name;

/** The proposed names, with what the user has made of them. A new name is chosen unless he has said otherwise. */
export function decidedNames(results: Partial<Refinement>): DecidedName[] {
  const proposed = proposeNames(results).map((row): DecidedName => {
    const finalName = row.proposedName;
    return { ...row, finalName, isChosen: isChanged({ finalName, name: row.name }) };
  });
  const decided = followModels(proposed, results.step4?.rows);
  const named = layCorrections(proposed, decided);
  const chosen = proposed.map((row, i) =>
    named[i] === row ? row : { ...row, isChosen: isChanged(named[i]) },
  );
  return layCorrections(chosen, decided);
}

/** What was said `before` of names that this run left out, such as those of another model. */
export function othersIn<Said extends { origin: string }>(
  rows: { origin: string }[],
  before: Said[] = [],
): Said[] {
  const here = new Set(rows.map(({ origin }) => origin));
  return before.filter(({ origin }) => !here.has(origin));
}

/** The rows to store: corrected ones that this run left out come behind them. */
export const withOthers = (rows: DecidedName[], before?: DecidedName[]): DecidedName[] => [
  ...rows,
  ...othersIn(rows, followModels(rows, before)).filter(({ corrections }) => corrections),
];

const now = () => new Date().toISOString();

export const withChoice = (row: DecidedName, isChosen: boolean): DecidedName => ({
  ...row,
  isChosen,
  decidedAt: now(),
});

/** The row with a name of the user's own. It decides anew whether the row is chosen. */
export function withName(row: DecidedName, finalName: string): DecidedName {
  const { isChosen, ...corrections } = row.corrections ?? {};
  return { ...row, finalName, decidedAt: now(), corrections };
}

/** Rows of earlier versions tell it by their corrections only. */
const lastWordOn = ({ decidedAt, corrections }: DecidedName): string =>
  decidedAt ?? corrections?.finalName?.[2] ?? corrections?.isChosen?.[2] ?? '';

const placeOf = ({ entityId, attrId }: NameRow, name: string): string =>
  JSON.stringify([entityId, attrId, name]);

/**
 * `rows`, where a name fits that the user has put in the place of a proposed one, whatever the rules say of it. It does
 * so in copies of the model, too.
 */
export function acceptNamesByHand(rows: NameRow[], reviews: WorkflowMap): NameRow[] {
  // The type holds: only refinements write these records.
  const reviewed = (Object.values(reviews) as Partial<Refinement>[]).flatMap(
    ({ step4 }) => step4?.rows ?? [],
  );
  const byHand = new Set(
    reviewed
      .filter(({ finalName, corrections }) => finalName && corrections?.finalName)
      .map((row) => placeOf(row, row.finalName)),
  );
  return rows.map((row) => (byHand.has(placeOf(row, row.name)) ? { ...row, isValid: true } : row));
}

/**
 * The decided names of the review of `modelKey`, with what the user has said of them in the others of `reviews`. His last
 * word on a name counts, also when it took back what he had said before.
 */
export function decidedEverywhere(
  results: Partial<Refinement>,
  reviews: WorkflowMap,
  modelKey: string,
): DecidedName[] {
  const { [modelKey]: _own, ...others } = reviews;
  const fresh = results.step1?.rows ?? [];
  const own = followModels(fresh, results.step4?.rows);
  const models = new Set(fresh.map((row) => row.modelKey));
  // The type holds: only refinements write these records.
  const said = (Object.values(others) as Partial<Refinement>[])
    .flatMap(({ step4 }) => step4?.rows.filter((row) => models.has(row.modelKey)) ?? [])
    .concat(own)
    .filter(lastWordOn)
    .sort((one, other) => lastWordOn(one).localeCompare(lastWordOn(other)));
  return decidedNames({ ...results, step4: { rows: [...own, ...said] } });
}
