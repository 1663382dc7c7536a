/*
 * Settles what becomes of the copies of an attribute in the entities below once it is no
 * identifier any more. The question and the answer take the same walk over a draft:
 * collectAffectedEntities only notes what would go and drops its draft, while applyDemotion
 * finishes the draft and so gets a new model. The messages come from comparing the model before
 * with the one after, or from asking the one before, so both have to be at hand.
 */
import { type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import { attributesOf, entityNameOf } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { listFirst } from '@/model/records/names';
import {
  asOrdinary,
  carriesLine,
  findKey,
  isCarried,
  isConfirmed,
  isIdentifying,
  isMade,
} from './carriedKeys';
import type { AffectedEntity } from './identifierRecords';
import { changedTo, type KeyChange } from './keyChange';
import { ModelDraft } from './modelDraft';
import type { Column } from './oneColumn';
import { settleOwnKeys } from './ownKeys';
import { takeKeysBack } from './takeKeysBack';

/** Delete the copies of a demoted identifier, or keep them as ordinary attributes? */
export type DemotionAction = 'delete' | 'keep';

/** What Enter answers. */
export const defaultAction = (): DemotionAction => 'delete';

/**
 * Counts copies, not rounds: the longest list that is shown, and the most copies that one answer
 * deletes.
 */
const MAX_PROPAGATION_ITERATIONS = 1000;

/** Takes the copies of `item` back; what stays of those that lines have made, `leave` says. All others are as before. */
function takeCopiesBack(
  draft: ModelDraft,
  entityId: string,
  item: AttrItem,
  leave: (key: AttrItem, line: DiagramEdge) => AttrItem[],
): void {
  for (const line of draft.linesFrom(entityId).filter(isConfirmed)) {
    // Looks into the draft, since an earlier line may have changed the same child. On a line from
    // an entity to itself the key found may be `item` itself, which has to stay.
    const key = findKey(line, draft.items(line.target), item);
    if (key && key.id !== item.id) takeKeysBack(draft, line, ({ id }) => id === key.id, leave);
  }
  settleOwnKeys(draft, entityId);
}

/** The copies below `entityId` that lines have made of its attribute `item`, and that nothing else needs. */
export function collectAffectedEntities(
  model: ModelRecord,
  entityId: string,
  item: AttrItem,
): { affectedEntities: AffectedEntity[]; messages: string[] } {
  const affectedEntities: AffectedEntity[] = [];
  // The callback serves as a recorder: its empty answer means that nothing stays of the copy, just
  // as when deleting.
  takeCopiesBack(new ModelDraft(model), entityId, item, ({ id, text }, line) => {
    // Counts in the model as it was, not in the draft. A copy that is one of 2 named identifiers
    // gives 2 and 1; an ordinary copy beside them gives 2 and 2.
    const identifiers = attributesOf(model, line.target).filter((each) => each.isIdentifier && each.text);
    const isIdentifier = identifiers.some((each) => each.id === id);
    affectedEntities.push({
      entityName: entityNameOf(model.nodes, line.target),
      attrName: text,
      edgeId: line.id,
      relationType: isIdentifying(line) ? '식별관계' : '비식별관계',
      isIdentifier,
      currentIdentifierCount: identifiers.length,
      remainingIdentifiers: identifiers.length - (isIdentifier ? 1 : 0),
    });
    return [];
  });
  if (affectedEntities.length <= MAX_PROPAGATION_ITERATIONS) return { affectedEntities, messages: [] };
  const text =
    '관계 구조가 너무 복잡하거나 순환 참조가 있을 수 있습니다. 일부 엔터티가 누락되었을 수 있습니다.';
  return {
    affectedEntities: affectedEntities.slice(0, MAX_PROPAGATION_ITERATIONS),
    messages: [`⚠️ ${text}`],
  };
}

/** Carries out the user's answer about the copies of a demoted identifier: all of it, or nothing. */
export function applyDemotion(
  model: ModelRecord,
  entityId: string,
  itemId: string,
  action: DemotionAction,
): KeyChange {
  // Nothing is half done after an error: the work happens on a draft, and the answer is then the
  // model as it was given, with the error as its warning.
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
  const lines = draft.linesFrom(entityId).filter(isConfirmed);
  // Asks the model from before. Once the copies are gone, no child would have a key of `item`, and
  // each of them would be reported.
  const messages = unmappedLineMessages(model, lines, item);
  let deleted = 0;
  // With 'keep' the count stays 0, as the second half isn't reached. With 'delete' the 1000th copy
  // still goes, while the 1001st and later ones stay as ordinary attributes.
  takeCopiesBack(draft, entityId, item, (key) =>
    action === 'keep' || ++deleted > MAX_PROPAGATION_ITERATIONS ? [asOrdinary(key)] : [],
  );
  if (deleted > MAX_PROPAGATION_ITERATIONS) {
    messages.push(
      '⚠️ 관계 구조가 너무 복잡하거나 순환 참조가 있어 처리를 중단했습니다. 일부 속성이 업데이트되지 않았을 수 있습니다.',
    );
  }
  const next = draft.finish();
  messages.push(...looseColumnMessages(model, next, { entityId, item }));
  // The message speaks of deleted identifiers, so copies that were kept as ordinary attributes
  // don't raise it.
  const bereft = action === 'delete' ? childrenWithoutIdentifier(next) : [];
  if (bereft.length > 0) {
    const names = bereft.join(', ');
    messages.push(`⚠️ 다음 엔터티의 모든 식별자가 삭제되었습니다: ${names}. 새 식별자를 추가하세요.`);
  }
  return changedTo(next, [], messages);
}

/** Tells of columns that stay, but lead to fewer places. Of copies that nothing else needs, the user has been asked. */
export function looseColumnMessages(
  before: ModelRecord,
  after: ModelRecord,
  { entityId: owner, item: { text } }: Column,
): string[] {
  const entities = after.attrs.filter(({ entityId, items }) => {
    const itemsBefore = attributesOf(before, entityId);
    return items.some((item) => {
      const old = itemsBefore.find(({ id }) => id === item.id);
      // Passes over new attributes, untouched ones, and those made by lines that no line carries
      // now. Of the rest, a column that led along two lines and now leads along one is reported.
      if (!old || old === item || (isMade(old) && !isCarried(item))) return false;
      return toEdgeIdList(old.edgeId).some((id) => id && !carriesLine(item, id));
    });
  });
  if (entities.length === 0) return [];
  const names = listFirst(entities.map(({ entityId }) => entityNameOf(after.nodes, entityId)));
  return [
    `'${text}' 속성이 더 이상 '${entityNameOf(after.nodes, owner)}'의 식별자가 아니어서 다음 엔터티의 외래 키에서 빠졌습니다: ${names}. 컬럼은 그대로 남아 있습니다.`,
  ];
}

/** Tells of children in which no key of `identifier` was found. */
export function unmappedLineMessages(
  model: ModelRecord,
  lines: DiagramEdge[],
  identifier: Pick<AttrItem, 'text' | 'physicalName'>,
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
  // A child below several identifying lines is named once.
  const children = new Set(model.edges.filter(isIdentifying).map((line) => line.target));
  return [...children]
    .filter((id) => draft.hasItems(id) && draft.identifiers(id).length === 0)
    .map((id) => entityNameOf(model.nodes, id));
}
