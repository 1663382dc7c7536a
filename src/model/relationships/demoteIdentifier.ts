import { type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import { entityNameOf } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { asOrdinary, findKey, isConfirmed, isIdentifying, isMade } from './carriedKeys';
import type { AffectedEntity } from './identifierRecords';
import { changedTo, type KeyChange } from './keyChange';
import { ModelDraft } from './modelDraft';
import { takeKeysBack } from './removeRelationship';

/** Delete the copies of a demoted identifier, or keep them as ordinary attributes? */
export type DemotionAction = 'delete' | 'keep';

/** What was there before its line stays, unless the user says otherwise. */
export const defaultAction = (affected: AffectedEntity[]): DemotionAction =>
  affected.some(({ isFound }) => isFound) ? 'keep' : 'delete';

const MAX_PROPAGATION_ITERATIONS = 1000;

type Identifier = Pick<AttrItem, 'text' | 'physicalName'>;

/** The copies below `entityId` that only came from its attribute `identifier`. */
export function collectAffectedEntities(
  model: ModelRecord,
  entityId: string,
  identifier: Identifier,
): { affectedEntities: AffectedEntity[]; messages: string[] } {
  const draft = new ModelDraft(model);
  const affectedEntities: AffectedEntity[] = [];
  const queue = [{ entityId, identifier }];
  const visited = new Set<string>();
  for (const [count, step] of queue.entries()) {
    if (count >= MAX_PROPAGATION_ITERATIONS) {
      const text =
        '관계 구조가 너무 복잡하거나 순환 참조가 있을 수 있습니다. 일부 엔터티가 누락되었을 수 있습니다.';
      return { affectedEntities, messages: [`⚠️ ${text}`] };
    }
    for (const line of draft.linesFrom(step.entityId)) {
      const key = isConfirmed(line) && findKey(line, draft.items(line.target), step.identifier);
      if (!key || toEdgeIdList(key.edgeId).length > 1 || visited.has(key.id)) continue;
      visited.add(key.id);
      const currentIdentifierCount = draft.identifiers(line.target).length;
      affectedEntities.push({
        entityName: entityNameOf(model.nodes, line.target),
        attrName: key.text,
        edgeId: line.id,
        relationType: isIdentifying(line) ? '식별관계' : '비식별관계',
        isIdentifier: !!key.isIdentifier,
        isFound: !isMade(key),
        currentIdentifierCount,
        remainingIdentifiers: currentIdentifierCount - (key.isIdentifier ? 1 : 0),
      });
      queue.push({ entityId: line.target, identifier: key });
    }
  }
  return { affectedEntities, messages: [] };
}

/** Carries out the user's answer about the copies of a demoted identifier: all of it, or nothing. */
export function applyDemotion(
  model: ModelRecord,
  entityId: string,
  itemId: string,
  action: DemotionAction,
): KeyChange {
  try {
    return settleCopies(model, entityId, itemId, action);
  } catch (error) {
    return { ...changedTo(model, [], ['속성 삭제 중 오류가 발생했습니다.']), warning: error };
  }
}

function settleCopies(
  model: ModelRecord,
  entityId: string,
  itemId: string,
  action: DemotionAction,
): KeyChange {
  const draft = new ModelDraft(model);
  const item = draft.items(entityId).find((other) => other.id === itemId);
  if (!item) return changedTo(model);
  const identifier: Identifier = item;
  const lines = draft.linesFrom(entityId).filter(isConfirmed);
  const messages = unmappedLineMessages(model, lines, identifier);
  let deleted = 0;
  const leave = (item: AttrItem): AttrItem[] =>
    action === 'keep' || ++deleted > MAX_PROPAGATION_ITERATIONS ? [asOrdinary(item)] : [];
  const isTaken = action === 'delete' ? () => true : isMade;
  for (const line of lines) {
    const key = findKey(line, draft.items(line.target), identifier);
    if (key) takeKeysBack(draft, line, (other) => other === key, leave, isTaken);
  }
  if (deleted > MAX_PROPAGATION_ITERATIONS) {
    messages.push(
      '⚠️ 관계 구조가 너무 복잡하거나 순환 참조가 있어 처리를 중단했습니다. 일부 속성이 업데이트되지 않았을 수 있습니다.',
    );
  }
  const next = draft.finish();
  const bereft = action === 'delete' ? childrenWithoutIdentifier(next) : [];
  if (bereft.length > 0) {
    const names = bereft.join(', ');
    messages.push(`⚠️ 다음 엔터티의 모든 식별자가 삭제되었습니다: ${names}. 새 식별자를 추가하세요.`);
  }
  return changedTo(next, [], messages);
}

/** Tells of children in which no key of `identifier` was found. */
export function unmappedLineMessages(
  model: ModelRecord,
  lines: DiagramEdge[],
  identifier: Identifier,
): string[] {
  const draft = new ModelDraft(model);
  return lines
    .filter((line) => draft.hasItems(line.target) && !findKey(line, draft.items(line.target), identifier))
    .map((line) => {
      const name = entityNameOf(model.nodes, line.target);
      return `⚠️ ${name} 엔터티에서 '${identifier.text}' 속성 매핑을 찾을 수 없습니다. 수동으로 확인이 필요합니다.`;
    });
}

function childrenWithoutIdentifier(model: ModelRecord): string[] {
  const draft = new ModelDraft(model);
  const children = new Set(model.edges.filter(isIdentifying).map((line) => line.target));
  return [...children]
    .filter((id) => draft.hasItems(id) && draft.identifiers(id).length === 0)
    .map((id) => entityNameOf(model.nodes, id));
}
