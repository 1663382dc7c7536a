import { nameColumns } from '@/model/attributes/nameColumns';
import { readSize, writeSize } from '@/model/attributes/typeText';
import { addUniqueKeys, uniqueKeysOf } from '@/model/attributes/uniqueKeys';
import { arrangeTables } from '@/model/layout/arrangeTables';
import { type AttrGroup, type AttrItem, neverEmpty, toEdgeIdList } from '@/model/records/attributes';
import { createNewEdge, type DiagramEdge, followKeys } from '@/model/records/edges';
import { groupBy } from '@/model/records/groupBy';
import { randomId } from '@/model/records/ids';
import { attributesOf, findAttrGroup } from '@/model/records/lookups';
import { EMPTY_MODEL, type ModelRecord } from '@/model/records/model';
import { inOneLine, isSameName, textOf, toSqlName } from '@/model/records/names';
import type { EntityBox } from '@/model/records/nodes';
import { adjustEdgeHandles } from '@/model/relationships/assignEdgeHandles';
import { isLeftByChoice, sharesItsKeys } from '@/model/relationships/exclusiveKeys';
import type { ParsedDDL } from './parseDDL';
import { type TablesOf, tableEntities, tableNameIn } from './planTables';
import {
  canBeSame,
  type KnownTable,
  type ParsedColumn,
  type ParsedForeignKey,
  type ParsedTable,
  tableFinder,
} from './records';

/** What a comment in the script becomes. The name of the table or column takes the place of what is missing. */
export type CommentMapping = 'logicalName' | 'description' | 'both';

export interface BuildOptions {
  commentMapping: CommentMapping;
  /** Positions of foreign keys that become no line. */
  excludedFKIndexes?: number[];
  /** Where the first row of boxes stands. */
  top?: number;
  /** What the script says of the tables that the model has already. */
  newer?: ParsedTable[];
}

interface BuiltTable {
  table: ParsedTable;
  box: EntityBox;
  items: AttrItem[];
  /** The attributes by the names of their columns, in capitals. */
  itemOf: Map<string, AttrItem>;
}

/** A model with an entity for each table and a line for each foreign key between them. */
export const buildModelFromDDL = (
  parsed: ParsedDDL,
  { modelName, ...options }: BuildOptions & { modelName: string },
): ModelRecord => ({
  ...EMPTY_MODEL,
  modelName: modelName || 'DDL Import',
  viewport: { x: 0, y: 0, zoom: 1 },
  ...drawTables(EMPTY_MODEL, parsed, options),
});

/**
 * The diagram of `model` with an entity for each table of the script, and a line for each foreign key that one of
 * them has or is meant by.
 */
export function drawTables(
  model: TablesOf,
  parsed: ParsedDDL,
  { commentMapping, excludedFKIndexes = [], top = 100, newer = [] }: BuildOptions,
): TablesOf {
  const tables = parsed.tables.map((table) => buildTable(table, commentMapping));
  const known = readTables(model);
  const find = tableFinder([...tables, ...known].map(({ table }) => table));
  const builtOf = new Map([...tables, ...known].map((built) => [built.table, built]));
  const findBuilt = (schema: string, name: string) => {
    const table = find({ schema, name });
    return table && builtOf.get(table);
  };
  const isKnown = new Set(known);
  const findNewer = tableFinder(newer);
  const excluded = new Set(excludedFKIndexes);
  const drawn = new Set<string>();
  const edges: DiagramEdge[] = [];
  const changed = new Map<string, AttrItem[]>();
  for (const [index, foreignKey] of parsed.foreignKeys.entries()) {
    const parent = findBuilt(foreignKey.refSchema, foreignKey.refTable);
    const child = findBuilt(foreignKey.schema, foreignKey.table);
    if (excluded.has(index) || !parent || !child) continue;
    if (isKnown.has(parent) && isKnown.has(child)) continue;
    // Some scripts name a foreign key twice: inside the table and again behind it.
    const columns = foreignKey.columns.join().toUpperCase();
    const connection = `${parent.box.id} ${child.box.id} ${columns}`;
    if (drawn.has(connection)) continue;
    drawn.add(connection);
    if (isKnown.has(child)) {
      const newer = findNewer(child.table)?.columns ?? [];
      const added = parsed.strayChanges.flatMap(({ to, column }) =>
        column && canBeSame(to, child.table) ? column : [],
      );
      bringKeys(child, parent, foreignKey, { newer, added }, commentMapping);
    }
    edges.push(connect(parent, child, foreignKey));
    if (isKnown.has(child)) changed.set(child.box.id, child.items);
  }
  const places = arrangeTables(tables, edges, top);
  for (const [i, { box }] of tables.entries()) box.position = places[i];
  const nodes = [...model.nodes, ...tables.map(({ box }) => box)];
  return {
    nodes,
    edges: adjustEdgeHandles(
      { nodes, edges: [...model.edges, ...edges] },
      new Set(tables.map(({ box }) => box.id)),
    ),
    attrs: [
      ...model.attrs.map((group) => {
        const items = changed.get(group.entityId);
        return items ? { ...group, items } : group;
      }),
      ...addUniqueKeys(
        tables.map(({ box, items }) => ({ entityId: box.id, items: neverEmpty(items) })),
        new Map(tables.map((built) => [built.box.id, findUniqueKeys(built)])),
      ),
    ],
  };
}

/** The unique keys of a table by the ids of their attributes, without those on expressions or unknown columns. */
const findUniqueKeys = (built: BuiltTable): string[][] =>
  built.table.uniqueKeys
    .map(({ columns }) => columns.map((name) => findItem(built, name)?.id))
    .filter((key): key is string[] => !key.includes(undefined));

const columnOf = ({ physicalName, text }: AttrItem): string => physicalName || text;

const readColumn = (item: AttrItem, name: string): ParsedColumn => ({
  name,
  typeName: '',
  dataType: item.dataType ?? '',
  dataLength: writeSize(item),
  isPK: !!item.isIdentifier,
  isNotNull: !!item.isNotNull,
  defaultValue: textOf(item.defaultValue),
  comment: item.text,
});

/** The columns that scripts make of the attributes, called as the model has them unless they get a number. */
const columnsOf = (items: AttrItem[]): Map<AttrItem, string> =>
  new Map(
    [...nameColumns(items)].map(([item, name]) => [
      item,
      isSameName(columnOf(item), name) ? columnOf(item) : name,
    ]),
  );

function tableOf(box: EntityBox, group: AttrGroup): ParsedTable {
  const names = columnsOf(group.items);
  const namesOf = (items: AttrItem[]) => items.flatMap((item) => names.get(item) ?? []);
  return {
    ...tableNameIn(box),
    columns: [...names].map(([item, name]) => readColumn(item, name)),
    pkColumns: namesOf(group.items.filter((item) => item.isIdentifier)),
    uniqueKeys: uniqueKeysOf(group).map((key) => ({ name: '', columns: namesOf(key) })),
    comment: box.data.entityName,
  };
}

/** The tables that a model has already, as a script would give them. */
export function tablesIn(model: TablesOf): KnownTable[] {
  const boxes = tableEntities(model);
  const tableNames = new Map(boxes.map((box) => [box.id, tableNameIn(box).name]));
  const lines = groupBy(model.edges, ({ target }) => target);
  return boxes.map((box) => {
    const items = attributesOf(model, box.id).map((item) =>
      isLeftByChoice(item, model.exclusiveGroups) ? { ...item, isNotNull: false } : item,
    );
    const names = [...columnsOf(items)];
    const references = (lines.get(box.id) ?? []).map((line) => ({
      // Keys that exclusive lines share make no foreign key.
      columns: sharesItsKeys(line, items, model.exclusiveGroups)
        ? []
        : names.flatMap(([item, name]) => (toEdgeIdList(item.edgeId).includes(line.id) ? name : [])),
      refTable: tableNames.get(line.source) ?? '',
    }));
    return {
      ...tableOf(box, { ...findAttrGroup(model.attrs, box.id), entityId: box.id, items }),
      references,
    };
  });
}

/** The tables that a model has already, with their entities and attributes, which may get keys. */
const readTables = (model: TablesOf): BuiltTable[] =>
  tableEntities(model).map((box) => {
    const items = attributesOf(model, box.id).map((item) => ({ ...item }));
    const names = [...nameColumns(items)];
    const identifiers = names.filter(([item]) => item.isIdentifier);
    const itemOf: BuiltTable['itemOf'] = new Map();
    for (const [item, column] of identifiers) itemOf.set(column, item);
    // Of several attributes with one name the identifier bears the keys, or else the first.
    const given = identifiers.map(([item]) => [item, toSqlName(columnOf(item))] as const);
    for (const [item, column] of [...given, ...names]) if (!itemOf.has(column)) itemOf.set(column, item);
    return { table: tableOf(box, { entityId: box.id, items }), box, items, itemOf };
  });

const textsOf = (name: string, comment: string, mapping: CommentMapping) => ({
  text: (mapping !== 'description' && inOneLine(comment)) || name,
  description: mapping === 'logicalName' ? '' : comment,
});

function buildItem(
  column: ParsedColumn,
  mapping: CommentMapping,
  distinct: ReturnType<typeof textCounter>,
): AttrItem {
  const { text, description } = textsOf(column.name, column.comment, mapping);
  return {
    id: randomId(10),
    // Lines find their keys by these names.
    text: distinct(text),
    description,
    physicalName: column.name,
    symbol: column.isPK ? '#' : column.isNotNull ? '*' : 'o',
    isIdentifier: column.isPK,
    isNotNull: column.isNotNull,
    isFK: false,
    dataType: column.dataType,
    ...readSize(column.dataLength),
    defaultValue: column.defaultValue,
    edgeId: [],
  };
}

function buildTable(table: ParsedTable, mapping: CommentMapping): BuiltTable {
  const id = `randomnode_${randomId(10)}`;
  const { text, description } = textsOf(table.name, table.comment, mapping);
  const items: AttrItem[] = [];
  const itemOf: BuiltTable['itemOf'] = new Map();
  const distinct = textCounter();
  for (const column of table.columns) {
    const item = buildItem(column, mapping, distinct);
    items.push(item);
    const name = toSqlName(column.name);
    if (!itemOf.has(name)) itemOf.set(name, item);
  }
  const box: EntityBox = {
    id,
    type: 'entityNode',
    position: { x: 0, y: 0 },
    data: {
      entityId: id,
      entityName: text,
      entityDescription: description,
      physicalName: table.name,
      schemaName: table.schema,
    },
  };
  return { table, box, items, itemOf };
}

/** Marks each text that came before with "_dup" and a number of its own. */
function textCounter(): (text: string) => string {
  const numbers = new Map<string, number>();
  return (text) => {
    let number = numbers.get(text) ?? 0;
    let distinct = text;
    while (numbers.has(distinct)) distinct = `${text}_dup${++number}`;
    numbers.set(text, number);
    if (distinct !== text) numbers.set(distinct, 0);
    return distinct;
  };
}

/** Gives a table of the model the columns of a new foreign key that it lacks: a line without keys is none. */
function bringKeys(
  child: BuiltTable,
  parent: BuiltTable,
  { columns, refColumns }: ParsedForeignKey,
  { newer, added }: Record<'newer' | 'added', ParsedColumn[]>,
  mapping: CommentMapping,
): void {
  const distinct = textCounter();
  for (const { text } of child.items) distinct(text);
  for (const [index, name] of columns.entries()) {
    const identifier = findItem(parent, refColumns[index] ?? parent.table.pkColumns[index] ?? '');
    if (findItem(child, name) || !identifier?.isIdentifier) continue;
    const isMeant = (each: ParsedColumn) => isSameName(each.name, name);
    const addition = added.find(isMeant);
    // Without a name of its own the identifier is called as its column, such as "id".
    const parentName = identifier.text === identifier.physicalName ? '' : identifier.text;
    const column = newer.find(isMeant) ?? {
      ...readColumn(identifier, name),
      isNotNull: false,
      defaultValue: '',
      ...addition,
      comment: addition?.comment || parentName,
    };
    const item = buildItem({ ...column, isPK: false }, mapping, distinct);
    child.items.push(item);
    child.itemOf.set(toSqlName(name), item);
  }
}

/**
 * Lines from a table to itself can't run straight through the box. Each leads around another corner, away from the
 * middle of the sides, where other lines end.
 */
const AROUND_CORNERS = [
  ['source_right3', 'target_top7'],
  ['source_left7', 'target_bottom3'],
  ['source_bottom7', 'target_right7'],
  ['source_top3', 'target_left3'],
];

/** The line of a foreign key. Columns that refer to an identifier of the parent become its keys. */
function connect(
  parent: BuiltTable,
  child: BuiltTable,
  { columns, refColumns }: ParsedForeignKey,
): DiagramEdge {
  const { pkColumns } = child.table;
  const isIdenRel = isIdentifyingKey(columns, pkColumns);
  const parentColumns = refColumns.length > 0 ? refColumns : parent.table.pkColumns;
  const pairs = columns.flatMap((column, index) => {
    const key = findItem(child, column);
    const identifier = findItem(parent, parentColumns[index] ?? '');
    return key && identifier?.isIdentifier ? [{ key, identifier }] : [];
  });
  const isNullable = !isIdenRel && columns.some((column) => !findItem(child, column)?.isNotNull);
  const ownKeys = child.items.filter((item) => item.fkRefEntityId === child.box.id);
  const [sourceHandle, targetHandle] =
    parent === child
      ? AROUND_CORNERS[ownKeys.length % AROUND_CORNERS.length]
      : ['source_right5', 'target_left5'];
  const line = createNewEdge(
    { source: parent.box.id, target: child.box.id, sourceHandle, targetHandle },
    isIdenRel,
    {
      relType: 'one-to-many',
      label: '',
      nullCheck: isNullable,
      nameMaps: pairs.map(({ key, identifier }) => ({ [identifier.text]: key.text })),
    },
  );
  for (const { key } of pairs) {
    key.edgeId = [...toEdgeIdList(key.edgeId), line.id];
    key.isWithEdge = true;
    key.isFK = true;
    key.fkRefEntityId = parent.box.id;
  }
  return followKeys(line, child.items);
}

const findItem = ({ itemOf }: BuiltTable, name: string): AttrItem | undefined => itemOf.get(toSqlName(name));

/** Whether all columns of a foreign key belong to the primary key: then the child depends on the parent. */
export const isIdentifyingKey = (columns: string[], pkColumns: string[]): boolean =>
  columns.length > 0 && columns.every((column) => pkColumns.some((key) => isSameName(key, column)));
