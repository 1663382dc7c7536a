import { formerRows, layTermCorrections, placeOf } from './layTermCorrections';
import type { DecidedRow, RuledRow, SuggestedRow, TermSurvey } from './records';
import { DECIDED } from './termSteps';

const hasBothNames = (row: DecidedRow): boolean =>
  row.finalLogicalName !== '' && row.finalPhysicalName !== '';

/** Only a term with both names is of use in a dictionary, whatever the user thinks of it. */
export const isSelectable = (row: DecidedRow): boolean => row.meetsFinalCriteria && hasBothNames(row);

/**
 * The names that the steps before came to, the latest first, with every row chosen that can be. What the user decided
 * otherwise stands.
 */
export function decideTerms({ step2, step3, step4 }: Partial<TermSurvey>): TermSurvey['step4'] {
  const rows: (RuledRow & Partial<SuggestedRow>)[] = step3?.attributeRows ?? step2?.attributeRows ?? [];
  const decisions = rows.map((row) => {
    const decided: DecidedRow = {
      ...row,
      finalLogicalName: row.llmRefinedLogicalName || row.refinedLogicalName || row.termLogicalName,
      finalPhysicalName: row.llmRefinedPhysicalName || row.refinedPhysicalName || row.termPhysicalName,
      meetsFinalCriteria: false,
      manuallyModifiedCriteria: false,
      isSelected: false,
    };
    const isGood = row.meetsTermCriteria || row.wasRefined || (row.llmApplied ?? row.meetsRefinedCriteria);
    const isTerm = isGood && hasBothNames(decided);
    return { ...decided, meetsFinalCriteria: isTerm, isSelected: isTerm };
  });
  const { attributeRows, aside } = layTermCorrections(decisions, step4, DECIDED);
  return { attributeRows: settleSelection(layChoices(attributeRows, formerRows(step4))), aside };
}

/**
 * The rows as the user has chosen them. A choice that only followed from a name or judgement needs that one to stand.
 */
function layChoices(rows: DecidedRow[], old: DecidedRow[]): DecidedRow[] {
  const chosen = old.filter((row) => row.corrections?.isSelected);
  if (chosen.length === 0) return rows;
  const choices = new Map(chosen.map((row) => [placeOf(row), row.corrections]));
  return rows.map((row) => {
    const { isSelected, meetsFinalCriteria } = choices.get(placeOf(row)) ?? {};
    const followed = !!isSelected?.[2] && isSelected[2] === meetsFinalCriteria?.[2];
    if (!isSelected || (followed && !row.corrections?.meetsFinalCriteria)) return row;
    const [, now, at] = isSelected;
    return {
      ...row,
      isSelected: !!now,
      corrections: { ...row.corrections, isSelected: [row.isSelected, now, at] },
    };
  });
}

/** The selection can hold only what can be selected. */
export const settleSelection = (rows: DecidedRow[]): DecidedRow[] =>
  rows.map((row) => (row.isSelected && !isSelectable(row) ? { ...row, isSelected: false } : row));
