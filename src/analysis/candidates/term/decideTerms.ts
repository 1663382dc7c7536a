import type { Corrections } from '@/analysis/results/corrections';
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
  return { attributeRows: settleSelection(layChoices(attributeRows, formerRows(rows, step4))), aside };
}

/** Whether the row is chosen or left out only because of how the user has judged it. */
const hasFollowed = ({ isSelected, meetsFinalCriteria }: Corrections = {}): boolean =>
  !!isSelected?.[2] && isSelected[2] === meetsFinalCriteria?.[2];

/**
 * The rows as the user has chosen them. A choice that only followed from a judgement needs that one to stand. A column
 * that was chosen when he gave it a name stays so with that name.
 */
function layChoices(rows: DecidedRow[], old: DecidedRow[]): DecidedRow[] {
  const corrected = old.filter((row) => row.corrections);
  if (corrected.length === 0) return rows;
  const former = new Map(corrected.map((row) => [placeOf(row), row]));
  return rows.map((row) => {
    const { corrections: said, isSelected: wasChosen } = former.get(placeOf(row)) ?? {};
    const { finalLogicalName, finalPhysicalName, meetsFinalCriteria } = row.corrections ?? {};
    if (!said?.isSelected || (hasFollowed(said) && !meetsFinalCriteria)) {
      return wasChosen && (finalLogicalName || finalPhysicalName) ? { ...row, isSelected: true } : row;
    }
    const [, now, at] = said.isSelected;
    return {
      ...row,
      isSelected: !!now,
      corrections: { ...row.corrections, isSelected: [row.isSelected, now, at] },
    };
  });
}

/** The row with other names. If it was chosen or left out only for its old ones, that is decided anew. */
export function withNames(row: DecidedRow, logicalName: string, physicalName: string): DecidedRow {
  const renamed = DECIDED.rename(row, logicalName, physicalName);
  return hasFollowed(row.corrections) ? { ...renamed, isSelected: isSelectable(renamed) } : renamed;
}

/** The row as the user wants it, which counts from now on even where it is back at what it was. */
export function withChoice(row: DecidedRow, isSelected: boolean): DecidedRow {
  if (row.isSelected === isSelected) return row;
  const { isSelected: _followed, ...corrections } = row.corrections ?? {};
  return { ...row, isSelected, corrections };
}

/** The selection can hold only what can be selected. */
export const settleSelection = (rows: DecidedRow[]): DecidedRow[] =>
  rows.map((row) => (row.isSelected && !isSelectable(row) ? { ...row, isSelected: false } : row));
