/*
 * Decides whether a relationship may be drawn between two entities, or an existing one changed.
 * The spots where the line meets them are checked first, then the entities themselves, and for an
 * identifying line also the graph of identifying lines. The first check that fails gives the
 * refusal, and nothing in the model is changed.
 */
import type { Connection, DiagramEdge } from '@/model/records/edges';
import { getHandleSide, type Side, stripHandlePrefix } from '@/model/records/handles';
import { entityNameOf, findNode, getOutgoingEdges } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';

/** `message` is for the user; a slip of the hand needs none and leaves only a `warning` in the log. */
export type Refusal = { valid: false; message?: string; warning?: string };
export type ConnectionCheck = { valid: true } | Refusal;

const OPPOSITE: Record<Side, Side> = { top: 'bottom', bottom: 'top', left: 'right', right: 'left' };

/** One entity cannot be joined to itself at one spot, nor straight across. */
export function isInvalidHandlePair({ source, target, sourceHandle, targetHandle }: Connection): boolean {
  if (source !== target) return false;
  const from = stripHandlePrefix(sourceHandle);
  const to = stripHandlePrefix(targetHandle);
  const side = getHandleSide(sourceHandle);
  // With the same rest of the name, "top" turned to its opposite gives "bottom", so a loop from
  // top to bottom is refused while top to right passes.
  return from === to || (!!side && from?.replace(side, OPPOSITE[side]) === to);
}

/** May this relationship be drawn, or changed to this? */
export function validateEdgeConnection(
  model: Pick<ModelRecord, 'nodes' | 'edges'>,
  connection: Connection,
  isIdenRel: boolean,
): ConnectionCheck {
  if (isInvalidHandlePair(connection)) {
    const { sourceHandle, targetHandle } = connection;
    const isSame = stripHandlePrefix(sourceHandle) === stripHandlePrefix(targetHandle);
    return { valid: false, warning: `유효하지 않은 엣지 연결: ${isSame ? '동일 핸들' : '반대편 핸들'}` };
  }
  return validateEnds(model, connection, isIdenRel);
}

/** May a line join these entities, wherever it meets them? */
export function validateEnds(
  model: Pick<ModelRecord, 'nodes' | 'edges'>,
  ends: Pick<Connection, 'source' | 'target'>,
  isIdenRel: boolean,
): ConnectionCheck {
  const parent = findNode(model.nodes, ends.source);
  const child = findNode(model.nodes, ends.target);
  if (!parent || !child) return { valid: false, message: '관계를 맺을 엔터티가 없습니다.' };
  // Only this direction is refused: a logical-only parent may have a child of either kind.
  if (child.data.logicalOnly === true && parent.data.logicalOnly !== true) {
    const name = entityNameOf(model.nodes, child.id);
    return {
      valid: false,
      message: `'${name}' 은 논리 전용 엔터티이므로 일반 엔터티에서의 관계 타겟이 될 수 없습니다.`,
    };
  }
  return isIdenRel ? validateIdentifyingRelationship(ends, model.edges) : { valid: true };
}

/**
 * Walks down from the child along identifying lines. With A→B and B→C, drawing C→A starts at A and
 * reaches C, the new parent, so it is refused.
 */
export function validateIdentifyingRelationship(
  { source, target }: Pick<Connection, 'source' | 'target'>,
  edges: DiagramEdge[],
): ConnectionCheck {
  // The walk would refuse this too, but as a cycle.
  if (source === target) return { valid: false, message: '셀프 식별관계는 허용되지 않습니다' };
  const open = [target];
  const seen = new Set(open);
  for (let entity = open.pop(); entity !== undefined; entity = open.pop()) {
    if (entity === source) return { valid: false, message: '순환 식별관계가 감지되었습니다' };
    for (const line of getOutgoingEdges(edges, entity)) {
      // Marking entities before they are opened lets the walk end even where lines already form a
      // circle.
      if (line.data?.isIdenRel !== true || seen.has(line.target)) continue;
      seen.add(line.target);
      open.push(line.target);
    }
  }
  return { valid: true };
}
