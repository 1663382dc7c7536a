import { typeText } from '@/model/attributes/typeText';
import type { AttrItem } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import { findNode, perList } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { textOf } from '@/model/records/names';
import { type DiagramNode, type EntityBox, isEntity } from '@/model/records/nodes';
import { inOneWord, isBareName } from './oneColumn';

const PLURALS: [ending: RegExp, singular: string][] = [
  [/(?<=.[^S])S$/, ''],
  [/(?<=S|X|Z|CH|SH)ES$/, ''],
  [/IES$/, 'Y'],
];

const singularsOf = (table: string): string[] => [
  table,
  ...PLURALS.flatMap(([ending, singular]) => (ending.test(table) ? [table.replace(ending, singular)] : [])),
];

/**
 * By each name of some tables, physical or logical, what columns call the table, longest first: by that name, or by what
 * may be its singular, as in menu_id and category_id. Words before it, such as "sh_", may be left out where no other table
 * can be meant that is as short.
 */
export function namesOfTables(tables: string[]): Map<string, string[]> {
  const shortest = new Map<string, { table: string; length: number }>();
  const namesOf = new Map<string, string[]>();
  for (const given of new Set(tables.filter(Boolean))) {
    const table = given.toUpperCase();
    const words = table.split('_');
    const names = words.flatMap((_, count) => singularsOf(words.slice(count).join('_')));
    namesOf.set(given, names);
    for (const name of names) {
      const known = shortest.get(name);
      if (known && known.length < words.length) continue;
      const isShared = known?.length === words.length && known.table !== table;
      shortest.set(name, { table: isShared ? '' : table, length: words.length });
    }
  }
  for (const [given, names] of namesOf) {
    const table = given.toUpperCase();
    const wholeCount = singularsOf(table).length;
    const isMeant = (name: string, i: number) =>
      i < wholeCount || (!!name && shortest.get(name)?.table === table);
    namesOf.set(given, names.filter(isMeant));
  }
  return namesOf;
}

/** What tables and columns are called in the physical view, and in the logical one. */
const VIEWS = [
  {
    tableName: ({ data }: EntityBox) => textOf(data.physicalName).trim(),
    columnName: (item: AttrItem) => textOf(item.physicalName).trim(),
  },
  {
    tableName: ({ data }: EntityBox) => textOf(data.entityName).trim(),
    columnName: (item: AttrItem) => item.text.trim(),
  },
];

const UPPER = /^(parent|prnt|upper|upr|up|상위|부모)/;

const namesIn = perList((nodes: readonly DiagramNode[]) =>
  namesOfTables(nodes.filter(isEntity).flatMap((table) => VIEWS.map(({ tableName }) => tableName(table)))),
);

/**
 * Which of `items`, in the child of a line, is named after its parent and that one's `identifier`: member_id, for the id
 * of members, or member alone, where it has the type of the id. In a tree it is parent_id, up_dept_cd or 상위부서.
 */
export function findNamedAfter(
  { nodes }: Pick<ModelRecord, 'nodes'>,
  { source, target }: Pick<DiagramEdge, 'source' | 'target'>,
  identifier: AttrItem,
  items: AttrItem[],
): AttrItem | undefined {
  const parent = findNode(nodes, source);
  if (!parent || !isEntity(parent)) return undefined;
  const isTree = source === target;
  // Called as the parent alone, a column may hold its name, or how many there are.
  const sure = items.filter((item) => (item.dataType ? typeText(item) === typeText(identifier) : isTree));
  for (const { tableName, columnName } of VIEWS) {
    const [table, key] = [tableName(parent), columnName(identifier)];
    if (!table || !key) continue;
    /** What a column says beside that it leads up, if it has to. */
    const read = (item: AttrItem) => {
      const name = inOneWord(columnName(item));
      if (!isTree) return name;
      const rest = name.replace(UPPER, '');
      return rest === name ? undefined : isBareName(rest) ? inOneWord(key) : rest;
    };
    const names = namesIn(nodes).get(table) ?? [];
    const find = (wanted: string[], among = items) =>
      wanted.map((name) => among.find((item) => read(item) === inOneWord(name))).find(Boolean);
    const withKey = names.map((name) => name + key);
    // The code of a coupon is none of common_code.
    const alone = names.filter((name) => !isBareName(name));
    const found = find(isTree ? [...withKey, key] : withKey) ?? find(isTree ? [...alone, ''] : alone, sure);
    if (found) return found;
  }
  return undefined;
}

/** By what columns call tables, in one word: the names of these, for each view. */
const tablesIn = perList((nodes: readonly DiagramNode[]) =>
  VIEWS.map(({ tableName }) => {
    const tables = new Map<string, Set<string>>();
    for (const table of new Set(nodes.filter(isEntity).map(tableName))) {
      for (const name of (namesIn(nodes).get(table) ?? []).map(inOneWord))
        tables.set(name, new Set(tables.get(name)).add(table));
    }
    return tables;
  }),
);

/** Whether an attribute is called after another table than its own, as 회사코드 is after 회사. A copy is no other one. */
export function isNamedAfterOther(
  { nodes }: Pick<ModelRecord, 'nodes'>,
  entityId: string,
  item: AttrItem,
): boolean {
  const own = findNode(nodes, entityId);
  return VIEWS.some(({ tableName, columnName }, view) => {
    const name = inOneWord(columnName(item));
    const ownName = own && isEntity(own) ? tableName(own) : '';
    const isAfter = (end: number) =>
      isBareName(name.slice(end)) &&
      [...(tablesIn(nodes)[view].get(name.slice(0, end)) ?? [])].some((table) => table !== ownName);
    return [...name.slice(1)].some((_letter, i) => isAfter(i + 1));
  });
}
