/*
 * Adds, deletes and changes relationship lines on request. Adding works with entity ids and goes
 * straight to connect; the other two take entity names, look up a line between them in the active
 * model and act on its id. A deletion that finds no line is logged as a warning, while a change
 * reports to the chat either way.
 */
import { EventBus } from '@/core/bus/EventBus';
import type { RelationshipRequest } from '@/core/bus/events';
import { activeModel } from '@/core/state/store';
import { logError, logWarn } from '@/core/support/logging';
import { connect, deleteLine, setIdentifying } from '@/editing/relationships';
import type { DiagramEdge, RelType } from '@/model/records/edges';
import type { ModelRecord } from '@/model/records/model';
import { isEntity } from '@/model/records/nodes';

/** The assistant names the parent first, and its own kind of line. */
export function addRequestedLine(request: RelationshipRequest, isConfirmed: boolean): void {
  // Without both ids nothing is drawn and the request is logged.
  const { sourceEntityId: source, targetEntityId: target, relationType } = request;
  if (!source || !target) {
    logError(`${isConfirmed ? '' : '미확정 '}관계 추가 실패: 필수 정보 누락`, request);
    return;
  }
  // UIR counts as identifying only for an unconfirmed line; a confirmed request with UIR is drawn
  // as NR.
  const isIdentifying = relationType === 'IR' || (!isConfirmed && relationType === 'UIR');
  const isLoop = source === target;
  connect({
    source,
    target,
    // The usual places lie straight across, where an entity cannot be joined to itself.
    sourceHandle: request.sourceHandle || (isLoop ? 'source_top5' : 'source_right5'),
    targetHandle: request.targetHandle || (isLoop ? 'target_right3' : 'target_left5'),
    relType: isIdentifying ? 'IR' : 'NR',
    isConfirmed,
    data: {
      matchedAttributeName: request.matchedAttributeName,
      matchedParentAttributeName: request.matchedParentAttributeName,
    },
  });
}

type NamedLine = { sourceEntityName: string; targetEntityName: string };

/** The first line between two entities, either way round, or the reason why there is none. */
function lineBetween({ nodes, edges }: ModelRecord, names: NamedLine): DiagramEdge | string {
  // Names are compared without outer blanks, so ' 고객' finds 고객; of several entities with one name
  // the first wins.
  const idOf = (name = '') =>
    nodes.find((node) => isEntity(node) && node.data.entityName.trim() === name.trim())?.id;
  const source = idOf(names.sourceEntityName);
  const target = idOf(names.targetEntityName);
  if (!source || !target) return '엔터티를 찾을 수 없습니다.';
  // Direction doesn't matter: a request that names the child first finds the line too.
  return (
    edges.find(
      (edge) =>
        (edge.source === source && edge.target === target) ||
        (edge.source === target && edge.target === source),
    ) ?? `${names.sourceEntityName}와 ${names.targetEntityName} 간의 관계를 찾을 수 없습니다.`
  );
}

export function deleteRequestedLine(request: NamedLine): void {
  const line = lineBetween(activeModel(), request);
  if (typeof line === 'string') logWarn(`관계 삭제 실패: ${line}`, request);
  else deleteLine(line.id);
}

/** Gives a line another kind and tells the chat what came of it. */
export function changeRequestedLine(request: NamedLine & { newRelationType?: RelType }): void {
  EventBus.emit('CHAT_MESSAGE', { message: changeKind(request), sender: 'system' });
}

function changeKind(request: NamedLine & { newRelationType?: RelType }): string {
  const line = lineBetween(activeModel(), request);
  if (typeof line === 'string') return `관계 수정 실패: ${line}`;
  const { sourceEntityName, targetEntityName, newRelationType } = request;
  const isIdenRel = newRelationType === 'IR';
  // A line without the flag counts as non-identifying, so asking such a line for NR changes
  // nothing. A request that names no kind gets the same answer.
  if (!newRelationType || isIdenRel === (line.data?.isIdenRel === true)) {
    return '관계 타입이 이미 동일하거나 수정할 내용이 없습니다.';
  }
  // The change can be refused, for instance where the line would close a ring of identifying
  // lines, so success is reported only after this answer.
  const { isDone } = setIdentifying(line.id, isIdenRel);
  if (!isDone) return '관계 수정 실패: 이 관계는 식별 관계가 될 수 없습니다.';
  const kind = isIdenRel ? '식별 관계' : '비식별 관계';
  return `관계가 수정되었습니다: ${sourceEntityName} - ${targetEntityName} (${kind})`;
}
