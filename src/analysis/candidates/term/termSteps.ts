import type { DecidedRow, RuledRow, TermCandidateRow } from './records';
import { checkTermNames, unmetReasonOf } from './termNames';

/** What the user can correct in the rows of a step: two names, and whether they make a term. */
export interface TermStep<Row> {
  logicalName: keyof Row & string;
  physicalName: keyof Row & string;
  isMet: keyof Row & string;
  isByHand: keyof Row & string;
  /** Keeps what the step itself had found. */
  original: keyof Row & string;
  /** The row with names of the user's own, judged anew. */
  rename(row: Row, logical: string, physical: string): Row;
}

export const DRAFT: TermStep<TermCandidateRow> = {
  logicalName: 'termLogicalName',
  physicalName: 'termPhysicalName',
  isMet: 'meetsTermCriteria',
  isByHand: 'manuallyModified',
  original: 'originalMeetsTermCriteria',
  // Criteria that the draft itself met are met by what the user makes of it, too.
  rename: (row, termLogicalName, termPhysicalName) => ({
    ...row,
    termLogicalName,
    termPhysicalName,
    meetsTermCriteria: row.originalMeetsTermCriteria || checkTermNames(termLogicalName, termPhysicalName),
    unmetReason: unmetReasonOf(termLogicalName, termPhysicalName),
    manuallyModified: true,
    originalMeetsTermCriteria: row.originalMeetsTermCriteria ?? row.meetsTermCriteria,
  }),
};

export const RULED: TermStep<RuledRow> = {
  logicalName: 'refinedLogicalName',
  physicalName: 'refinedPhysicalName',
  isMet: 'meetsRefinedCriteria',
  isByHand: 'manuallyModifiedCriteria',
  original: 'originalMeetsRefinedCriteria',
  rename: (row, refinedLogicalName, refinedPhysicalName) => ({
    ...row,
    refinedLogicalName,
    refinedPhysicalName,
    wasRefined: true,
    meetsRefinedCriteria: checkTermNames(refinedLogicalName, refinedPhysicalName),
  }),
};

export const DECIDED: TermStep<DecidedRow> = {
  logicalName: 'finalLogicalName',
  physicalName: 'finalPhysicalName',
  isMet: 'meetsFinalCriteria',
  isByHand: 'manuallyModifiedCriteria',
  original: 'originalMeetsFinalCriteria',
  rename: (row, finalLogicalName, finalPhysicalName) => ({
    ...row,
    finalLogicalName,
    finalPhysicalName,
    meetsFinalCriteria: checkTermNames(finalLogicalName, finalPhysicalName),
    originalMeetsFinalCriteria: row.originalMeetsFinalCriteria ?? row.meetsFinalCriteria,
  }),
};
