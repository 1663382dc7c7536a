/** One key that a changed identifier reaches, with those it reaches through it. */
export interface PropagationTreeNode {
  id: string;
  entityId: string;
  entityName: string;
  /** Null for a key still to be added. */
  attrId: string | null;
  attrName: string;
  newAttrName: string | null;
  /** The line that leads to the key. */
  edgeId: string;
  hasConflict: boolean;
  /** "merged": carried by several lines. "duplicate", "merge_existing": the name is taken there. */
  conflictReason: 'merged' | 'duplicate' | 'merge_existing' | null;
  relationType: 'identifying' | 'non-identifying';
  isAdd?: boolean;
  isRemove?: boolean;
  /** The key was there before its lines: it goes only when the user says so. */
  isFound?: boolean;
  children: PropagationTreeNode[];
}

/** A copy of a demoted identifier further down. */
export interface AffectedEntity {
  entityName: string;
  attrName: string;
  edgeId: string;
  relationType: '식별관계' | '비식별관계';
  isIdentifier: boolean;
  currentIdentifierCount: number;
  remainingIdentifiers: number;
}
