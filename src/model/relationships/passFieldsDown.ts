import { columnNameOf } from '@/model/attributes/nameColumns';
import { sizeText } from '@/model/attributes/typeText';
import { type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import { findAttrGroup } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { findKey, isConfirmed, mappedName } from './carriedKeys';
import { ModelDraft } from './modelDraft';

/** What a key takes over from its identifier. `valueOf` gives it as one text to compare, '' when there is none. */
interface Field {
  valueOf: (item: AttrItem) => string;
  copy: (source: AttrItem) => Partial<AttrItem>;
  /** No two attributes of an entity have the same. */
  isUnique?: boolean;
}

const TYPE: Field = {
  valueOf: ({ dataType, dataLength, dataPrecision }) => {
    const parts = [dataType?.trim() ?? '', sizeText(dataLength), sizeText(dataPrecision)];
    return parts.some(Boolean) ? parts.join('|') : '';
  },
  copy: ({ dataType, dataLength, dataPrecision }) => ({ dataType, dataLength, dataPrecision }),
};

const PHYSICAL_NAME: Field = {
  valueOf: ({ physicalName }) => physicalName?.trim() ?? '',
  copy: ({ physicalName }) => ({ physicalName }),
  isUnique: true,
};

/**
 * Gives the keys made of identifiers whose type differs between `before` and `after` that type too, down all
 * lines. Any number of attributes may have changed. A key that had a type of its own keeps it, or got one in the
 * same change. `entered`: the model as it was when the user began to type, if that was earlier than `before`.
 */
export const passTypesDown = (before: ModelRecord, after: ModelRecord, entered = before): ModelRecord =>
  passDown(TYPE, before, after, entered);

/** Does for physical names what `passTypesDown` does for types, except where another attribute bears the name. */
export const passPhysicalNamesDown = (
  before: ModelRecord,
  after: ModelRecord,
  entered = before,
): ModelRecord => passDown(PHYSICAL_NAME, before, after, entered);

function passDown(field: Field, before: ModelRecord, after: ModelRecord, entered: ModelRecord): ModelRecord {
  if (before.attrs === after.attrs) return after;
  const draft = new ModelDraft(after);
  const itemIn = (model: ModelRecord, entityId: string, id: string) =>
    findAttrGroup(model.attrs, entityId)?.items.find((item) => item.id === id);
  const valueIn = (model: ModelRecord, entityId: string, id: string) => {
    const item = itemIn(model, entityId, id);
    return item ? field.valueOf(item) : '';
  };
  const open = changedItems(field, before, after);
  if (field.isUnique) {
    for (const { item } of open) for (const id of toEdgeIdList(item.edgeId)) draft.relabel(id);
  }
  const seen = new Set<string>();
  for (const { entityId, item, old } of open) {
    if (!item.isIdentifier || !item.text) continue;
    const value = field.valueOf(item);
    const enteredValue = valueIn(entered, entityId, item.id);
    for (const line of draft.linesFrom(entityId)) {
      const items = draft.items(line.target);
      const key =
        isConfirmed(line) && findKey(line, items, { text: item.text, physicalName: old.physicalName });
      if (!key || seen.has(key.id)) continue;
      // Where only the physical name tells whose key this is, the line remembers it before that name changes.
      if (field.isUnique && key.text !== item.text && mappedName(line, item.text) === undefined) {
        draft.mapName(line.id, item.text, key.text);
      }
      const present = field.valueOf(key);
      const had = valueIn(entered, line.target, key.id);
      const isOwn = (had && had !== enteredValue) || present !== valueIn(before, line.target, key.id);
      const isTaken =
        field.isUnique && value && items.some((other) => other !== key && isSameName(field, other, value));
      // Half a name may have been free on the way to one that is taken.
      const giver = isTaken ? itemIn(entered, line.target, key.id) : item;
      if (!giver || present === field.valueOf(giver) || isOwn) continue;
      seen.add(key.id);
      const next = { ...key, ...field.copy(giver) };
      draft.changeItem(line.target, key.id, next);
      if (field.isUnique) for (const id of toEdgeIdList(key.edgeId)) draft.relabel(id);
      open.push({ entityId: line.target, item: next, old: key });
    }
  }
  return draft.finish();
}

/**
 * Gives the key that the line has for `identifier` what it has none of itself, and so its copies further down. A physical
 * name goes with the logical one, and only where no other column is called so.
 */
export function completeKey(draft: ModelDraft, lineId: string, identifier: AttrItem): void {
  const line = draft.line(lineId);
  const items = line ? draft.items(line.target) : [];
  const key = line && findKey(line, items, identifier);
  if (!key) return;
  const isCalledSo = (other: AttrItem) => columnNameOf(other) === columnNameOf(identifier);
  const hasName = key.text === identifier.text && !items.some((other) => other !== key && isCalledSo(other));
  const missing = (hasName ? [TYPE, PHYSICAL_NAME] : [TYPE]).filter(
    (field) => !field.valueOf(key) && field.valueOf(identifier),
  );
  if (missing.length === 0) return;
  const next = Object.assign({ ...key }, ...missing.map((field) => field.copy(identifier)));
  draft.changeItem(line.target, key.id, next);
  for (const id of toEdgeIdList(key.edgeId)) draft.relabel(id);
  for (const below of draft.linesFrom(line.target)) completeKey(draft, below.id, next);
}

const isSameName = (field: Field, item: AttrItem, name: string): boolean =>
  field.valueOf(item).toLowerCase() === name.toLowerCase();

interface Changed {
  entityId: string;
  item: AttrItem;
  old: AttrItem;
}

function changedItems(field: Field, before: ModelRecord, after: ModelRecord): Changed[] {
  return after.attrs.flatMap(({ entityId, items }) => {
    const oldItems = findAttrGroup(before.attrs, entityId)?.items;
    if (!oldItems || oldItems === items) return [];
    const oldById = new Map(oldItems.map((item) => [item.id, item]));
    return items.flatMap((item) => {
      const old = oldById.get(item.id);
      return old && old !== item && field.valueOf(old) !== field.valueOf(item)
        ? [{ entityId, item, old }]
        : [];
    });
  });
}
