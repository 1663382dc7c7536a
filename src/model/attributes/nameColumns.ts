import { type AttrItem, isNamed, toEdgeIdList } from '@/model/records/attributes';
import { toSqlName } from '@/model/records/names';
import { distinctName } from '@/model/sql/writeSql';

/** What the attribute calls its column, whether or not another one is called so, too. */
export const columnNameOf = ({ physicalName, text, id }: AttrItem): string =>
  toSqlName(physicalName?.trim() || text.trim() || id);

const isKey = ({ edgeId }: AttrItem): boolean => toEdgeIdList(edgeId).some(Boolean);

/** The attributes that become columns, each with a name of its own. A table's own identifier gets no number for a key. */
export function nameColumns(items: AttrItem[]): Map<AttrItem, string> {
  const named = items.filter(isNamed);
  // An ordinary column may hold the name in databases that are there: their identifiers stay as they are.
  const ordinary = new Set(named.filter((item) => !item.isIdentifier && !isKey(item)).map(columnNameOf));
  const isFirst = (item: AttrItem) =>
    !!item.isIdentifier && !isKey(item) && !ordinary.has(columnNameOf(item));
  const taken = new Map<string, number>();
  const names = new Map(named.map((item) => [item, '']));
  for (const item of [...named.filter(isFirst), ...named.filter((each) => !isFirst(each))])
    names.set(item, distinctName(columnNameOf(item), taken));
  return names;
}
