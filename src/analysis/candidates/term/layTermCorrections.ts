import { type Corrections, followModels } from '@/analysis/results/corrections';
import type { TermCandidateRow, TermRows } from './records';
import type { TermStep } from './termSteps';

/**
 * When the user last gave a name of this side, "Logical" or "Physical", in an earlier step. Who ignores what the
 * language model suggests gives none.
 */
const lastNamed = (corrections: Corrections = {}, side: string): string =>
  Object.entries(corrections).reduce((latest, [field, [, , at = '']]) => {
    const isIgnored = field.startsWith('llm') && corrections.llmApplied?.[1] === false;
    return field.endsWith(`${side}Name`) && !isIgnored && at > latest ? at : latest;
  }, '');

/** What there was before the `fresh` rows, with what had been set aside. */
export const formerRows = <Row extends TermCandidateRow>(
  fresh: TermCandidateRow[],
  { attributeRows = [], aside = [] }: Partial<TermRows<Row>> = {},
): Row[] => followModels(fresh, [...aside, ...attributeRows]);

/** Tells which attribute a row is about, whatever that is called by now. */
export const placeOf = ({ origin }: TermCandidateRow): string =>
  JSON.stringify(JSON.parse(origin).slice(0, 3));

/** Those of the `old` rows whose attributes aren't among the `fresh` ones. */
export function leftOutOf<Row extends TermCandidateRow>(fresh: TermCandidateRow[], old: Row[]): Row[] {
  const places = new Set(fresh.map(placeOf));
  return old.filter((row) => !places.has(placeOf(row)));
}

/**
 * The rows of a new run, with the names that the user gave in the `former` ones. His last word counts, in whatever step
 * he said it, until the attribute is called otherwise; all else follows from the names. How he judged a row counts as
 * long as it has the names that he judged. What he said of attributes that aren't there now is set aside: an undo
 * brings them back, or the next run looks at their model again.
 */
export function layTermCorrections<Row extends TermCandidateRow>(
  fresh: Row[],
  former: TermRows<Row> | undefined,
  { logicalName, physicalName, isMet, isByHand, original, rename }: TermStep<Row>,
): TermRows<Row> {
  const old = formerRows(fresh, former).filter((row) => row.corrections);
  if (old.length === 0) return { attributeRows: fresh };
  const corrected = new Map(old.map((row) => [row.origin, row]));
  const attributeRows = fresh.map((row) => {
    const before = corrected.get(row.origin);
    if (!before?.corrections) return row;
    const { [logicalName]: logical, [physicalName]: physical, [isMet]: judgement } = before.corrections;
    const laid: Corrections = {};
    if (logical && (logical[2] ?? '') >= lastNamed(row.corrections, 'Logical')) laid[logicalName] = logical;
    const isSameColumn = before.attrPhysicalName === row.attrPhysicalName;
    if (physical && isSameColumn && (physical[2] ?? '') >= lastNamed(row.corrections, 'Physical')) {
      laid[physicalName] = physical;
    }
    const nameIn = (field: keyof Row & string) => String(laid[field]?.[1] ?? row[field]);
    const named = Object.keys(laid).length > 0 ? rename(row, nameIn(logicalName), nameIn(physicalName)) : row;
    const isJudged =
      judgement && named[logicalName] === before[logicalName] && named[physicalName] === before[physicalName];
    if (isJudged) laid[isMet] = judgement;
    const corrections = Object.entries(laid).map(([field, [, now, at]]) => [
      field,
      [row[field as keyof Row], now, at],
    ]);
    return {
      ...named,
      ...(isJudged && {
        [isMet]: before[isMet],
        [isByHand]: before[isByHand],
        [original]: named[original] ?? named[isMet],
      }),
      corrections: { ...row.corrections, ...Object.fromEntries(corrections) },
    };
  });
  return { attributeRows, aside: leftOutOf(fresh, old) };
}
