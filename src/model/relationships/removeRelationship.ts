import type { DiagramEdge } from '@/model/records/edges';
import { attributesOf, entityNameOf, findLine, findNode } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { textOf } from '@/model/records/names';
import { carriesLine, isMade, withoutLine } from './carriedKeys';
import { passIdentifiersDown } from './carryIdentifiers';
import { changedTo, type KeyChange } from './keyChange';
import { ModelDraft } from './modelDraft';
import { removeLinesFromGroups } from './relationshipGroups';
import { takeKeysBack } from './takeKeysBack';

/** What deleting a line with its keys would take from its child, and from entities further down (`entityName`). */
export interface EdgeDeleteInfo {
  sourceEntityName: string;
  sourcePhysicalName: string;
  targetEntityName: string;
  targetPhysicalName: string;
  affectedAttributes: {
    text: string;
    isIdentifier: boolean;
    id: string;
    entityId: string;
    entityName?: string;
  }[];
  /** All of it was there before the line, which has made nothing. */
  areFound: boolean;
}

export function getEdgeDeleteInfo(model: ModelRecord, line: DiagramEdge): EdgeDeleteInfo {
  const parent = findNode(model.nodes, line.source)?.data;
  const child = findNode(model.nodes, line.target)?.data;
  const made = listGone(model, removeRelationship(model, line.id).model, line);
  const areFound = made.length === 0;
  return {
    sourceEntityName: textOf(parent?.entityName),
    sourcePhysicalName: textOf(parent?.physicalName),
    targetEntityName: textOf(child?.entityName),
    targetPhysicalName: textOf(child?.physicalName),
    affectedAttributes: areFound
      ? listGone(model, removeRelationship(model, line.id, true).model, line)
      : made,
    areFound,
  };
}

/** The attributes that `after` has no more, those of the child of `line` first. */
function listGone(
  before: ModelRecord,
  after: ModelRecord,
  line: DiagramEdge,
): EdgeDeleteInfo['affectedAttributes'] {
  const gone = before.attrs.flatMap(({ entityId, items }) => {
    const left = attributesOf(after, entityId);
    if (left === items) return [];
    const ids = new Set(left.map(({ id }) => id));
    const entityName = entityId === line.target ? undefined : entityNameOf(before.nodes, entityId);
    return items
      .filter((item) => item.text && !ids.has(item.id))
      .map(({ text, isIdentifier = false, id }) => ({ text, isIdentifier, id, entityId, entityName }));
  });
  return gone.sort((a, b) => Number(!!a.entityName) - Number(!!b.entityName));
}

/**
 * Removes a line with the keys that only it has made, in the child and in all copies further down. What was there before
 * stays, unless the user gives it up (`takesFound`).
 */
export const removeRelationship = (model: ModelRecord, lineId: string, takesFound = false): KeyChange =>
  removeLine(model, lineId, (draft, line) => {
    const count = draft.identifiers(line.target).length;
    takeKeysBack(draft, line, undefined, undefined, takesFound ? () => true : isMade);
    // What identifies the child again has copies further down again.
    if (draft.identifiers(line.target).length > count)
      passIdentifiersDown(draft, line.target, new Set([lineId]));
  });

/** Removes a line; what it carried stays in the child as ordinary attributes. */
export const removeRelationshipKeepAttrs = (model: ModelRecord, lineId: string): KeyChange =>
  removeLine(model, lineId, releaseKeys);

function removeLine(
  model: ModelRecord,
  lineId: string,
  settleKeys: (draft: ModelDraft, line: DiagramEdge) => void,
): KeyChange {
  const line = findLine(model.edges, lineId);
  if (!line) return changedTo(model);
  const draft = new ModelDraft(model);
  settleKeys(draft, line);
  draft.removeLine(lineId);
  return changedTo(removeLinesFromGroups(draft.finish(), new Set([lineId])));
}

/** Removes boxes with their lines and attributes. The keys they gave to others stay as ordinary attributes. */
export function removeNodes(model: ModelRecord, nodeIds: string[]): KeyChange {
  const gone = new Set(nodeIds);
  const nodes = model.nodes.filter((node) => !gone.has(node.id));
  if (nodes.length === model.nodes.length) return changedTo(model);
  const lines = model.edges.filter((line) => gone.has(line.source) || gone.has(line.target));
  const draft = new ModelDraft(model);
  for (const line of lines) if (!gone.has(line.target)) releaseKeys(draft, line);
  const lineIds = new Set(lines.map((line) => line.id));
  const next = draft.finish();
  return changedTo(
    removeLinesFromGroups(
      {
        ...next,
        nodes,
        edges: lines.length > 0 ? next.edges.filter((line) => !lineIds.has(line.id)) : next.edges,
        attrs: next.attrs.filter((group) => !gone.has(group.entityId)),
      },
      lineIds,
    ),
  );
}

function releaseKeys(draft: ModelDraft, line: DiagramEdge): void {
  const items = draft.items(line.target);
  if (!items.some((item) => carriesLine(item, line.id))) return;
  draft.setItems(
    line.target,
    items.map((item) => (carriesLine(item, line.id) ? withoutLine(item, line.id) : item)),
  );
}
