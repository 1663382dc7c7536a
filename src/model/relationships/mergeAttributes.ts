import { type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import type { ModelRecord } from '@/model/records/model';
import { carriesLine, findKey } from './carriedKeys';
import { changedTo, type KeyChange } from './keyChange';
import { ModelDraft } from './modelDraft';
import { takeKeysBack } from './removeRelationship';
import { replaceItem } from './replaceItems';

/** `sourceItem` was given the name that `targetItem` already bears. */
export interface AttrMergeInfo {
  entityId: string;
  sourceItem: AttrItem;
  targetItem: AttrItem;
  oldValue: string;
  newValue: string;
}

/**
 * Makes one attribute of two: it bears the lines of both and the stronger symbol, and `name` if given, which
 * no third one may bear: lines know keys by their names.
 */
export function mergeAttributes(
  model: ModelRecord,
  info: Pick<AttrMergeInfo, 'entityId' | 'sourceItem' | 'targetItem'>,
  name?: string,
): KeyChange {
  const { entityId } = info;
  const draft = new ModelDraft(model);
  const items = draft.items(entityId);
  const source = items.find((item) => item.id === info.sourceItem.id);
  const target = items.find((item) => item.id === info.targetItem.id);
  if (!source || !target || source === target) {
    return { ...changedTo(model), warning: '속성 통합 실패: 소스 또는 타겟 속성을 찾을 수 없습니다.' };
  }

  const isMerging = (item: AttrItem) => item.id === source.id || item.id === target.id;
  if (name && items.some((item) => item.text === name && !isMerging(item))) {
    return { ...changedTo(model), warning: `'${name}' 속성이 이미 있습니다.` };
  }
  const stay = (item: AttrItem) => (isMerging(item) ? [item] : []);
  const keyOf = (identifier: AttrItem, line: DiagramEdge) =>
    identifier.isIdentifier ? findKey(line, draft.items(line.target), identifier) : undefined;

  // Where an entity is its own parent, one of the two may be the key of the other: merged, it is no key any more.
  const ownLines = new Set<string>();
  for (const line of draft.linesFrom(entityId)) {
    const key = keyOf(source, line);
    const targetKey = keyOf(target, line);
    if ([key, targetKey].some((item) => item && isMerging(item))) ownLines.add(line.id);
    if (!key || isMerging(key)) continue;
    if (targetKey && !isMerging(targetKey)) {
      takeKeysBack(draft, line, (item) => item === key, stay);
    } else {
      draft.mapName(line.id, target.text, key.text);
    }
  }
  // Where entities are each other's parents, taking keys back may have cut lines from these two as well.
  const left = draft.items(entityId);
  const merging = left.filter(isMerging);
  for (const line of draft.linesInto(entityId)) {
    if (ownLines.has(line.id)) continue;
    const parent = draft
      .identifiers(line.source)
      .find((other) => findKey(line, left, other)?.id === source.id);
    if (parent) draft.mapName(line.id, parent.text, target.text);
  }
  const edgeIds = [...new Set(merging.flatMap((item) => toEdgeIdList(item.edgeId)))].filter(
    (id) => id && !ownLines.has(id),
  );
  const isIdentifier = !!source.isIdentifier || !!target.isIdentifier;
  const merged: AttrItem = {
    ...target,
    edgeId: edgeIds.length > 1 ? edgeIds : (edgeIds[0] ?? ''),
    isWithEdge: !!target.isWithEdge || !!source.isWithEdge,
    isIdentifier,
    symbol: isIdentifier ? '#' : [source.symbol, target.symbol].includes('*') ? '*' : 'o',
    isNotNull: !!source.isNotNull || !!target.isNotNull,
  };
  draft.setItems(
    entityId,
    left.flatMap((item) => (item.id === source.id ? [] : item.id === target.id ? [merged] : [item])),
  );
  if (name) replaceItem(draft, entityId, { ...merged, text: name });
  for (const id of edgeIds) draft.relabel(id);
  return changedTo(draft.finish());
}

/**
 * Makes one key called `name` of those that `lines` bring into the same child. A line that doesn't bring a merged one
 * of that name yet may bring no more than one.
 */
export function mergeKeys(model: ModelRecord, lines: DiagramEdge[], name: string): KeyChange {
  const entityId = lines[0].target;
  const items = new ModelDraft(model).items(entityId);
  const keys = lines.map((line) => {
    const own = items.filter((item) => carriesLine(item, line.id));
    const merged = own.filter((item) => item.text === name && toEdgeIdList(item.edgeId).length > 1);
    return merged.length > 0 ? merged : own;
  });
  if (keys.some(({ length }) => length !== 1)) {
    const warning = '참조 속성(FK)이 하나씩인 관계선만 속성을 통합할 수 있습니다.';
    return { ...changedTo(model), warning };
  }
  const [targetItem, ...others] = new Set(keys.flat());
  if (items.some((item) => item.text === name && item !== targetItem && !others.includes(item))) {
    return { ...changedTo(model), warning: `'${name}' 속성이 이미 있습니다.` };
  }
  const merged = others.reduce(
    (next, sourceItem) => mergeAttributes(next, { entityId, sourceItem, targetItem }).model,
    model,
  );
  const draft = new ModelDraft(merged);
  const key = draft.items(entityId).find((item) => item.id === targetItem.id);
  // Where an entity is its own parent, the identifier can't take the place of the key that is made of it.
  if (!key || !lines.every((line) => carriesLine(key, line.id))) {
    return { ...changedTo(model), warning: '식별자와 그 식별자를 참조하는 속성은 통합할 수 없습니다.' };
  }
  replaceItem(draft, entityId, { ...key, text: name });
  return changedTo(draft.finish());
}
