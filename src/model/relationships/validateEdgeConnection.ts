import { getHandleSide, type Side, stripHandlePrefix } from '@/model/notation/handles';
import type { Connection, DiagramEdge } from '@/model/records/edges';
import { entityNameOf, findNode, getOutgoingEdges } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';

/** `message` is for the user; a refusal without one is a slip of the hand that needs no words. */
export type ConnectionCheck = { valid: true } | { valid: false; message?: string };

const OPPOSITE: Record<Side, Side> = { top: 'bottom', bottom: 'top', left: 'right', right: 'left' };

/** One entity cannot be joined to itself at one spot, nor straight across. */
export function isInvalidHandlePair({ source, target, sourceHandle, targetHandle }: Connection): boolean {
  if (source !== target) return false;
  const from = stripHandlePrefix(sourceHandle);
  const to = stripHandlePrefix(targetHandle);
  const side = getHandleSide(sourceHandle);
  return from === to || (!!side && from?.replace(side, OPPOSITE[side]) === to);
}

/** May this relationship be drawn, or changed to this? */
export function validateEdgeConnection(
  model: Pick<ModelRecord, 'nodes' | 'edges'>,
  connection: Connection,
  isIdenRel: boolean,
): ConnectionCheck {
  if (isInvalidHandlePair(connection)) return { valid: false };
  const child = findNode(model.nodes, connection.target);
  if (
    child?.data.logicalOnly === true &&
    findNode(model.nodes, connection.source)?.data.logicalOnly !== true
  ) {
    const name = entityNameOf(model.nodes, child.id);
    return {
      valid: false,
      message: `'${name}' 은 논리 전용 엔터티이므로 일반 엔터티에서의 관계 타겟이 될 수 없습니다.`,
    };
  }
  return isIdenRel ? validateIdentifyingRelationship(connection, model.edges) : { valid: true };
}

export function validateIdentifyingRelationship(
  { source, target }: Pick<Connection, 'source' | 'target'>,
  edges: DiagramEdge[],
): ConnectionCheck {
  if (source === target) return { valid: false, message: '셀프 식별관계는 허용되지 않습니다' };
  const open = [target];
  const seen = new Set(open);
  for (let entity = open.pop(); entity !== undefined; entity = open.pop()) {
    if (entity === source) return { valid: false, message: '순환 식별관계가 감지되었습니다' };
    for (const line of getOutgoingEdges(edges, entity)) {
      if (line.data?.isIdenRel !== true || seen.has(line.target)) continue;
      seen.add(line.target);
      open.push(line.target);
    }
  }
  return { valid: true };
}
