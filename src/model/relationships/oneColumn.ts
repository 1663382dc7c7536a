import { type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import { withoutNumber } from '@/model/records/names';
import { findKey, isOwnIdentifier } from './carriedKeys';
import type { ModelDraft } from './modelDraft';

/** An attribute with the entity that holds it. */
export interface Column {
  entityId: string;
  item: AttrItem;
}

const BARE_NAME =
  /^(id|no|num|code|cd|seq|seqno|sn|sno|idx|pk|key|uid|primarykey|번호|코드|순번|일련번호|고유번호|고유키|기본키|식별자|식별번호|아이디|인덱스|시퀀스)$/i;

/** memberId is member_id, and 회원 번호 is 회원번호. */
export const inOneWord = (name: string): string => name.replace(/[\s_.]+/g, '').toLowerCase();

/** A name that any table may use for its key: it doesn't tell whose it is. */
export const isBareName = (name: string): boolean => BARE_NAME.test(inOneWord(withoutNumber(name)));

const columnName = ({ physicalName = '' }: AttrItem): string => inOneWord(physicalName);

export const hasSameColumn = (a: AttrItem, b: AttrItem): boolean =>
  !!a.physicalName && a.physicalName === b.physicalName;

export function haveOtherColumns(a: AttrItem, b: AttrItem): boolean {
  const [name, otherName] = [columnName(a), columnName(b)];
  return !!name && !!otherName && name !== otherName;
}

const isSameWord = (a: string, b: string): boolean => !!a && inOneWord(a) === inOneWord(b);

/** Whether a name that both bear tells whose they are: 회원번호, customer_id. */
export function haveTellingName(a: AttrItem, b: AttrItem): boolean {
  const names = [isSameWord(a.text, b.text) && a.text, columnName(a) === columnName(b) && columnName(a)];
  return names.some((name) => name && !isBareName(name));
}

/** Whether a name ends with one that tells whose it is: 상위부서코드 with 부서코드. */
export const hasNameOf = (item: AttrItem, { text, physicalName = '' }: AttrItem): boolean =>
  [
    [item.text, text],
    [item.physicalName ?? '', physicalName],
  ].some(([name, end]) => !!end && !isBareName(end) && inOneWord(name).endsWith(inOneWord(end)));

/** Whether both are called the same, as attributes or as columns. Numbers behind a name that any table may use say nothing. */
export const haveOneName = (a: AttrItem, b: AttrItem): boolean =>
  hasSameColumn(a, b) ||
  isSameWord(a.text, b.text) ||
  (isBareName(a.text) && isSameWord(withoutNumber(a.text), withoutNumber(b.text)));

/** Whether other entities have given an attribute to its own. What a line leads back to where it began is no such gift. */
export const isInherited = (draft: ModelDraft, { entityId, item }: Column): boolean =>
  toEdgeIdList(item.edgeId).some((id) => {
    const line = draft.line(id);
    if (!line || line.source === entityId) return false;
    const source = sourceOf(draft, line, item);
    return !!source && !comesFrom(draft, { entityId: line.source, item: source }, [item]);
  });

/** The identifier of which `line` has made the key `item`, or that it has found there. */
const sourceOf = (draft: ModelDraft, line: DiagramEdge, item: AttrItem): AttrItem | undefined =>
  draft
    .identifiers(line.source)
    .find((identifier) => findKey(line, draft.items(line.target), identifier)?.id === item.id);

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
    const { item } = next;
    for (const lineId of toEdgeIdList(item.edgeId)) {
      const line = draft.line(lineId);
      if (!line || isOwnIdentifier(line, item)) continue;
      const source = sourceOf(draft, line, item);
      if (!source || way.has(source.id)) continue;
      way.add(source.id);
      open.push({ entityId: line.source, item: source });
    }
  }
  return way;
}
