import type { AttrItem } from '@/model/records/attributes';
import { groupBy } from '@/model/records/groupBy';
import { attributesOf, findNode, getIncomingEdges, namedAttributesOf } from '@/model/records/lookups';
import { isSameName, textOf, toSqlName } from '@/model/records/names';
import { type EntityBox, isEntity, NEW_ENTITY_NAME } from '@/model/records/nodes';
import { findKey, isCarried } from '@/model/relationships/carriedKeys';
import { isBareName } from '@/model/relationships/oneColumn';
import { tablesIn } from './buildModelFromDDL';
import {
  logicalNameOf,
  type Picture,
  physicalNameOf,
  picturesIn,
  type TablesOf,
  tableNameIn,
} from './planTables';
import { canBeSame, isNameOf, type KnownTable, tableIdOf } from './records';

/** Models whose scripts run one after the other. */
interface Project {
  models: TablesOf[];
  makers: Picture[];
}

const tableOf = (node: EntityBox): string => tableIdOf(tableNameIn(node));

/**
 * The models of a project as if each had the physical names that others have for the same tables and columns. Whichever
 * comes first, they make the same tables. Only what the user has made of a table in the one `onShow` counts more.
 */
export function shareNames(models: TablesOf[], onShow = models[0]): Project {
  if (models.length < 2) return { models, makers: models.flatMap(picturesIn) };
  const shared = shareColumnNames(shareTableNames(models));
  const given = new Set(models.flatMap(({ nodes }) => nodes));
  const firsts = shared.flatMap((model) =>
    [...groupBy(picturesIn(model), ({ node }) => tableOf(node)).values()].map(([first]) => first),
  );
  const shown = shared[models.indexOf(onShow)];
  const ranked = firsts.map((picture): Ranked => {
    const items = namedAttributesOf(picture.model, picture.node.id);
    const size = items.length + items.filter(({ dataType }) => dataType?.trim()).length;
    return { picture, isOnShow: picture.model === shown, hasOwnName: given.has(picture.node), size, items };
  });
  // Who has named a table knows its columns best, and then who shows most of it.
  ranked.sort(
    (a, b) =>
      Number(b.hasOwnName) - Number(a.hasOwnName) ||
      b.size - a.size ||
      Number(b.isOnShow) - Number(a.isOnShow) ||
      withoutIds(a.items).localeCompare(withoutIds(b.items)) ||
      a.picture.node.id.localeCompare(b.picture.node.id),
  );
  const firstOf = new Map(ranked.toReversed().map((each) => [tableOf(each.picture.node), each]));
  const boxes = new Set(shown?.nodes.map(({ id }) => id));
  // Another part of the project may have begun as a copy, too: what only that has was added there, not taken out here.
  const isFormerState = ({ nodes }: TablesOf) =>
    nodes.filter(({ id }) => boxes.has(id)).length * 2 > Math.max(nodes.length, boxes.size);
  const formerStates = new Set(shared.filter(isFormerState));
  const edited = ranked.filter((each) => {
    const first = firstOf.get(tableOf(each.picture.node));
    return each.isOnShow && first && formerStates.has(first.picture.model) && isLaterState(each, first);
  });
  return { models: shared, makers: [...edited, ...ranked].map(({ picture }) => picture) };
}

interface Ranked {
  picture: Picture;
  isOnShow: boolean;
  hasOwnName: boolean;
  size: number;
  items: AttrItem[];
}

const withoutIds = (items: AttrItem[]): string =>
  JSON.stringify(items, (field, value) => (field === 'id' || field === 'edgeId' ? undefined : value));

/**
 * Whether `own`, which is on show, is what the user has made of `other`, such as yesterday's file beside it: what he has
 * taken out since is meant to be gone. A sketch of the table, or a part of it, is none.
 */
function isLaterState(own: Ranked, other: Ranked): boolean {
  if (own.picture.node.id !== other.picture.node.id || own.hasOwnName !== other.hasOwnName) return false;
  const tellsAll = (field: 'physicalName' | 'dataType') =>
    own.items.every((item) => item[field]?.trim()) || !other.items.some((item) => item[field]?.trim());
  const ids = new Set(own.items.map(({ id }) => id));
  const shown = other.items.filter(({ id }) => ids.has(id));
  return tellsAll('physicalName') && tellsAll('dataType') && shown.length * 2 > other.items.length;
}

/**
 * The tables that `model` has, with what other models of its project call those tables and columns that it doesn't name:
 * the project's scripts have these names.
 */
export function tablesInProject(model: TablesOf, others: TablesOf[]): KnownTable[] {
  const named = tablesIn(shareNames([model, ...others]).models[0]);
  const commentOf = (own: { name: string; comment: string }, { name }: { name: string }) =>
    isSameName(own.name, name) ? own.comment : name;
  return tablesIn(model).map((table, i) => ({
    ...table,
    comment: commentOf(table, named[i]),
    columns: table.columns.map((column, j) => ({
      ...column,
      comment: commentOf(column, named[i].columns[j]),
    })),
  }));
}

/** Where the models disagree about a table, each goes by its own name. */
function shareTableNames(models: TablesOf[]): TablesOf[] {
  const named = models.flatMap((model) =>
    model.nodes.filter(isEntity).flatMap((node) => (physicalNameOf(node) ? { node, model } : [])),
  );
  const byName = groupBy(named, ({ node }) => toSqlName(logicalNameOf(node)));
  return models.map((model) => {
    const nameEntity = (node: EntityBox): EntityBox => {
      const name = logicalNameOf(node);
      if (physicalNameOf(node) || !name || name === NEW_ENTITY_NAME) return node;
      const { schema } = tableNameIn(node);
      const namesakes = (byName.get(toSqlName(name)) ?? []).filter((each) =>
        canBeSame(tableNameIn(each.node), { ...tableNameIn(each.node), schema }),
      );
      const other = namesakes.find((each) => each.model !== model);
      if (!other) return node;
      const { name: physicalName, schema: schemaName } = tableNameIn(other.node);
      const isOne = namesakes.every((each) => isNameOf(tableNameIn(each.node), tableNameIn(other.node)));
      return isOne ? { ...node, data: { ...node.data, physicalName, schemaName } } : node;
    };
    return { ...model, nodes: model.nodes.map((node) => (isEntity(node) ? nameEntity(node) : node)) };
  });
}

const columnOf = (item: AttrItem): string => toSqlName(textOf(item.physicalName));

/** The attributes that the entities of one table show, by what they call the column and by their logical names. */
interface Known {
  byColumn: Map<string, AttrItem[]>;
  byText: Map<string, AttrItem[]>;
}

function shareColumnNames(models: TablesOf[]): TablesOf[] {
  const pictures = groupBy(models.flatMap(picturesIn), ({ node }) => tableOf(node));
  const known = new Map<string, Known>();
  for (const [table, shown] of pictures) {
    const items = shown.flatMap(({ node, model }) => namedAttributesOf(model, node.id));
    known.set(table, {
      byColumn: groupBy(items.filter(columnOf), columnOf),
      byText: groupBy(items, ({ text }) => toSqlName(text)),
    });
  }
  return models.map((model) => {
    const named = new Map<string, AttrItem[]>();
    const nameItems = (id: string): AttrItem[] => {
      const items = attributesOf(model, id);
      const node = findNode(model.nodes, id);
      const columns = node && isEntity(node) && known.get(tableOf(node));
      if (named.has(id) || !columns || items.every(columnOf)) return named.get(id) ?? items;
      // In a ring, keys find their identifiers as these are.
      named.set(id, items);
      const identifierOf = new Map<AttrItem, AttrItem>();
      for (const line of getIncomingEdges(model.edges, id)) {
        for (const identifier of nameItems(line.source).filter((item) => item.isIdentifier)) {
          const key = findKey(line, items, identifier);
          if (key) identifierOf.set(key, identifier);
        }
      }
      const next = nameColumnsBy(columns, items, identifierOf);
      named.set(id, next);
      return next;
    };
    return { ...model, attrs: model.attrs.map((group) => ({ ...group, items: nameItems(group.entityId) })) };
  });
}

/**
 * Gives `items` the names that their columns have elsewhere. `identifierOf` has what keys are made of, with the names
 * that these have got.
 */
function nameColumnsBy(
  { byColumn, byText }: Known,
  items: AttrItem[],
  identifierOf: Map<AttrItem, AttrItem>,
): AttrItem[] {
  const taken = new Set(items.map(columnOf));
  const isOwnKey = (column: string) =>
    byColumn.get(column)?.every((item) => item.isIdentifier && !isCarried(item)) ?? true;
  const byIdentifier = (item: AttrItem) => {
    const identifier = identifierOf.get(item);
    const column = identifier ? columnOf(identifier) : '';
    return taken.has(column) || isOwnKey(column) ? '' : column;
  };
  const byLogicalName = (item: AttrItem) => {
    const columns = new Set(byText.get(toSqlName(item.text))?.map(columnOf).filter(Boolean));
    const [column] = columns;
    const isForeign = isCarried(item) && !item.isIdentifier;
    return columns.size === 1 && !(isForeign && isOwnKey(column)) ? column : '';
  };
  // Other columns may be called 코드, too. Who renames a key tells by its logical name which one it is.
  const byKeptName = (item: AttrItem) =>
    identifierOf.get(item)?.text === item.text ? byIdentifier(item) : '';
  // A renamed key is not just any CD: the table may have one of its own, or one that leads elsewhere.
  const byTellingName = (item: AttrItem) => (isBareName(byIdentifier(item)) ? '' : byIdentifier(item));
  const open = items.filter((item) => item.text.trim() && !columnOf(item));
  const names = new Map<AttrItem, string>();
  for (const findName of [byKeptName, byLogicalName, byTellingName]) {
    for (const item of open) {
      const name = names.has(item) ? '' : findName(item);
      if (!name) continue;
      names.set(item, name);
      taken.add(name);
    }
  }
  return items.map((item) => (names.has(item) ? { ...item, physicalName: names.get(item) } : item));
}
