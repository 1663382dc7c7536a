import { type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import { findKey } from './carriedKeys';
import type { ModelDraft } from './modelDraft';

/** An attribute with the entity that holds it. */
export interface Column {
  entityId: string;
  item: AttrItem;
}

const BARE_NAME = /^(id|no|code|cd|seq|idx|번호|코드|순번|일련번호)$/i;

/** A name that any table may use for its key: it doesn't tell whose it is. */
export const isBareName = (name: string): boolean => BARE_NAME.test(name.trim().replace(/(_dup\d+)+$/, ''));

const columnName = ({ physicalName = '' }: AttrItem): string => physicalName.trim().toLowerCase();

/** Whether a name that both bear tells whose they are: 회원번호, customer_id. */
export function haveTellingName(a: AttrItem, b: AttrItem): boolean {
  const names = [a.text === b.text && a.text, columnName(a) === columnName(b) && columnName(a)];
  return names.some((name) => name && !isBareName(name));
}

/**
 * Whether two attributes that are called alike are one thing. Under a name that any table may use they are only where
 * both come from the same identifier, however many lines have passed it on.
 */
export function isOneColumn(draft: ModelDraft, a: Column, b: Column): boolean {
  const [name, otherName] = [columnName(a.item), columnName(b.item)];
  if (name && otherName && name !== otherName) return false;
  if (haveTellingName(a.item, b.item)) return true;
  const origins = originsOf(draft, a);
  return [...originsOf(draft, b)].some((origin) => origins.has(origin));
}

/** The ids of the identifiers from which lines have brought an attribute; its own id where none has. */
function originsOf(draft: ModelDraft, column: Column): Set<string> {
  const origins = new Set<string>();
  const seen = new Set([column.item.id]);
  const open = [column];
  for (let next = open.pop(); next; next = open.pop()) {
    const { entityId, item } = next;
    const sources = toEdgeIdList(item.edgeId).flatMap((id) => {
      const line = draft.line(id);
      const items = draft.items(entityId);
      const source =
        line && draft.identifiers(line.source).find((each) => findKey(line, items, each)?.id === item.id);
      return source ? [{ entityId: line.source, item: source }] : [];
    });
    if (sources.length === 0) origins.add(item.id);
    for (const source of sources) {
      if (seen.has(source.item.id)) continue;
      seen.add(source.item.id);
      open.push(source);
    }
  }
  return origins;
}
