import { IN_USE } from '@/collab/groups/codes';

/** What the dialog still knows when it opens again. */
export interface KeptChoices {
  /** Which groups are listed, and what a new one will be. */
  status: string;
  type: string;
  /** Of the group that is being made, if one is. */
  newName?: string;
  tab: string;
  /** By which users were searched last. */
  keyword: string;
  newAssignment: { name: string; status: string };
}

export const NO_ASSIGNMENT = { name: '', status: IN_USE };
