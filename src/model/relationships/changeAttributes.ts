import { type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import { findLine } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import type { IdentifierChange } from './identifierRecords';
import { changedTo, type FollowUp, type KeyChange } from './keyChange';
import { ModelDraft } from './modelDraft';
import { followKeyIdentifier, followKeySymbol } from './relationshipOptions';
import { replaceItems } from './replaceItems';

/** Gives an entity new attributes. Its lines follow; what becomes of the keys made of them is asked next. */
export function changeAttributes(model: ModelRecord, entityId: string, next: AttrItem[]): KeyChange {
  const draft = new ModelDraft(model);
  const before = draft.items(entityId);
  replaceItems(draft, entityId, next);

  const old = new Map(before.map((item) => [item.id, item]));
  const kept = new Set(next.map((item) => item.id));
  const changed = next.filter((item) => old.get(item.id) !== item);
  const changes = [
    ...changed.flatMap((item) => identifierChange(entityId, old.get(item.id), item)),
    ...before.flatMap((item) => (kept.has(item.id) ? [] : identifierChange(entityId, item, undefined))),
  ];
  return changedTo(
    changed.reduce((now, item) => followMarks(now, old.get(item.id), item), draft.finish()),
    changes.map((change): FollowUp => ({ kind: 'follow-up', change })),
  );
}

/** An identifier without a name has no keys: it comes with its first name and goes with its last. */
function identifierChange(
  entityId: string,
  before: AttrItem | undefined,
  after: AttrItem | undefined,
): IdentifierChange[] {
  const nameOf = (item: AttrItem | undefined) => (item?.isIdentifier && item.text) || '';
  const oldName = nameOf(before);
  const newName = nameOf(after);
  const itemId = (after ?? before)?.id ?? '';
  if (oldName === newName) return [];
  if (!oldName) return [{ entityId, itemId, type: 'add', text: newName }];
  if (!newName) return [{ entityId, itemId, type: 'remove', text: after?.text || oldName }];
  return [{ entityId, itemId, type: 'rename', oldName, newName, sourceItem: before }];
}

/** The lines that carry an attribute show whether it may be empty and whether it identifies. */
function followMarks(
  model: ModelRecord,
  before: AttrItem | undefined,
  { id: itemId, symbol = '', isIdentifier = false, edgeId }: AttrItem,
): ModelRecord {
  const becomesOther = !!before?.isIdentifier !== isIdentifier;
  if (!before || (before.symbol === symbol && !becomesOther)) return model;
  let next = model;
  for (const lineId of toEdgeIdList(edgeId)) {
    if (!findLine(model.edges, lineId)) continue;
    next = followKeySymbol(next, { edgeId: lineId, nullable: symbol === 'o', symbol }).model;
    if (becomesOther) {
      next = followKeyIdentifier(next, { edgeId: lineId, itemId, isIdentifier }).model;
    }
  }
  return next;
}
