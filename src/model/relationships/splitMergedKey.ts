import { marksOf, toEdgeIdList } from '@/model/records/attributes';
import type { ExclusiveGroup, ModelRecord, SubtypeGroup } from '@/model/records/model';
import { createCarriedKey, duplicateName, findKey, isIdentifying, withoutLine } from './carriedKeys';
import { findMergedKey } from './exclusiveKeys';
import { changedTo, type KeyChange } from './keyChange';
import { ModelDraft } from './modelDraft';
import { passPhysicalNamesDown, passTypesDown } from './passFieldsDown';
import { replaceItem } from './replaceItems';

/**
 * Gives the lines of an exclusive choice with one key for all a key of their own again, as their parents have it, except
 * those that are `staying`: outside of the choice a row would need one number that all its parents have.
 */
export function splitMergedKey(
  model: ModelRecord,
  group?: ExclusiveGroup | SubtypeGroup,
  staying: string[] = [],
): KeyChange {
  const merged = findMergedKey(model, group);
  if (!merged || !group || !('targetEntityId' in group)) return changedTo(model);
  const { targetEntityId: entityId } = group;
  const draft = new ModelDraft(model);
  const leaving = group.edgeIds.flatMap((id) => (staying.includes(id) ? [] : (draft.line(id) ?? [])));
  // Where nobody needs the merged key any more, it becomes that of one line, and keeps its place and what hangs on it.
  const isLeft = toEdgeIdList(merged.edgeId).every((id) => leaving.some((line) => line.id === id));
  const heir = isLeft ? (leaving.find(isIdentifying) ?? leaving[0]) : undefined;
  const added: string[] = [];
  for (const { id, source } of new Set([...(heir ? [heir] : []), ...leaving])) {
    const line = draft.line(id);
    const items = draft.items(entityId);
    const isMerged = (item?: { id: string }) => item?.id === merged.id;
    const key = items.find(isMerged);
    const identifier = line && draft.identifiers(source).find((item) => isMerged(findKey(line, items, item)));
    if (!key || !identifier) continue;
    const others = id === heir?.id ? items.filter((item) => item !== key) : items;
    const isTaken = others.some((item) => item.text === identifier.text);
    const own = createCarriedKey(
      line,
      identifier,
      isTaken ? duplicateName(identifier.text, others) : identifier.text,
    );
    if (id === heir?.id) {
      const { symbol = '', edgeId } = key;
      replaceItem(draft, entityId, { ...own, ...marksOf(symbol, own), id: merged.id, edgeId });
    } else {
      draft.setItems(entityId, [...items.map((item) => (item === key ? withoutLine(key, id) : item)), own]);
      if (own.isIdentifier) added.push(own.id);
    }
    draft.mapName(id, identifier.text, own.text);
  }
  for (const { id } of leaving) draft.relabel(id);
  const typed = passTypesDown(model, draft.finish());
  return changedTo(
    passPhysicalNamesDown(model, typed),
    added.length > 0 ? [{ kind: 'follow-up', entityId, itemIds: added, isIdentifier: true }] : [],
  );
}
