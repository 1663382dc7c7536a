import { EventBus } from '@/core/bus/EventBus';
import { tellUser } from '@/core/bus/tellUser';
import { activeModel } from '@/core/state/store';
import { insertBeside, moveBeyond, overwriteNames, removeItem, withName } from '@/model/attributes/editList';
import { addUniqueKeys, removeUniqueKey } from '@/model/attributes/uniqueKeys';
import {
  type AttrGroup,
  type AttrItem,
  type AttrSymbol,
  type AttrTextStyle,
  createEmptyAttr,
  isNamed,
  marksOf,
  toEdgeIdList,
} from '@/model/records/attributes';
import { randomId } from '@/model/records/ids';
import { entityNameOf, findAttrGroup, findLine, findNode } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { isRepeatedName, withoutControls } from '@/model/records/names';
import { findNamesakeOf, isCarried } from '@/model/relationships/carriedKeys';
import { changeAttributes } from '@/model/relationships/changeAttributes';
import { changeColumns } from '@/model/relationships/changeColumns';
import { type AttrMergeInfo, refusalToMerge } from '@/model/relationships/mergeAttributes';
import { type Answer, done, refuse } from './answer';
import { editModel, isPhysicalWork, stepOf, subjectAtWork } from './editModel';
import { askToMerge, runKeyChange } from './questions';

const placeholders = new Map<string, AttrItem[]>();

/** The attributes of an entity, or a row to type in: it becomes part of the model with its first change. */
export function itemsOfGroup(group: AttrGroup | undefined, entityId: string): AttrItem[] {
  if (group?.items?.length) return group.items;
  let rows = placeholders.get(entityId);
  if (!rows) {
    rows = [createEmptyAttr(`${entityId}.first`)];
    placeholders.set(entityId, rows);
  }
  return rows;
}

/** The attributes as they stand in the active model now. */
export const currentItems = (entityId: string): AttrItem[] =>
  itemsOfGroup(findAttrGroup(activeModel().attrs, entityId), entityId);

/**
 * Writes an entity's attributes, with what follows for lines and keys. `isPhysical`: the change was typed in the physical
 * view, which hides logical names. The user may have left that view since.
 */
export function changeItems(
  entityId: string,
  change: (items: AttrItem[]) => AttrItem[],
  subject?: string,
  isPhysical = false,
): Answer {
  const { nodes, edges } = activeModel();
  if (!findNode(nodes, entityId)) return refuse('엔터티를 찾을 수 없습니다.');
  const items = currentItems(entityId);
  const next = withCleanNames(change(items));
  if (next === items) return done({});
  const description = `속성 변경: ${entityNameOf(nodes, entityId)}`;
  const entered = stepOf(subject)?.state;
  const rule = isPhysical ? changeColumns : changeAttributes;
  const answer = runKeyChange((model) => rule(model, entityId, next, entered), { description, subject });
  tellOfNewKinds(edges, activeModel().edges);
  return answer;
}

function withCleanNames(items: AttrItem[]): AttrItem[] {
  const clean = items.map((item) => {
    const text = withoutControls(item.text);
    const physicalName = item.physicalName && withoutControls(item.physicalName);
    return text === item.text && physicalName === item.physicalName ? item : { ...item, text, physicalName };
  });
  return clean.some((item, i) => item !== items[i]) ? clean : items;
}

/** A line changes its kind with the keys it carries: the chat tells of it. */
function tellOfNewKinds(before: ModelRecord['edges'], after: ModelRecord['edges']): void {
  if (before === after) return;
  for (const line of after) {
    const old = findLine(before, line.id);
    if (!old || !!old.data?.isIdenRel === !!line.data?.isIdenRel) continue;
    const kind = line.data?.isIdenRel ? '식별 관계' : '비식별 관계';
    const message = `관계선 타입이 자동으로 변경되었습니다: ${kind}`;
    EventBus.emit('CHAT_MESSAGE', { message, sender: 'system' });
  }
}

function changeItem(
  entityId: string,
  attrId: string,
  change: (item: AttrItem) => AttrItem,
  subject?: string,
  isPhysical?: boolean,
): Answer {
  const items = currentItems(entityId);
  const index = items.findIndex((item) => item.id === attrId);
  if (index < 0) return refuse('속성을 찾을 수 없습니다.');
  const next = change(items[index]);
  const changeList = () => (next === items[index] ? items : items.with(index, next));
  return changeItems(entityId, changeList, subject, isPhysical);
}

/** Adds attributes at the end, mandatory ones unless told otherwise. Names that are there already are left out. */
export function addAttributes(entityId: string, given: Partial<AttrItem>[]): Answer<{ items: AttrItem[] }> {
  const existing = currentItems(entityId).filter(isNamed);
  const taken = new Set(existing.map((item) => item.text.trim().toLowerCase()));
  const items: AttrItem[] = [];
  for (const fields of given) {
    const text = fields.text?.trim() ?? '';
    if (!text || taken.has(text.toLowerCase())) continue;
    taken.add(text.toLowerCase());
    items.push(createAttribute({ ...fields, text }));
  }
  if (items.length === 0) {
    return refuse('추가할 유효한 속성이 없습니다. 속성명이 비어있거나 이미 존재하는 속성입니다.');
  }
  const answer = changeItems(entityId, () => [...existing, ...items]);
  return answer.isDone ? { ...answer, items } : answer;
}

/** A new attribute with symbol and flags that agree. */
export function createAttribute({ isIdentifier, isNotNull = true, ...fields }: Partial<AttrItem>): AttrItem {
  const symbol = fields.symbol || (isIdentifier ? '#' : isNotNull ? '*' : 'o');
  return { ...createEmptyAttr(randomId(10)), ...fields, ...marksOf(symbol), edgeId: [] };
}

/**
 * Lays `fields` over an attribute. Names go through `renameAttribute`, which asks, and symbols through `setSymbol`.
 * `subject`: what is typed in one field in one visit is one step.
 */
export const updateAttribute = (
  entityId: string,
  attrId: string,
  fields: Partial<AttrItem>,
  subject?: string,
): Answer =>
  changeItem(
    entityId,
    attrId,
    (item) =>
      Object.entries(fields).every(([name, value]) => item[name] === value) ? item : { ...item, ...fields },
    subject,
    isPhysicalWork(),
  );

/** Makes an attribute an identifier, mandatory or optional. Its lines and the keys made of it follow. */
export const setSymbol = (entityId: string, attrId: string, symbol: AttrSymbol): Answer =>
  changeItem(entityId, attrId, (item) =>
    item.symbol === symbol ? item : { ...item, ...marksOf(symbol, item) },
  );

/** Whether giving the attribute this name needs no question. */
export function isPlainRename(entityId: string, attrId: string, name: string, isPhysical: boolean): boolean {
  const items = currentItems(entityId);
  const item = items.find(({ id }) => id === attrId);
  return !item || (!item.isIdentifier && !findNamesakeOf(items, item, name, isPhysical));
}

/**
 * Gives an attribute another name. When another one bears it already, nothing is done: a question is asked, and
 * until it is answered the old name stays.
 */
export function renameAttribute(entityId: string, attrId: string, given: string, isPhysical = false): Answer {
  const name = withoutControls(given);
  const items = currentItems(entityId);
  const item = items.find((other) => other.id === attrId);
  const subject = item?.text ? undefined : newRow(attrId);
  const oldValue = (isPhysical ? item?.physicalName : item?.text) ?? '';
  // A column that already shares its name is shown with a number: who types it without one means the other column.
  const isNew = isPhysical || oldValue !== name;
  const namesake = item && isNew && findNamesakeOf(items, item, name, isPhysical);
  if (isPhysical && !namesake) {
    // Emptied, a name comes back where the hidden one only repeats it: that would outlive the next one typed.
    const isKept = ({ text, physicalName = '' }: AttrItem) =>
      physicalName === name || (!name && isRepeatedName(text, physicalName));
    const rename = (other: AttrItem) => (isKept(other) ? other : withName(other, name, isPhysical));
    return changeItem(entityId, attrId, rename, subject, isPhysical);
  }
  if (!name && item?.text && isCarried(item)) {
    return refuse('관계선에 연결된 속성의 이름은 비울 수 없습니다.');
  }
  if (!namesake) {
    const rename = (other: AttrItem) => (other.text === name ? other : { ...other, text: name });
    return changeItem(entityId, attrId, rename, subject);
  }
  const clash = { entityId, sourceItem: item, targetItem: namesake, oldValue, newValue: name, isPhysical };
  const refusal = tellUnmergeable(clash);
  if (refusal) return refuse(refusal);
  // The assistant goes on once a question is answered: to the panel, which also makes arcs, there may never be an answer.
  if (isCarried(item) && isCarried(namesake) && !subjectAtWork()) {
    EventBus.emit('EXCLUSIVE_REL_FROM_ATTR_MERGE', {
      ...clash,
      sourceEdgeIds: toEdgeIdList(item.edgeId),
      targetEdgeIds: toEdgeIdList(namesake.edgeId),
    });
  } else {
    askToMerge(clash, subject);
  }
  return refuse(`'${name}' 속성이 이미 있습니다. 통합할지 사용자에게 확인하고 있습니다.`);
}

/** Tells the user why two attributes can't become one; nothing where they can. */
export function tellUnmergeable(clash: AttrMergeInfo): string | undefined {
  const refusal = refusalToMerge(activeModel(), clash);
  if (refusal) tellUser(refusal, 'warning');
  return refusal;
}

/** The subject of adding a row and of its first name: both are one step. */
const newRow = (attrId: string): string => `new ${attrId}`;

/** Adds a row to type in beside another one. */
export function insertRow(entityId: string, attrId: string, side: 'before' | 'after'): AttrItem {
  const added = createEmptyAttr();
  changeItems(entityId, (items) => insertBeside(items, attrId, side, added), newRow(added.id));
  return added;
}

/** Writes a list of names over the attributes `attrIds`. Lines and keys follow as after typing. */
export const pasteNames = (
  entityId: string,
  attrIds: string[],
  names: string[],
  isPhysical = false,
): Answer => {
  const change = (items: AttrItem[]) =>
    names.length > 0 ? overwriteNames(items, attrIds, names, isPhysical) : items;
  return changeItems(entityId, change, undefined, isPhysical);
};

/** Whether an attribute is there for a line. In a tree, each row shares identifiers of its own with the one above. */
export const belongsToLine = (item: AttrItem): boolean =>
  toEdgeIdList(item.edgeId).some((id) => {
    const line = findLine(activeModel().edges, id);
    return !!line && (line.source !== line.target || !item.isIdentifier);
  });

/** Refused while the attribute belongs to a line. */
export function deleteAttribute(entityId: string, attrId: string): Answer {
  const item = currentItems(entityId).find((other) => other.id === attrId);
  if (!item) return refuse('속성을 찾을 수 없습니다.');
  if (belongsToLine(item)) return refuse('관계선에 연결된 속성은 삭제할 수 없습니다.');
  return changeItems(entityId, (items) => removeItem(items, attrId));
}

export const moveAttribute = (entityId: string, attrId: string, neighbourId: string): Answer =>
  changeItems(entityId, (items) => moveBeyond(items, attrId, neighbourId));

/** Identifiers and keys can't be styled: their look tells what they are. */
export const canBeStyled = (item: AttrItem): boolean => !item.isIdentifier && !isCarried(item);

export const changeStyle = (entityId: string, attrId: string, style: AttrTextStyle): Answer =>
  changeItem(entityId, attrId, (item) => ({ ...item, style: { ...item.style, ...style } }));

/**
 * Declares groups of attributes unique, by entity and as lists of attribute ids, in one step. Answers with the
 * entities that have a key more than before.
 */
export function declareUnique(keys: ReadonlyMap<string, string[][]>): Answer<{ entityIds: string[] }> {
  const { attrs } = activeModel();
  const next = addUniqueKeys(attrs, keys);
  const entityIds = next.filter((group, i) => group !== attrs[i]).map((group) => group.entityId);
  if (entityIds.length === 0) return refuse('새로 적용할 대체키가 없습니다.');
  editModel(() => ({ attrs: next }), { description: `대체키 적용 (${entityIds.length}개 엔터티)` });
  return done({ entityIds });
}

/** Lets the attributes of a unique key hold the same values again. */
export function dropUnique(entityId: string, key: string[]): void {
  const description = `대체키 제거: ${entityNameOf(activeModel().nodes, entityId)}`;
  editModel(({ attrs }) => ({ attrs: removeUniqueKey(attrs, entityId, key) }), { description });
}
