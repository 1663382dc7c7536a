import type { AttrItem } from '@/model/records/attributes';
import { inOneLine } from '@/model/records/names';
import { carriesLine, findKey, isConfirmed } from './carriedKeys';
import type { ModelDraft } from './modelDraft';

/** A name of up to three words. Comments of columns explain things behind it: "성별코드 (M:남 F:여)". */
const NAME = /^[\p{L}\p{N}_-]+(?: +[\p{L}\p{N}_-]+){0,2}/u;

/** Puts `renamed` in the place of the attribute with its id. */
export const replaceItem = (draft: ModelDraft, entityId: string, renamed: AttrItem): void =>
  replaceItems(
    draft,
    entityId,
    draft.items(entityId).map((item) => (item.id === renamed.id ? renamed : item)),
  );

/**
 * Writes an entity's attributes. Where one has a new name, the lines that bring it and those that pass it on
 * know it by that name from now on, so that every key still leads back to its identifier.
 */
export function replaceItems(draft: ModelDraft, entityId: string, next: AttrItem[]): void {
  const items = draft.items(entityId);
  const names = new Map(next.map((item) => [item.id, item.text]));
  const nameAfter = (item: AttrItem) => names.get(item.id) ?? item.text;
  const isRenamed = (item: AttrItem) => nameAfter(item) !== item.text;
  const renamed = items.filter(isRenamed);
  if (renamed.length === 0) {
    draft.setItems(entityId, next);
    return;
  }
  // All are looked up before any is mapped: attributes may have taken each other's names.
  const incoming = draft.linesInto(entityId).flatMap((line) =>
    renamed.some((item) => carriesLine(item, line.id))
      ? draft.identifiers(line.source).flatMap((source) => {
          const key = findKey(line, items, source);
          const name = line.source === entityId ? nameAfter(source) : source.text;
          return key && isRenamed(key) ? [{ lineId: line.id, name, keyName: nameAfter(key) }] : [];
        })
      : [],
  );
  const outgoing = draft.linesFrom(entityId).flatMap((line) =>
    isConfirmed(line)
      ? renamed
          .filter((item) => item.isIdentifier)
          .flatMap((item) => {
            const key = findKey(line, draft.items(line.target), item);
            // An emptied identifier has no keys: what becomes of them is asked under its last name.
            if (!key || !nameAfter(item)) return [];
            const keyName = line.target === entityId ? nameAfter(key) : key.text;
            return [{ lineId: line.id, name: nameAfter(item), keyName }];
          })
      : [],
  );
  const former = new Map(renamed.map((item) => [item.id, item]));
  // A description that only repeats the name, as scripts bring it, goes along with the new one, unless that leaves out
  // what was explained behind it. The second of two equal names has got a number.
  const isRepeated = ({ id, text, description }: AttrItem) => {
    const last = former.get(id);
    if (!text || !description || description !== last?.description) return false;
    if (inOneLine(description) !== last.text.replace(/_dup\d+$/, '')) return false;
    return text.includes(description.trim().replace(NAME, '')) && !description.startsWith(`${text} `);
  };
  draft.setItems(
    entityId,
    next.map((item) => (isRepeated(item) ? { ...item, description: item.text } : item)),
  );
  for (const { lineId, name, keyName } of [...incoming, ...outgoing]) draft.mapName(lineId, name, keyName);
  for (const { lineId } of incoming) draft.relabel(lineId);
}
