import { type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import { getOutgoingEdges } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { duplicateName, isConfirmed, isKnownByName } from './carriedKeys';
import { unmappedLineMessages } from './demoteIdentifier';
import { askAbout } from './followIdentifierChange';
import { changedTo, type KeyChange, type KeyQuestion } from './keyChange';
import { ModelDraft } from './modelDraft';
import { settleOwnKeys } from './ownKeys';
import { passPhysicalNamesDown, passTypesDown } from './passFieldsDown';
import { followKeyIdentifier } from './relationshipOptions';
import { replaceItems } from './replaceItems';

/**
 * Gives an entity new attributes. Its lines follow; what becomes of the keys made of them is asked next. These
 * are looked up before anything changes: attributes may take each other's names. `entered`: the model as it was
 * when the user began to type, if that was earlier.
 */
export function changeAttributes(
  model: ModelRecord,
  entityId: string,
  wanted: AttrItem[],
  entered = model,
): KeyChange {
  const draft = new ModelDraft(model);
  const before = draft.items(entityId);
  const oldItems = new Map(before.map((item) => [item.id, item]));
  const next = withDistinctKeys(oldItems, wanted);
  const newItems = new Map(next.map((item) => [item.id, item]));

  const lost = before.flatMap((item) => {
    const newName = nameOf(newItems.get(item.id));
    const oldName = nameOf(item);
    if (!oldName || oldName === newName) return [];
    return [{ itemId: item.id, oldName, newName, identifier: item }];
  });
  const removed = lost.filter(({ newName }) => !newName);
  const renamed = lost.filter(({ newName }) => newName);
  const questions: KeyQuestion[] = [
    ...askAbout(model, entityId, 'remove', removed),
    ...askAbout(model, entityId, 'rename', renamed),
  ];
  const lines = getOutgoingEdges(model.edges, entityId).filter(isConfirmed);
  const messages =
    questions.length > 0
      ? []
      : removed.flatMap(({ identifier }) => unmappedLineMessages(model, lines, identifier));

  const added = next.filter((item) => nameOf(item) && !nameOf(oldItems.get(item.id)));
  if (added.length > 0) {
    const itemIds = added.map((item) => item.id);
    questions.push({ kind: 'follow-up', entityId, itemIds, isIdentifier: true });
  }

  replaceItems(draft, entityId, next);
  settleOwnKeys(draft, entityId);
  const changed = next.reduce((now, item) => followMarks(now, oldItems.get(item.id), item), draft.finish());
  const typed = passTypesDown(model, changed, entered);
  return changedTo(passPhysicalNamesDown(model, typed, entered), questions, messages);
}

/** The name of an identifier, '' for other attributes. Its keys come with its first name and go with its last. */
const nameOf = (item: AttrItem | undefined): string => (item?.isIdentifier && item.text) || '';

/** Lines know keys by their names: an identifier or key that would come to share one with another gets a number. */
function withDistinctKeys(oldItems: ReadonlyMap<string, AttrItem>, items: AttrItem[]): AttrItem[] {
  const isAsBefore = (item: AttrItem) => {
    const old = oldItems.get(item.id);
    return !!old && isKnownByName(old) && old.text === item.text;
  };
  const taken = new Set(
    items.filter((item) => isKnownByName(item) && isAsBefore(item)).map((item) => item.text),
  );
  const next = [...items];
  for (const [i, item] of items.entries()) {
    if (!isKnownByName(item) || isAsBefore(item)) continue;
    if (taken.has(item.text)) next[i] = { ...item, text: duplicateName(item.text, next) };
    taken.add(next[i].text);
  }
  return next;
}

/** The lines that carry an attribute show whether it identifies. */
function followMarks(
  model: ModelRecord,
  before: AttrItem | undefined,
  { id: itemId, isIdentifier = false, edgeId }: AttrItem,
): ModelRecord {
  if (!before || !!before.isIdentifier === isIdentifier) return model;
  return toEdgeIdList(edgeId).reduce(
    (next, lineId) => followKeyIdentifier(next, { edgeId: lineId, itemId, isIdentifier }).model,
    model,
  );
}
