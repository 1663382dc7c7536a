import { uniqueKeysOf } from '@/model/attributes/uniqueKeys';
import { type AttrItem, isNamed } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import { attributesOf, findAttrGroup, getIncomingEdges, namedAttributesOf } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { textOf, toSqlName, withoutBlanks } from '@/model/records/names';
import { type EntityBox, isEntity } from '@/model/records/nodes';
import { findKey, isCarried, isConfirmed, isIdentifying } from '@/model/relationships/carriedKeys';
import { isLeftByChoice, isOfOneChoice, sharesItsKeys } from '@/model/relationships/exclusiveKeys';
import { readType } from '@/model/sql/dataTypes';
import type { DatabaseKind } from '@/model/sql/reservedWords';
import { distinctName, quoteName } from '@/model/sql/writeSql';
import { typeFieldsOf, typeOf } from './columnTypes';
import { DATABASES } from './databases';
import { isUsualSchema, type TableName } from './records';

export type TablesOf = Pick<ModelRecord, 'nodes' | 'edges' | 'attrs'> &
  Partial<Pick<ModelRecord, 'exclusiveGroups'>>;

export interface Column {
  item: AttrItem;
  name: string;
  quoted: string;
  isKey: boolean;
  isRequired: boolean;
  /** For a column that an exclusive choice leaves empty where it is no part of the key. */
  isOfOneChoice: boolean;
  /** For a column that is part of a key: how long a text without a length may become. */
  keyLength?: number;
  /** For a text that needs a type without a limit. */
  isLong?: boolean;
  /** The identifier that it refers to. */
  refersTo?: Column;
}

export interface Table {
  data: EntityBox['data'];
  /** As the model has it. */
  givenName: string;
  /** As the database keeps it. */
  name: string;
  schema: string;
  /** As it stands in SQL, with its schema. */
  quoted: string;
  columns: Column[];
  key: Index;
  uniqueKeys: Index[];
  references: Reference[];
  /** The references of other tables to this one, also of those in later models. */
  referredBy: Reference[];
}

/** Columns that the database looks up together. */
interface Index {
  columns: Column[];
  constraint: string;
  /** The database refuses it. */
  isTooLong?: boolean;
}

/** What one model adds to a script. */
export interface TablePlan {
  tables: Table[];
  /** Tables that a model before it has made. */
  known: Table[];
  /** Tables for which the model has more than one entity. */
  doubled: Table[];
  /** What its entities show otherwise than the tables, since other entities have made them. */
  differences: string[];
  /** What its lines become, also between tables that a model before it has made. */
  references: Reference[];
  /** The lines that can be no foreign key. */
  lost: { child: Table; parent: Table; reason: string }[];
}

/** A foreign key: `columns` of the child for the `keys` of its parent, in the same order. */
export interface Reference extends Index {
  child: Table;
  parent: Table;
  keys: Column[];
}

export interface Naming {
  kind: DatabaseKind;
  /** Written before every table. Without it, tables of one name stand in the schemas of their entities. */
  schema: string;
  nameConstraint: (name: string) => string;
}

const firstNonEmpty = (...values: unknown[]): string =>
  values.map((value) => textOf(value).trim()).find(Boolean) ?? '';

/** An entity that shows a table, with its model. */
export interface Picture {
  node: EntityBox;
  model: TablesOf;
}

export const picturesIn = (model: TablesOf): Picture[] =>
  tableEntities(model).map((node) => ({ node, model }));

/**
 * The tables that the entities of some models become, with what refers to what. Models of one project show the same
 * table again and again: the first makes it, and the others refer to it. It is made as the first of the `makers` shows it.
 */
export function planTables(
  models: TablesOf[],
  naming: Naming,
  makers = models.flatMap(picturesIn),
): TablePlan[] {
  const made = new Map<string, Table>();
  const nameTable = tableNamer(models, naming);
  const makerOf = new Map(makers.toReversed().map((maker) => [idOf(nameTable(maker.node)), maker]));
  const plans = models.map((model) => {
    const plan = planModel(model, naming, nameTable, made, makerOf);
    for (const table of plan.tables) if (isWritable(table, naming.kind)) made.set(idOf(table), table);
    return plan;
  });
  const tables = plans.flatMap((plan) => plan.tables);
  if (models.length > 1) tables.forEach(settleTypes);
  for (const table of tables) {
    shareKeyLength(table, DATABASES[naming.kind].keyLength);
    findLongTexts(table, naming.kind);
  }
  return plans;
}

/** Of several identifiers, a key has the type of the first by name: the models may come in any order. */
function settleTypes({ references }: Table): void {
  for (const { columns, keys } of references.toSorted((a, b) =>
    a.parent.quoted < b.parent.quoted ? 1 : -1,
  )) {
    for (const [i, column] of columns.entries()) column.refersTo = keys[i];
  }
}

/** The entities that show a table. One without attributes is a sketch, whatever names it has. */
export const tableEntities = (model: TablesOf): EntityBox[] =>
  model.nodes.filter(isEntity).filter(({ id }) => namedAttributesOf(model, id).length > 0);

/** What tables are compared by: capitals make no difference. */
const idOf = ({ quoted }: TableNames): string => quoted.toUpperCase();

/** Most databases take no table without columns. */
export const isWritable = (table: Table, kind: DatabaseKind): boolean =>
  table.columns.length > 0 || !!DATABASES[kind].takesEmptyTables;

function planModel(
  model: TablesOf,
  naming: Naming,
  nameTable: TableNamer,
  made: ReadonlyMap<string, Table>,
  makerOf: ReadonlyMap<string, Picture>,
): TablePlan {
  const isSketch = (table: Table) => table.columns.length === 0 && makerOf.has(idOf(table));
  const tables = new Map<string, Table>();
  const byName = new Map<string, Table>();
  const doubled = new Set<Table>();
  const others: { table: Table; columns: Column[] }[] = [];
  const references: Reference[] = [];
  const lost: TablePlan['lost'] = [];
  for (const node of model.nodes.filter(isEntity)) {
    const id = idOf(nameTable(node));
    // What others show of a table is none of its sketch's.
    const isSketched = makerOf.has(id) && namedAttributesOf(model, node.id).length === 0;
    const maker = (!isSketched && makerOf.get(id)) || { node, model };
    const earlier = byName.get(id) ?? (isSketched ? undefined : made.get(id));
    const table = earlier ?? planTable(maker, nameTable(maker.node), naming);
    if (earlier && !made.has(id)) doubled.add(earlier);
    if (earlier || maker.node !== node) {
      others.push({ table, columns: readColumns(attributesOf(model, node.id), model, naming.kind) });
    }
    if (isWritable(table, naming.kind) && !isSketch(table)) byName.set(id, table);
    tables.set(node.id, table);
  }
  const isKnown = (table: Table) => made.get(idOf(table)) === table;
  for (const [id, child] of tables) {
    for (const line of getIncomingEdges(model.edges, id)) {
      const parent = tables.get(line.source);
      if (!parent) continue;
      const items = attributesOf(model, id);
      const columns = findReferring(line, attributesOf(model, line.source), items, child, parent);
      const isShared = sharesItsKeys(line, items, model.exclusiveGroups);
      if (!columns || isShared) {
        const reason = isShared ? '배타적 관계가 함께 쓰는 컬럼이라 만들 수 없는 외래 키' : '키가 없는 관계';
        lost.push({ child, parent, reason });
        continue;
      }
      // Two entities of one table show the same lines.
      const isThere = (other: Reference) =>
        other.parent === parent && other.columns.every((column, i) => column === columns[i]);
      if ((isKnown(child) || doubled.has(child)) && child.references.some(isThere)) continue;
      const constraint = naming.nameConstraint(
        `FK_${quoteName(child.name, naming.kind)}_${parent.givenName}`,
      );
      const reference: Reference = { child, parent, columns, keys: parent.key.columns, constraint };
      for (const [i, column] of columns.entries()) column.refersTo ??= reference.keys[i];
      references.push(reference);
      child.references.push(reference);
      if (parent !== child) parent.referredBy.push(reference);
    }
  }
  const planned = [...new Set(tables.values())];
  return {
    tables: planned.filter((table) => !isKnown(table) && !isSketch(table)),
    known: planned.filter(isKnown),
    doubled: [...doubled],
    differences: others.flatMap(({ table, columns }) => findDifferences(table, columns, naming.kind)),
    references,
    lost,
  };
}

/** The type of a column under one of its names: databases have two for whole numbers, and for those with decimals. */
const oneTypeOf = (column: Column, kind: DatabaseKind): string =>
  typeOf(column, kind)
    .replace(/^INTEGER/, 'INT')
    .replace(/^(DECIMAL|NUMBER)/, 'NUMERIC')
    .replace(/,0\)$/, ')');

/** What an entity with these columns shows otherwise than its table, which another one has made. */
function findDifferences(table: Table, columns: Column[], kind: DatabaseKind): string[] {
  const made = new Map(table.columns.map((column) => [column.name, column]));
  const key = columns.filter((column) => column.isKey);
  const isSameKey =
    key.length === table.key.columns.length && key.every((column) => made.get(column.name)?.isKey);
  const keyNames = key.map((column) => column.quoted).join(', ');
  return [
    ...(key.length > 0 && !isSameKey
      ? [`${table.quoted}(${keyNames}): 먼저 만든 테이블과 다른 기본 키`]
      : []),
    ...columns.flatMap((column) => {
      const place = `${table.quoted}.${column.quoted}`;
      const twin = made.get(column.name);
      if (!twin) return `${place}: 먼저 만든 테이블에 없는 컬럼`;
      const hasType = !!column.item.dataType?.trim();
      return hasType && oneTypeOf(column, kind) !== oneTypeOf(twin, kind)
        ? `${place}: 먼저 만든 테이블과 다른 타입 ${typeOf(column, kind)}`
        : [];
    }),
  ];
}

type TableNames = Pick<Table, 'givenName' | 'name' | 'schema' | 'quoted'>;

type TableNamer = (node: EntityBox) => TableNames;

export const physicalNameOf = ({ data }: EntityBox): string =>
  firstNonEmpty(data.physicalName, data.entityTblNm);
export const logicalNameOf = ({ data }: EntityBox): string => firstNonEmpty(data.entityName, data.label);

/** How the model's own script refers to the table of an entity: by the first name that somebody has given. */
export const tableNameIn = (box: EntityBox): TableName => ({
  name: physicalNameOf(box) || logicalNameOf(box) || box.id,
  schema: textOf(box.data.schemaName).trim(),
});

/** Whether a table of some schema refers to one that names none. */
function leavesSchema({ nodes, edges }: TablesOf): boolean {
  const schemas = new Map(nodes.filter(isEntity).map((node) => [node.id, tableNameIn(node).schema]));
  return edges.some(({ source, target }) => schemas.get(source) === '' && !!schemas.get(target));
}

function tableNamer(models: TablesOf[], { kind, schema: chosen }: Naming): TableNamer {
  const { usualSchema = '', namedSchema = usualSchema, keepsTableNames } = DATABASES[kind];
  const tables = models.flatMap((model) => model.nodes.filter(isEntity).map(tableNameIn));
  const isNamed = tables.some(({ schema }) => schema && isUsualSchema(schema)) || models.some(leavesSchema);
  const usual = isNamed ? namedSchema : usualSchema;
  const schemaOf = ({ schema }: TableName) => (isUsualSchema(schema) ? usual : schema);
  const schemas = new Map<string, string>();
  const hasNamesakes = tables.some((table) => {
    const name = toSqlName(table.name);
    const schema = schemaOf(table).toUpperCase();
    const other = schemas.get(name) ?? schema;
    schemas.set(name, schema);
    return other !== schema;
  });
  return (node) => {
    const table = tableNameIn(node);
    const givenName = table.name;
    const name = keepsTableNames ? withoutBlanks(givenName) : toSqlName(givenName);
    const schema = chosen || (hasNamesakes ? schemaOf(table) : '');
    const quoted = (schema && `${quoteName(schema, kind)}.`) + quoteName(name, kind);
    return { givenName, name, schema, quoted };
  };
}

function planTable({ node, model }: Picture, names: TableNames, { kind, nameConstraint }: Naming): Table {
  const { quoted } = names;
  const group = findAttrGroup(model.attrs, node.id);
  const columns = readColumns(group?.items ?? [], model, kind);
  return {
    ...names,
    data: node.data,
    columns,
    key: {
      columns: columns.filter((column) => column.isKey),
      // A sketch leaves the name to the table that it stands for.
      constraint: columns.length > 0 ? nameConstraint(`PK_${quoted}`) : '',
    },
    uniqueKeys: (group ? planUniqueKeys(uniqueKeysOf(group), columns) : []).map((key) => ({
      columns: key,
      constraint: nameConstraint(`UK_${quoted}`),
    })),
    references: [],
    referredBy: [],
  };
}

/** Databases refuse a unique key that is the table's own key, or stands there twice. */
function planUniqueKeys(keys: AttrItem[][], columns: Column[]): Column[][] {
  const planned = [columns.filter((column) => column.isKey)];
  for (const key of keys) {
    const wanted = columns.filter(({ item }) => key.includes(item));
    const isThere = planned.some(
      (other) => other.length === wanted.length && other.every((c, i) => c === wanted[i]),
    );
    if (wanted.length === key.length && !isThere) planned.push(wanted);
  }
  return planned.slice(1);
}

/**
 * The columns of `child` that hold the keys of `parent`; nothing when one of them is missing. `parentItems` and `items`
 * are the attributes of the entities at the ends of the line: others, with other logical names, may have made the tables.
 */
function findReferring(
  line: DiagramEdge,
  parentItems: AttrItem[],
  items: AttrItem[],
  child: Table,
  parent: Table,
): Column[] | undefined {
  const keys = parent.key.columns;
  const isOneKey = isConfirmed(line) && isIdentifying(line);
  const names = nameColumns(items);
  const identifiers = new Map([...nameColumns(parentItems)].map(([item, name]) => [name, item]));
  const columns = keys.flatMap((key) => {
    const carried = findKey(line, items, identifiers.get(key.name) ?? key.item);
    const name = carried ? names.get(carried) : key.name;
    const isFitting = (column: Column) =>
      column.name === name && (carried || (isOneKey && column.isKey && !isCarried(column.item)));
    return child.columns.find(isFitting) ?? [];
  });
  return keys.length > 0 && columns.length === keys.length ? columns : undefined;
}

const columnNameOf = (item: AttrItem): string =>
  toSqlName(firstNonEmpty(item.physicalName, item.text) || item.id);

/** Whether the column's name got a number: two keys from one parent often bear the same physical name. */
export const isNumbered = ({ item, name }: Column): boolean => name !== columnNameOf(item);

/** The attributes that become columns, each with a name of its own. A table's own identifier gets no number for a key. */
export function nameColumns(items: AttrItem[]): Map<AttrItem, string> {
  const named = items.filter(isNamed);
  // An ordinary column may hold the name in databases that are there: their identifiers stay as they are.
  const ordinary = new Set(named.filter((item) => !item.isIdentifier && !isCarried(item)).map(columnNameOf));
  const isFirst = (item: AttrItem) =>
    !!item.isIdentifier && !isCarried(item) && !ordinary.has(columnNameOf(item));
  const taken = new Map<string, number>();
  const names = new Map(named.map((item) => [item, '']));
  for (const item of [...named.filter(isFirst), ...named.filter((each) => !isFirst(each))])
    names.set(item, distinctName(columnNameOf(item), taken));
  return names;
}

function readColumns(items: AttrItem[], { exclusiveGroups }: TablesOf, kind: DatabaseKind): Column[] {
  return [...nameColumns(items)].map(([item, name]) => {
    const isKey = !!(item.isPrimaryKey || item.isPK || item.pk || item.isIdentifier);
    const isMandatory = !!(item.isNotNull || item.isRequired) && !isLeftByChoice(item, exclusiveGroups);
    return {
      ...{ item, name, quoted: quoteName(name, kind), isKey, isRequired: isKey || isMandatory },
      isOfOneChoice: isOfOneChoice(item, exclusiveGroups),
    };
  });
}

/** Numbers and dates take up no more of a key than so many letters do. */
const LENGTH_OF_OTHERS = 8;
const DEFAULT_LENGTH = 255;
/** The least that a text without a length needs: so long is a UUID. */
const SHORTEST_SHARE = 36;

/** The database looks up keys of a limited length: texts without one of their own share what the others leave. */
function shareKeyLength(table: Table, limit: number): void {
  for (const index of [table.key, ...table.uniqueKeys, ...table.references]) {
    const { columns } = index;
    const types = columns.map((column) => readType(typeFieldsOf(column)));
    const isText = ({ generic }: (typeof types)[number]) => /^(VARCHAR|TEXT|BLOB)$/.test(generic ?? '');
    const open = types.filter((type) => isText(type) && !type.size).length;
    const taken = types
      .filter((type) => !isText(type) || type.size)
      .reduce((sum, type) => sum + (isText(type) ? Number(type.size) : LENGTH_OF_OTHERS), 0);
    const left = limit - taken;
    index.isTooLong = left < open * SHORTEST_SHARE;
    if (index.isTooLong) continue;
    const share = Math.max(1, Math.floor(left / Math.max(1, open)));
    for (const column of columns) column.keyLength = Math.min(column.keyLength ?? DEFAULT_LENGTH, share);
  }
}

/** Marks the texts that are too long by themselves, and the longest ones of a row that holds too much. */
function findLongTexts(table: Table, kind: DatabaseKind): void {
  const { textLength, rowLength = Number.POSITIVE_INFINITY } = DATABASES[kind];
  const texts = table.columns
    .map((column) => ({ column, ...readType(typeFieldsOf(column)) }))
    .filter(({ generic }) => generic === 'VARCHAR')
    .map(({ column, size }) => ({ column, length: Number(size) || (column.keyLength ?? DEFAULT_LENGTH) }));
  let left = rowLength - LENGTH_OF_OTHERS * table.columns.length;
  // Keys must stay as they are.
  const orderOf = ({ column, length }: (typeof texts)[number]) => (column.keyLength ? 0 : length);
  for (const { column, length } of texts.sort((a, b) => orderOf(a) - orderOf(b))) {
    column.isLong = !column.keyLength && (length > textLength || length > left);
    if (!column.isLong) left -= length;
  }
}

/**
 * The tables with each child before its parents. `holders` are the references of those that come later all the same:
 * in a circle, or in another model.
 */
export function childrenFirst(tables: Table[]): { table: Table; holders: Reference[] }[] {
  const own = new Set(tables);
  const entered = new Set<Table>();
  const ordered = new Set<Table>();
  const visit = (table: Table) => {
    if (entered.has(table) || !own.has(table)) return;
    entered.add(table);
    for (const { child } of table.referredBy) visit(child);
    ordered.add(table);
  };
  tables.forEach(visit);
  const dropped = new Set<Table>();
  return [...ordered].map((table) => {
    dropped.add(table);
    return { table, holders: table.referredBy.filter(({ child }) => !dropped.has(child)) };
  });
}
