import { type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import { findKey, isCarried } from './carriedKeys';
import type { ModelDraft } from './modelDraft';

/** An attribute with the entity that holds it. */
export interface Column {
  entityId: string;
  item: AttrItem;
}

const BARE_NAME =
  /^(id|no|code|cd|seq|idx|pk|key|uid|primarykey|번호|코드|순번|일련번호|고유번호|고유키|기본키|식별자|식별번호|아이디|인덱스|시퀀스)$/i;

/** A name that any table may use for its key: it doesn't tell whose it is. */
export const isBareName = (name: string): boolean =>
  BARE_NAME.test(name.replace(/(_dup\d+)+$/, '').replace(/[\s_.]+/g, ''));

const columnName = ({ physicalName = '' }: AttrItem): string => physicalName.trim().toLowerCase();

export const hasSameColumn = (a: AttrItem, b: AttrItem): boolean =>
  !!a.physicalName && a.physicalName === b.physicalName;

export function haveOtherColumns(a: AttrItem, b: AttrItem): boolean {
  const [name, otherName] = [columnName(a), columnName(b)];
  return !!name && !!otherName && name !== otherName;
}

/** Whether a name that both bear tells whose they are: 회원번호, customer_id. */
export function haveTellingName(a: AttrItem, b: AttrItem): boolean {
  const names = [a.text === b.text && a.text, columnName(a) === columnName(b) && columnName(a)];
  return names.some((name) => name && !isBareName(name));
}

/**
 * Whether a parent's identifier `a` and what its child has under that name, `b`, are one thing. Under a name that any
 * table may use they are only where both come from the same identifier, however many lines have passed it on.
 */
export function isOneColumn(draft: ModelDraft, a: Column, b: Column): boolean {
  if (haveOtherColumns(a.item, b.item)) return false;
  if (haveTellingName(a.item, b.item)) return true;
  const way = wayOf(draft, a);
  return !way.has(b.item.id) && [...wayOf(draft, b)].some((id) => way.has(id));
}

/**
 * Whether `line` can have `key`, which others have brought to its child, as the one of its parent's `identifier`. The key
 * of a tree leads to another row, and so does that of a second line from the same parent: of such lines, only what they
 * pass on from further up can be one, and only beside a key of the parent's own.
 */
export function canShareKey(
  draft: ModelDraft,
  { source, target }: DiagramEdge,
  identifier: AttrItem,
  key: AttrItem,
): boolean {
  const parents = toEdgeIdList(key.edgeId).map((id) => draft.line(id)?.source);
  if (parents.includes(target) && !key.isIdentifier) return false;
  if (source === target || parents.includes(source)) {
    const hasOwn = draft.identifiers(source).some((each) => !isCarried(each));
    if (!isCarried(identifier) || !hasOwn) return false;
  }
  return isOneColumn(draft, { entityId: source, item: identifier }, { entityId: target, item: key });
}

/** Whether lines have brought the identifier `a` from one of `items`: a line that leads it back means another row. */
export function comesFrom(draft: ModelDraft, a: Column, items: AttrItem[]): boolean {
  const way = wayOf(draft, a);
  return items.some(({ id }) => way.has(id));
}

/** The ids of an attribute and of all identifiers from which lines have brought it. */
function wayOf(draft: ModelDraft, column: Column): Set<string> {
  const way = new Set([column.item.id]);
  const open = [column];
  for (let next = open.pop(); next; next = open.pop()) {
    const { entityId, item } = next;
    for (const lineId of toEdgeIdList(item.edgeId)) {
      const line = draft.line(lineId);
      const items = draft.items(entityId);
      const source =
        line && draft.identifiers(line.source).find((each) => findKey(line, items, each)?.id === item.id);
      if (!source || way.has(source.id)) continue;
      way.add(source.id);
      open.push({ entityId: line.source, item: source });
    }
  }
  return way;
}
