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
import { isConfirmed, isIdentifying } from './carriedKeys';
import { carryIdentifiers, passIdentifiersDown } from './carryIdentifiers';
import { findKeyColumns } from './findKeyColumns';
import { type AttributeConflict, changedTo, type KeyChange, refusedBy } from './keyChange';
import { ModelDraft } from './modelDraft';
import { hasSameColumn } from './oneColumn';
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
  const conflicts = findConflicts(draft, model.nodes, added);
  if (conflicts.length > 0) {
    return changedTo(draft.finish(), [{ kind: 'conflict', lineId: added.id, conflicts, before }]);
  }
  carryIdentifiers(draft, added.id);
  if (isIdentifying(added)) passIdentifiersDown(draft, added.target, new Set([added.id]));
  return changedTo(draft.finish());
}

/** What the child has for identifiers of the line's parent, or under their names. In a tree, no own key needs a question. */
function findConflicts(draft: ModelDraft, nodes: DiagramNode[], line: DiagramEdge): AttributeConflict[] {
  return [...findKeyColumns(draft, line)].flatMap(([sourceItem, { item: existingItem, isKey }]) => {
    if (existingItem === sourceItem) return [];
    const isPhysicalMatch = hasSameColumn(existingItem, sourceItem);
    return [
      {
        sourceEntityName: entityNameOf(nodes, line.source),
        targetEntityName: entityNameOf(nodes, line.target),
        attributeName: sourceItem.text,
        sourceItem,
        existingItem,
        isTextMatch: existingItem.text === sourceItem.text,
        isPhysicalMatch,
        conflictPhysicalName: isPhysicalMatch ? (sourceItem.physicalName ?? '') : '',
        isDifferent: !isKey,
      },
    ];
  });
}
