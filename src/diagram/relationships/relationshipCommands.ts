import { EventBus } from '@/core/bus/EventBus';
import type { RelationshipRequest } from '@/core/bus/events';
import { editModel } from '@/core/history/editModel';
import { activeModel, store } from '@/core/state/store';
import { logError, logWarn } from '@/core/support/logging';
import type { Connection, DiagramEdge, RelType } from '@/model/records/edges';
import { findLine } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { isEntity } from '@/model/records/nodes';
import {
  confirmRelationship,
  restoreRelationship,
  type TwoSteps,
  unconfirmRelationship,
} from '@/model/relationships/confirmRelationship';
import { connectEntities, type EdgeCreationRequest } from '@/model/relationships/createRelationship';
import { reconnectRelationship } from '@/model/relationships/reconnectRelationship';
import { followKeyIdentifier, setIdentifying } from '@/model/relationships/relationshipOptions';
import { removeRelationship } from '@/model/relationships/removeRelationship';
import { runKeyChange, runLineChange } from './keyQuestions';
import { logReconnection } from './reconnectionLog';

/** Draws a relationship; the workspace's line type decides what the request leaves open. */
export function connect(request: EdgeCreationRequest): void {
  const { relType } = store.getState().base.common;
  runKeyChange((model) => connectEntities(model, request, relType));
}

export function reconnect(lineId: string, to: Connection): void {
  const { edges } = activeModel();
  runLineChange((model) => reconnectRelationship(model, lineId, to));
  const old = findLine(edges, lineId);
  const moved = activeModel().edges.find((line) => !findLine(edges, line.id));
  if (old && moved) logReconnection(old, moved);
}

type TwoStepRule = (model: ModelRecord, lineId: string) => TwoSteps | undefined;

/** `name` is how the log calls the command. */
const inTwoSteps = (name: string, command: TwoStepRule) => (lineId: string) => {
  if (!findLine(activeModel().edges, lineId)) logWarn(`${name}: 엣지를 찾을 수 없습니다:`, lineId);
  const steps = command(activeModel(), lineId);
  if (!steps) return;
  editModel(() => steps.first);
  runKeyChange(steps.second);
};

export const confirmEdge = inTwoSteps('confirmEdge', confirmRelationship);
export const unconfirmEdge = inTwoSteps('unconfirmEdge', unconfirmRelationship);
export const restoreEdge = inTwoSteps('restoreEdge', restoreRelationship);

/** A line follows its keys when all of them became identifiers, or one no longer is; the chat tells of it. */
export function handleFkIdentifierChanged(change: Parameters<typeof followKeyIdentifier>[1]): void {
  const isChanged = editModel((model) => followKeyIdentifier(model, change).model);
  if (!isChanged) return;
  const isIdenRel = activeModel().edges.find((line) => line.id === change.edgeId)?.data?.isIdenRel;
  const message = `관계선 타입이 자동으로 변경되었습니다: ${isIdenRel ? '식별 관계' : '비식별 관계'}`;
  EventBus.emit('CHAT_MESSAGE', { message, sender: 'system' });
}

/** The assistant names the parent first, and its own kind of line. */
export function addRequestedLine(request: RelationshipRequest, isConfirmed: boolean): void {
  const { sourceEntityId: source, targetEntityId: target, relationType } = request;
  if (!source || !target) {
    logError(`${isConfirmed ? '' : '미확정 '}관계 추가 실패: 필수 정보 누락`, request);
    return;
  }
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
      insertModule: 'aiChat',
      matchedAttributeName: request.matchedAttributeName,
      matchedParentAttributeName: request.matchedParentAttributeName,
    },
  });
}

type NamedLine = { sourceEntityName: string; targetEntityName: string };

/** The first line between two entities, either way round, or the reason why there is none. */
function lineBetween({ nodes, edges }: ModelRecord, names: NamedLine): DiagramEdge | string {
  const idOf = (name = '') =>
    nodes.find((node) => isEntity(node) && node.data.entityName.trim() === name.trim())?.id;
  const source = idOf(names.sourceEntityName);
  const target = idOf(names.targetEntityName);
  if (!source || !target) return '엔터티를 찾을 수 없습니다.';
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
  else runKeyChange((model) => removeRelationship(model, line.id));
}

/** Gives a line another kind and tells the chat what came of it. */
export function changeRequestedLine(request: NamedLine & { newRelationType?: RelType }): void {
  EventBus.emit('CHAT_MESSAGE', { message: changeKind(request), sender: 'system' });
}

/** A refused change leaves the line and its keys alone. */
function changeKind(request: NamedLine & { newRelationType?: RelType }): string {
  const line = lineBetween(activeModel(), request);
  if (typeof line === 'string') return `관계 수정 실패: ${line}`;
  const { sourceEntityName, targetEntityName, newRelationType } = request;
  const isIdenRel = newRelationType === 'IR';
  if (!newRelationType || isIdenRel === (line.data?.isIdenRel === true)) {
    return '관계 타입이 이미 동일하거나 수정할 내용이 없습니다.';
  }
  runKeyChange((model) => setIdentifying(model, line.id, isIdenRel));
  const changed = activeModel().edges.find((edge) => edge.id === line.id);
  if (changed?.data?.isIdenRel !== isIdenRel) return '관계 수정 실패: 이 관계는 식별 관계가 될 수 없습니다.';
  const kind = isIdenRel ? '식별 관계' : '비식별 관계';
  return `관계가 수정되었습니다: ${sourceEntityName} - ${targetEntityName} (${kind})`;
}
