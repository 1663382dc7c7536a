import { type AttrItem, isNamed, toEdgeIdList } from '@/model/records/attributes';
import { perList } from '@/model/records/lookups';
import { toSqlName } from '@/model/records/names';
import { distinctName } from '@/model/sql/writeSql';

const givenNameOf = ({ physicalName, text, id }: AttrItem): string =>
  physicalName?.trim() || text.trim() || id;

/** What the attribute calls its column, whether or not another one is called so, too. */
export const columnNameOf = (item: AttrItem): string => toSqlName(givenNameOf(item));

const isKey = ({ edgeId }: AttrItem): boolean => toEdgeIdList(edgeId).some(Boolean);

/** Only attributes that a script has brought have this field. Keys that lines make of them have it, too. */
const isImported = ({ isFK, sourceText }: AttrItem): boolean => typeof isFK === 'boolean' && !sourceText;

/** The attributes that become columns, each with a name of its own. A table's own identifier gets no number for a key. */
export function nameColumns(items: readonly AttrItem[]): Map<AttrItem, string> {
  const names = new Map(items.filter(isNamed).map((item) => [item, columnNameOf(item)]));
  if (new Set(names.values()).size === names.size) return names;
  const named = [...names];
  // An ordinary column may hold the name in databases that are there: their identifiers stay as they are.
  const ordinary = new Set(named.flatMap(([item, name]) => (item.isIdentifier || isKey(item) ? [] : name)));
  const isOwn = ([item, name]: (typeof named)[number]) =>
    !!item.isIdentifier && !isKey(item) && !ordinary.has(name);
  // What the database has comes before all that was added to it, wherever that stands.
  const rankOf = (column: (typeof named)[number]) =>
    (isImported(column[0]) ? 0 : 2) + (isOwn(column) ? 0 : 1);
  const taken = new Map<string, number>();
  for (const [item, name] of named.toSorted((a, b) => rankOf(a) - rankOf(b)))
    names.set(item, distinctName(name, taken));
  return names;
}

/** The columns that got a number: the name that was given, and the number behind it. */
const findNumbered = perList(
  (items: readonly AttrItem[]) =>
    new Map(
      [...nameColumns(items)].flatMap(([item, name]) => {
        const number = name.slice(columnNameOf(item).length);
        return number ? [[item, givenNameOf(item) + number]] : [];
      }),
    ),
);

/** The column of an attribute as the model has it, with the number that scripts give it beside others of its name. */
export const columnIn = (items: readonly AttrItem[], item: AttrItem): string =>
  findNumbered(items).get(item) ?? givenNameOf(item);

/** `columnIn` for whatever shows physical names: nothing where nobody has given one. */
export const physicalNameIn = (items: readonly AttrItem[], item: AttrItem): string =>
  item.physicalName?.trim() ? columnIn(items, item) : '';
