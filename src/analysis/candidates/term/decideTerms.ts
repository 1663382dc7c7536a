import type { DecidedRow, SuggestedRow, TermSurvey } from './records';

/** Only a term with both names is of use in a dictionary. */
export const isSelectable = (row: DecidedRow): boolean =>
  row.meetsFinalCriteria && row.finalLogicalName !== '' && row.finalPhysicalName !== '';

/** The names that the steps before came to, the latest first, with every row chosen that can be. */
export function decideTerms({ step2, step3 }: Partial<TermSurvey>): DecidedRow[] {
  const rows: (Partial<SuggestedRow> & NonNullable<typeof step2>['attributeRows'][number])[] =
    step3?.attributeRows ?? step2?.attributeRows ?? [];
  return rows.map((row) => {
    const decided: DecidedRow = {
      ...row,
      finalLogicalName: row.llmRefinedLogicalName || row.refinedLogicalName || row.termLogicalName,
      finalPhysicalName: row.llmRefinedPhysicalName || row.refinedPhysicalName || row.termPhysicalName,
      meetsFinalCriteria:
        row.meetsTermCriteria || row.wasRefined || (row.llmApplied ?? row.meetsRefinedCriteria),
      manuallyModifiedCriteria: false,
      isSelected: false,
    };
    return { ...decided, isSelected: isSelectable(decided) };
  });
}

/** The selection can hold only what can be selected. */
export const settleSelection = (rows: DecidedRow[]): DecidedRow[] =>
  rows.map((row) => (row.isSelected && !isSelectable(row) ? { ...row, isSelected: false } : row));
