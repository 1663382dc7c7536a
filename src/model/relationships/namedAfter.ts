import { typeText } from '@/model/attributes/typeText';
import type { AttrItem } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import type { ModelRecord } from '@/model/records/model';
import { textOf } from '@/model/records/names';
import { type EntityBox, isEntity } from '@/model/records/nodes';
import { isBareName } from './oneColumn';

const PLURALS: [ending: RegExp, singular: string][] = [
  [/(?<=.[^s])s$/i, ''],
  [/(?<=s|x|z|ch|sh)es$/i, ''],
  [/ies$/i, 'y'],
];

/** What columns call a table, longest first: its own name, and what may be the singular, as in menu_id and category_id. */
export const singularsOf = (table: string): string[] => [
  table,
  ...PLURALS.flatMap(([ending, singular]) => (ending.test(table) ? [table.replace(ending, singular)] : [])),
];

/** memberId is member_id, and 회원 번호 is 회원번호. */
const join = (name: string): string => name.replace(/[\s_]+/g, '').toLowerCase();

const endsWith = (table: string, words: string): boolean =>
  singularsOf(table).some((name) => `_${name}`.toLowerCase().endsWith(`_${words}`.toLowerCase()));

/** The name of a table without words before it, such as "sh_", where no other table can be meant that is as short. */
function shortNamesOf(table: string, tables: string[]): string[] {
  const words = table.split('_');
  const others = tables.filter((other) => other !== table && other.split('_').length <= words.length);
  return words
    .map((_, count) => words.slice(count).join('_'))
    .slice(1)
    .filter(
      (name) => name && !others.some((other) => singularsOf(name).some((each) => endsWith(other, each))),
    );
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

/**
 * Which of `items`, in the child of a line, is named after its parent and that one's `identifier`: member_id, for the id
 * of members, or member alone, where it has the type of the id. In a tree it is parent_id, up_dept_cd or 상위부서.
 */
export function findNamedAfter(
  { nodes }: Pick<ModelRecord, 'nodes'>,
  { source, target }: DiagramEdge,
  identifier: AttrItem,
  items: AttrItem[],
): AttrItem | undefined {
  const tables = nodes.filter(isEntity);
  const parent = tables.find(({ id }) => id === source);
  const isTree = source === target;
  // Called as the parent alone, a column may hold its name, or how many there are.
  const sure = items.filter((item) => (item.dataType ? typeText(item) === typeText(identifier) : isTree));
  if (!parent) return undefined;
  for (const { tableName, columnName } of VIEWS) {
    const [table, key] = [tableName(parent), columnName(identifier)];
    if (!table || !key) continue;
    /** What a column says beside that it leads up, if it has to. */
    const read = (item: AttrItem) => {
      const name = join(columnName(item));
      if (!isTree) return name;
      const rest = name.replace(UPPER, '');
      return rest === name ? undefined : isBareName(rest) ? join(key) : rest;
    };
    const names = [table, ...shortNamesOf(table, tables.map(tableName))].flatMap(singularsOf);
    const find = (wanted: string[], among = items) =>
      wanted.map((name) => among.find((item) => read(item) === join(name))).find(Boolean);
    const withKey = names.map((name) => name + key);
    const found = find(isTree ? [...withKey, key] : withKey) ?? find(isTree ? [...names, ''] : names, sure);
    if (found) return found;
  }
  return undefined;
}
