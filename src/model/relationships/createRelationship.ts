import type { AttrItem } from '@/model/records/attributes';
import {
  type Connection,
  createNewEdge,
  type DiagramEdge,
  type EdgeData,
  type RelType,
} from '@/model/records/edges';
import { entityNameOf } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import type { DiagramNode } from '@/model/records/nodes';
import { determineOptimalHandles } from './assignEdgeHandles';
import {
  carriesLine,
  findByName,
  findKey,
  isCarried,
  isConfirmed,
  isIdentifying,
  isMade,
} from './carriedKeys';
import { carryIdentifiers, passIdentifiersDown } from './carryIdentifiers';
import { findKeyColumns, isLoop } from './findKeyColumns';
import { type AttributeConflict, changedTo, type KeyChange, refusedBy } from './keyChange';
import { ModelDraft } from './modelDraft';
import { hasSameColumn, haveTellingName } from './oneColumn';
import { validateEdgeConnection } from './validateEdgeConnection';

/** A line to be drawn, from the parent (source) to the child (target). */
export interface EdgeCreationRequest extends Connection {
  relType?: RelType;
  isConfirmed?: boolean;
  data?: EdgeData;
}

/** Draws a line. `defaultType` is the kind of line chosen in the workspace. */
export function connectEntities(
  model: ModelRecord,
  request: EdgeCreationRequest,
  defaultType: RelType,
): KeyChange {
  const { data = {} } = request;
  const kind = request.relType || defaultType;
  const check = validateEdgeConnection(model, request, kind === 'IR');
  if (!check.valid) return refusedBy(check, model);

  const extra: EdgeData = {};
  const confirmed = request.isConfirmed ?? data.isConfirmed;
  if (confirmed !== undefined) extra.isConfirmed = confirmed;
  if (data.matchedAttributeName) extra.matchedAttributeName = data.matchedAttributeName;
  if (data.matchedParentAttributeName) extra.matchedParentAttributeName = data.matchedParentAttributeName;
  return createRelationship(model, createNewEdge(request, kind, extra));
}

/** What the assistant and the analyses ask for: a line between the sides of two entities that face each other. */
export function requestLine(
  edges: DiagramEdge[],
  parent: DiagramNode,
  child: DiagramNode,
  relType: RelType,
  isConfirmed: boolean,
  data: EdgeData = {},
): EdgeCreationRequest {
  const { sourceHandle = 'source_right5', targetHandle = 'target_left5' } = determineOptimalHandles(
    parent,
    child,
    edges,
  );
  const ends = { source: parent.id, target: child.id, sourceHandle, targetHandle };
  return { ...ends, relType, isConfirmed, data };
}

/**
 * Adds `line` and takes its parent's identifiers into the child and further down. A clash with an attribute
 * of the child leaves the line without keys and asks; `before` is what cancelling that question brings back.
 */
export function createRelationship(model: ModelRecord, line: DiagramEdge, before?: DiagramEdge): KeyChange {
  const draft = new ModelDraft(model);
  const added = line.data?.nameMaps ? line : { ...line, data: { ...line.data, nameMaps: [] } };
  draft.addLine(added);
  if (!isConfirmed(added)) return changedTo(draft.finish());

  if (draft.identifiers(added.source).length === 0) {
    const warning = `소스 엔터티에 식별 속성이 없습니다: ${entityNameOf(model.nodes, added.source)}`;
    return { ...changedTo(draft.finish()), warning };
  }
  const conflicts = checkAttributeConflicts(model, draft, added);
  if (conflicts.length > 0) {
    return changedTo(draft.finish(), [{ kind: 'conflict', lineId: added.id, conflicts, before }]);
  }
  carryIdentifiers(draft, added.id);
  if (isIdentifying(added)) passIdentifiersDown(draft, added.target, new Set([added.id]));
  return changedTo(draft.finish());
}

/**
 * The child's attributes that new keys would be, or whose names they have. In an entity that is its own parent, keys get
 * new names.
 */
export function checkAttributeConflicts(
  model: ModelRecord,
  draft: ModelDraft,
  line: DiagramEdge,
): AttributeConflict[] {
  const childItems = draft.items(line.target);
  const known = findKeyColumns(model, draft, line);
  const taken = new Set(known.values());
  const isOwnParent = line.source === line.target;
  const isLooping = isLoop(draft, line);
  return draft.identifiers(line.source).flatMap((identifier) => {
    if (findKey(line, childItems, identifier)) return [];
    const others = childItems.filter((item) => !taken.has(item) && !carriesLine(item, line.id));
    const existingItem =
      known.get(identifier) ?? (isOwnParent ? undefined : findNamesake(others, identifier));
    if (!existingItem) return [];
    taken.add(existingItem);
    const isSame = known.has(identifier);
    const isPhysicalMatch = hasSameColumn(existingItem, identifier);
    return [
      {
        sourceEntityName: entityNameOf(model.nodes, line.source),
        targetEntityName: entityNameOf(model.nodes, line.target),
        attributeName: identifier.text,
        sourceItem: identifier,
        existingItem,
        isTextMatch: existingItem.text === identifier.text,
        isPhysicalMatch,
        conflictPhysicalName: isPhysicalMatch ? (identifier.physicalName ?? '') : '',
        isSame,
        isDifferent: !isSame && (isLooping || isKnownDifferent(draft, line, existingItem)),
      },
    ];
  });
}

/** Whether the key that `line` is to bring can't be what its child has under that name, which doesn't tell whose it is. */
function isKnownDifferent(draft: ModelDraft, line: DiagramEdge, existing: AttrItem): boolean {
  if (isCarried(existing)) return true;
  if (!existing.isIdentifier) return false;
  // One of several may have been typed to name the parent: 주문상세 with the number of its order. What a deleted line has
  // left was not typed.
  const inherited = draft.identifiers(line.source);
  const isTyped = (item: AttrItem) => item === existing || !isMade(item);
  const own = draft
    .identifiers(line.target)
    .filter(
      (item) => !isCarried(item) && isTyped(item) && !inherited.some((each) => haveTellingName(each, item)),
    );
  return !isIdentifying(line) || own.length === 1;
}

/** The attribute that bears both names of `identifier`, or else one of them: as columns, all may be called id. */
function findNamesake(items: AttrItem[], identifier: AttrItem): AttrItem | undefined {
  const isNamesake = ({ text }: AttrItem) => text === identifier.text;
  const isColumn = (item: AttrItem) => hasSameColumn(item, identifier);
  const both = items.find((item) => isNamesake(item) && isColumn(item));
  const first = both ?? items.find((item) => isNamesake(item) || isColumn(item));
  return first?.text ? findByName(items, first.text) : first;
}
