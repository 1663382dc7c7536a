import { type AttrItem, marksOf, toEdgeIdList } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import type { ModelRecord } from '@/model/records/model';
import { carriesLine, findKey, isCarried, isMade, withoutLine } from './carriedKeys';
import { changedTo, type KeyChange } from './keyChange';
import { ModelDraft } from './modelDraft';
import { replaceItem } from './replaceItems';
import { noteSymbol } from './symbolsBefore';
import { takeKeysBack } from './takeKeysBack';

/** `sourceItem` was given the name that `targetItem` already bears. */
export interface AttrMergeInfo {
  entityId: string;
  sourceItem: AttrItem;
  targetItem: AttrItem;
  oldValue: string;
  newValue: string;
  /** The name is that of a column. */
  isPhysical?: boolean;
}

type Merging = Pick<AttrMergeInfo, 'entityId' | 'sourceItem' | 'targetItem' | 'isPhysical'>;

/** Why two attributes can't become one; nothing where they can. */
export function refusalToMerge(
  model: ModelRecord,
  { entityId, sourceItem, targetItem }: Merging,
): string | undefined {
  const draft = new ModelDraft(model);
  // As one attribute they would lead to only one of the parent's identifiers. In a tree, the company is its own key.
  const isBoth = draft.linesInto(entityId).some((line) => {
    const keys = keysOf(draft, line).filter(({ key }) => [sourceItem.id, targetItem.id].includes(key.id));
    return (
      new Set(keys.map(({ key }) => key)).size === 2 && keys.some(({ identifier, key }) => identifier !== key)
    );
  });
  return isBoth ? '한 관계선의 참조 속성(FK)끼리는 통합할 수 없습니다.' : undefined;
}

/** The identifiers of a line's parent, each with the key that the line has made of it. */
const keysOf = (draft: ModelDraft, line: DiagramEdge): { identifier: AttrItem; key: AttrItem }[] =>
  draft.identifiers(line.source).flatMap((identifier) => {
    const key = findKey(line, draft.items(line.target), identifier);
    return key ? [{ identifier, key }] : [];
  });

/**
 * Makes one attribute of two: it bears the lines of both and the stronger symbol, and `name` if given, which
 * no third one may bear: lines know keys by their names.
 */
export function mergeAttributes(model: ModelRecord, info: Merging, name?: string): KeyChange {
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
  const refusal = refusalToMerge(model, info);
  if (refusal) return { ...changedTo(model), warning: refusal };

  // A column that was there before the line stays, and gets the name of its key.
  const isFound = !isCarried(source) && !isMade(source) && !!source.physicalName?.trim();
  if (isFound && isCarried(target) && isMade(target) && !info.isPhysical) {
    return mergeAttributes(model, { entityId, sourceItem: target, targetItem: source }, name ?? target.text);
  }

  for (const id of toEdgeIdList(source.edgeId)) noteSymbol(draft, id, target, false);
  const stay = (item: AttrItem) => (isMerging(item) ? [item] : []);
  for (const line of draft.linesFrom(entityId)) {
    const keys = keysOf(draft, line);
    const made = keys.filter(({ identifier }) => isMerging(identifier));
    // Where the entity is its own parent, one of the two may be the key of the other.
    const [first, second] = made
      .filter(({ key }) => !isMerging(key))
      .sort((a) => (a.identifier.id === target.id ? -1 : 1));
    if (first) draft.mapName(line.id, target.text, first.key.text);
    if (second) takeKeysBack(draft, line, (item) => item === second.key, stay);
    if (line.target !== entityId) continue;
    const others = keys.filter(({ identifier }) => !isMerging(identifier));
    const isOwnKey = !first && made.length > 0;
    if (isOwnKey) draft.mapName(line.id, target.text, target.text);
    const isKey = isOwnKey || others.some(({ key }) => isMerging(key));
    // Once each identifier is its own key, a row would refer to itself: the line has no keys any more.
    const leadsOn = !!first || others.some(({ identifier, key }) => identifier !== key);
    draft.setItems(
      entityId,
      draft
        .items(entityId)
        .map((item) => (leadsOn && (isKey || !isMerging(item)) ? item : withoutLine(item, line.id))),
    );
  }
  // Where entities are each other's parents, taking keys back may have cut lines from these two as well.
  const left = draft.items(entityId);
  const merging = left.filter(isMerging);
  for (const line of draft.linesInto(entityId)) {
    const found = keysOf(draft, line).find(
      ({ identifier, key }) => key.id === source.id && !isMerging(identifier),
    );
    if (found) draft.mapName(line.id, found.identifier.text, target.text);
  }
  const edgeIds = [...new Set(merging.flatMap((item) => toEdgeIdList(item.edgeId)))].filter(Boolean);
  const isIdentifier = !!source.isIdentifier || !!target.isIdentifier;
  // An ordinary column that becomes a key keeps whether it may be empty.
  const deciding = isCarried(source) && !isCarried(target) ? [target] : [source, target];
  const isMandatory = deciding.some(({ symbol }) => symbol === '*');
  const symbol = isIdentifier ? '#' : isMandatory ? '*' : 'o';
  const kept = merging.find((item) => item.id === target.id) ?? target;
  // A row that was only being named brings nothing: written anew, the target would leave an undo step.
  const isSame = !isCarried(source) && symbol === target.symbol;
  const merged: AttrItem = isSame
    ? kept
    : {
        ...target,
        ...marksOf(symbol, target),
        edgeId: edgeIds.length > 1 ? edgeIds : (edgeIds[0] ?? ''),
        isWithEdge: !!target.isWithEdge || !!source.isWithEdge,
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
 * Makes one key called `name` of those that `lines` bring into the same child. A line that doesn't bring the merged one
 * yet, `present` or one of that name, may bring no more than one beside those that they all share.
 */
export function mergeKeys(
  model: ModelRecord,
  lines: DiagramEdge[],
  name: string,
  present?: AttrItem,
): KeyChange {
  const entityId = lines[0].target;
  const items = new ModelDraft(model).items(entityId);
  const carriedBy = (line: DiagramEdge) => items.filter((item) => carriesLine(item, line.id));
  const shared = items.filter((item) => lines.every((line) => carriesLine(item, line.id)));
  const isMoreThanShared = lines.every((line) => carriedBy(line).length > shared.length);
  const keys = lines.map((line) => {
    const all = carriedBy(line);
    const own = isMoreThanShared ? all.filter((item) => !shared.includes(item)) : all;
    const merged =
      all.find(({ id }) => id === present?.id) ??
      own.find(({ text, edgeId }) => text === name && toEdgeIdList(edgeId).length > 1);
    return merged ? [merged] : own;
  });
  if (keys.some(({ length }) => length !== 1)) {
    const warning = '참조 속성(FK)이 하나씩인 관계선만 속성을 통합할 수 있습니다.';
    return { ...changedTo(model), warning };
  }
  const [targetItem, ...others] = new Set(keys.flat());
  if (items.some((item) => item.text === name && item !== targetItem && !others.includes(item))) {
    return { ...changedTo(model), warning: `'${name}' 속성이 이미 있습니다.` };
  }
  let merged = model;
  for (const sourceItem of others) {
    const next = mergeAttributes(merged, { entityId, sourceItem, targetItem });
    if (next.warning) return { ...next, model };
    merged = next.model;
  }
  const draft = new ModelDraft(merged);
  const key = draft.items(entityId).find((item) => item.id === targetItem.id);
  // Where an entity is its own parent, the identifier can't take the place of the key that is made of it.
  if (!key || !lines.every((line) => carriesLine(key, line.id))) {
    return { ...changedTo(model), warning: '식별자와 그 식별자를 참조하는 속성은 통합할 수 없습니다.' };
  }
  replaceItem(draft, entityId, { ...key, text: name });
  return changedTo(draft.finish());
}
