import { layTermCorrections } from './layTermCorrections';
import type { DecidedRow, RuledRow, SuggestedRow, TermSurvey } from './records';

const hasBothNames = (row: DecidedRow): boolean =>
  row.finalLogicalName !== '' && row.finalPhysicalName !== '';

/** Only a term with both names is of use in a dictionary, whatever the user thinks of it. */
export const isSelectable = (row: DecidedRow): boolean => row.meetsFinalCriteria && hasBothNames(row);

/**
 * The names that the steps before came to, the latest first, with every row chosen that can be. What the user decided
 * otherwise stands.
 */
export function decideTerms({ step2, step3, step4 }: Partial<TermSurvey>): DecidedRow[] {
  const rows: (RuledRow & Partial<SuggestedRow>)[] = step3?.attributeRows ?? step2?.attributeRows ?? [];
  const decisions = rows.map((row) => {
    const decided: DecidedRow = {
      ...row,
      corrections: undefined,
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
  return settleSelection(layTermCorrections(decisions, step4?.attributeRows));
}

/** The selection can hold only what can be selected. */
export const settleSelection = (rows: DecidedRow[]): DecidedRow[] =>
  rows.map((row) => (row.isSelected && !isSelectable(row) ? { ...row, isSelected: false } : row));
