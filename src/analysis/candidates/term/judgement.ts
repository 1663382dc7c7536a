import type { TermCandidateRow } from './records';
import type { TermStep } from './termSteps';

export type Judgement<Row extends TermCandidateRow> = ReturnType<typeof judgementOf<Row>>;

/** Judging rows by hand: alone, or together with the others of the same names. */
export function judgementOf<Row extends TermCandidateRow>({
  logicalName,
  physicalName,
  isMet,
  isByHand,
  original,
}: TermStep<Row>) {
  const isNamesake = (one: Row, other: Row) =>
    one[logicalName] === other[logicalName] && one[physicalName] === other[physicalName];
  return {
    namesOf: (row: Row) => ({ logical: String(row[logicalName]), physical: String(row[physicalName]) }),
    isMet: (row: Row): boolean => !!row[isMet],
    isByHand: (row: Row): boolean => !!row[isByHand],

    /** The row and all that have its names and are judged like it. */
    alike: (rows: Row[], row: Row): Row[] =>
      rows.filter((other) => isNamesake(other, row) && other[isMet] === row[isMet]),

    /** `rows` with `chosen` judged the other way, which counts also where it is back at what the step had found. */
    turn(rows: Row[], chosen: Row[]): Row[] {
      const turned = new Set(chosen);
      return rows.map((row) => {
        if (!turned.has(row)) return row;
        const { [isMet]: _before, ...corrections } = row.corrections ?? {};
        const judged = { [isMet]: !row[isMet], [isByHand]: true, [original]: row[original] ?? row[isMet] };
        return { ...row, ...judged, corrections };
      });
    },

    /** Takes back what was done by hand to the row and to others of its names. */
    restore: (rows: Row[], row: Row): Row[] =>
      rows.map((other) => {
        if (!isNamesake(other, row) || !other[isByHand] || other[original] === undefined) return other;
        const found = { [isMet]: other[original], [isByHand]: false, [original]: undefined };
        if (other[isMet] !== other[original]) return { ...other, ...found };
        // With no change to be noted, his judgement would come back with the next run.
        const { [isMet]: _judged, ...corrections } = other.corrections ?? {};
        return { ...other, ...found, corrections };
      }),
  };
}

export const replaceRow = <Row>(rows: Row[], row: Row, next: Row): Row[] => {
  const at = rows.indexOf(row);
  return at < 0 ? rows : rows.with(at, next);
};
