import { type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import { attributesOf, entityNameOf, findLine, findNode } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { textOf } from '@/model/records/names';
import { carriesLine, findKey, isMade, isOwnIdentifier, withoutLine } from './carriedKeys';
import { changedTo, type KeyChange } from './keyChange';
import { ModelDraft } from './modelDraft';
import { removeLinesFromGroups } from './relationshipGroups';
import { asBefore } from './symbolsBefore';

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
  removeLine(model, lineId, (draft, line) =>
    takeKeysBack(draft, line, undefined, undefined, takesFound ? () => true : isMade),
  );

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

/**
 * Takes from the child of `line` the keys that `chosen` picks, and their copies further down. A key that
 * another line carries too only loses this line, and so does what `isTaken` spares: by default, what was there before.
 * `leave` says what stays of the others, if anything.
 */
export function takeKeysBack(
  draft: ModelDraft,
  line: DiagramEdge,
  chosen: (item: AttrItem) => boolean = () => true,
  leave: (item: AttrItem, through: DiagramEdge) => AttrItem[] = () => [],
  isTaken: (item: AttrItem) => boolean = isMade,
): void {
  const open = draft
    .items(line.target)
    .filter((item) => carriesLine(item, line.id) && chosen(item))
    .map((item) => ({ line, itemId: item.id }));
  for (let next = open.pop(); next; next = open.pop()) {
    const { line: through, itemId } = next;
    const items = draft.items(through.target);
    const key = items.find((item) => item.id === itemId);
    if (!key || !carriesLine(key, through.id)) continue;
    const rest = asBefore(draft, through.id, withoutLine(key, through.id));
    const stays = isHeld(draft, through.target, rest) || !isTaken(key) || isOwnIdentifier(through, key);
    if (!stays || !!rest.isIdentifier !== !!key.isIdentifier) {
      for (const below of draft.linesFrom(through.target)) {
        const copy = findKey(below, draft.items(below.target), key);
        if (copy) open.push({ line: below, itemId: copy.id });
      }
    }
    const kept = stays ? [rest] : leave(rest, through);
    draft.setItems(
      through.target,
      items.flatMap((item) => (item === key ? kept : [item])),
    );
  }
}

/** Whether a line still brings the key. In a tree, its own line passes on what others have brought: it alone holds nothing. */
export const isHeld = (draft: ModelDraft, entityId: string, key: AttrItem): boolean =>
  toEdgeIdList(key.edgeId).some((id) => {
    const line = draft.line(id);
    if (line?.source !== entityId) return !!id;
    const items = draft.items(entityId);
    return draft
      .identifiers(entityId)
      .some((each) => each.id !== key.id && findKey(line, items, each)?.id === key.id);
  });
