import type { AttrItem } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import type { ModelRecord } from '@/model/records/model';
import type { AffectedEntity, PropagationTreeNode } from './identifierRecords';
import type { Refusal } from './validateEdgeConnection';

/** A parent's identifier, and what its child already has for it, or under its name. */
export interface AttributeConflict {
  sourceEntityName: string;
  targetEntityName: string;
  attributeName: string;
  sourceItem: AttrItem;
  existingItem: AttrItem;
  isTextMatch: boolean;
  isPhysicalMatch: boolean;
  /** The physical name both bear; empty when only the names are equal. */
  conflictPhysicalName: string;
  /** The two are only called the same: both stay, unless the user says otherwise. */
  isDifferent: boolean;
}

/** A line stands in the model without keys until the user says what becomes of its clashes. */
export interface ConflictQuestion {
  kind: 'conflict';
  lineId: string;
  conflicts: AttributeConflict[];
  /** The line as it was before the command, when it is not a new one; cancelling brings it back. */
  before?: DiagramEdge;
}

/** An identifier that came, went or got another name. */
export interface IdentifierChange {
  itemId: string;
  /** Empty for one that came. */
  oldName: string;
  /** Empty for one that went. */
  newName: string;
  /** The keys that it reaches. */
  tree: PropagationTreeNode[];
}

/** Which keys follow the changed identifiers of an entity? */
export interface PropagationQuestion {
  kind: 'propagation';
  mode: 'add' | 'remove' | 'rename';
  entityId: string;
  sourceEntityName: string;
  changes: IdentifierChange[];
}

/** What becomes of the copies of an attribute that is no longer an identifier? */
export interface DemotionQuestion {
  kind: 'demotion';
  entityId: string;
  itemId: string;
  sourceEntityName: string;
  sourceAttrName: string;
  affectedEntities: AffectedEntity[];
}

/** Attributes became identifiers on the way, or ceased to be; look at their keys when their turn comes. */
export interface FollowUp {
  kind: 'follow-up';
  entityId: string;
  itemIds: string[];
  isIdentifier: boolean;
}

export type KeyQuestion = ConflictQuestion | PropagationQuestion | DemotionQuestion | FollowUp;

/** What an operation on keys answers: the next model, and what is left to tell and to ask. */
export interface KeyChange {
  model: ModelRecord;
  messages: string[];
  questions: KeyQuestion[];
  /** For the log. */
  warning?: unknown;
}

export const changedTo = (
  model: ModelRecord,
  questions: KeyQuestion[] = [],
  messages: string[] = [],
): KeyChange => ({ model, messages, questions });

/** Nothing changes, for the reason that a check gave. */
export const refusedBy = ({ message, warning }: Refusal, model: ModelRecord): KeyChange => ({
  ...changedTo(model, [], message ? [message] : []),
  warning,
});
