import type { AttrItem } from '@/model/records/attributes';
import { attributesOf } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { isCompleteName, isRepeatedName } from '@/model/records/names';
import { duplicateName } from './carriedKeys';
import { changeAttributes } from './changeAttributes';
import type { KeyChange } from './keyChange';
import { ModelDraft } from './modelDraft';
import { replaceItems } from './replaceItems';

/** Does what `changeAttributes` does for the physical view, which shows only columns: hidden names go along with theirs. */
export function changeColumns(
  model: ModelRecord,
  entityId: string,
  wanted: AttrItem[],
  entered = model,
): KeyChange {
  const change = changeAttributes(model, entityId, wanted, entered);
  return { ...change, model: takeNamesAlong(model, change.model, entered) };
}

/**
 * Gives attributes whose column has another name in `after` than in `before` that logical name too, where theirs only
 * repeated the column's. Lines know keys by it: two columns that once were called the same would become one.
 */
function takeNamesAlong(before: ModelRecord, after: ModelRecord, entered: ModelRecord): ModelRecord {
  const draft = new ModelDraft(after);
  for (const { entityId, items } of after.attrs) {
    const oldItems = attributesOf(before, entityId);
    if (oldItems === items) continue;
    const columns = new Map(oldItems.map(({ id, physicalName }) => [id, physicalName]));
    const firstItems = new Map(
      [...oldItems, ...attributesOf(entered, entityId)].map((item) => [item.id, item]),
    );
    const names = new Map<string, string>();
    for (const { id, physicalName = '' } of items) {
      const first = firstItems.get(id);
      if (!first || columns.get(id) === physicalName || !isRepeatedName(first.text, first.physicalName))
        continue;
      names.set(id, isCompleteName(physicalName) ? physicalName : first.text);
    }
    if (names.size === 0) continue;
    // All of an entity at once: they may take each other's names.
    const named = items.filter(({ id }) => !names.has(id));
    const next = items.map((item) => {
      const name = names.get(item.id);
      if (name === undefined) return item;
      const isTaken = named.some(({ text }) => text === name);
      const renamed = { ...item, text: isTaken ? duplicateName(name, named) : name };
      named.push(renamed);
      return renamed;
    });
    replaceItems(draft, entityId, next);
  }
  return draft.finish();
}
