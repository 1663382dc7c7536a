import { readSize, typeText } from '@/model/attributes/typeText';
import { arrangeTables } from '@/model/layout/arrangeTables';
import { type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import { buildEdgeLabels, createNewEdge, type DiagramEdge, followKeys } from '@/model/records/edges';
import { groupBy } from '@/model/records/groupBy';
import { randomId } from '@/model/records/ids';
import type { ModelRecord } from '@/model/records/model';
import { isLogicalOnlyName, withoutNumber } from '@/model/records/names';
import type { EntityBox } from '@/model/records/nodes';
import { readModel } from '@/model/records/readModel';
import { adjustEdgeHandles } from '@/model/relationships/assignEdgeHandles';
import { findNamedAfter } from '@/model/relationships/namedAfter';
import { haveTellingName } from '@/model/relationships/oneColumn';
import { splitType } from '@/model/sql/dataTypes';
import { findByIds, idsIn, signIn, signOf } from './columnIds';
import { type LeftOutRows, textIn } from './leftOutRows';
import { type SheetRow, UNCONFIRMED } from './sheets';
import type { ModelRows } from './splitByModel';
import { isYes } from './ticks';

interface Table {
  id: string;
  /** The id it had in the model that the file was made from. */
  formerId: string;
  name: string;
  physicalName: string;
  description: string;
  /** The list of tables counts no columns for it. */
  isListedEmpty: boolean;
  items: AttrItem[];
  /** The columns of other tables that refer to it. */
  keys: Set<AttrItem>;
  /** Its own columns that lines are labelled with. */
  labelled: Set<AttrItem>;
  /** Its columns by the ids in the sheet, as far as these can be trusted. */
  byId: ReadonlyMap<string, AttrItem>;
}

/** An identifier of the parent with the column that refers to it. */
type KeyPair = [identifier: AttrItem, key: AttrItem];

interface Line {
  row: SheetRow;
  parent: Table;
  child: Table;
  /** All its keys, where the ids in the sheet tell them. */
  known: KeyPair[];
  /** Nothing where it belongs to a line from another parent. */
  label?: string;
  /** The columns that it is named after, also those that somebody has renamed. */
  labelled: AttrItem[];
  /** The columns that are called as the parent's identifiers, or after the parent. */
  own: AttrItem[];
  /** Where the row was copied from a line of another parent: `own`, of which some may be in the child's key. */
  meant?: AttrItem[];
}

const [LEFT, TOP, STEP] = [100, 100, 300];
/** With more tables than a screen shows side by side, those further right would go unseen in a single row. */
const MOST_IN_ROW = 6;

/** A model from its table definition, which people also fill in by hand. Where the tables stood it doesn't tell. */
export function readTableDefinition(
  { modelName, overview, boxes, attributes, lines }: ModelRows,
  leftOut: LeftOutRows,
): ModelRecord | undefined {
  const tables = boxes.filter(isTable).map(tableOf);
  const find = finderOf(tables);
  /** The tables that a row means by the two names that it gives; none leaves the row out. */
  const findFor = (row: SheetRow, sheet: string, end = '') => {
    const names = [textIn(row, `${end}테이블 물리명`), textIn(row, `${end}테이블 논리명`)] as const;
    const found = find(...names);
    if (found.length === 0) leftOut.add(sheet, '테이블', names[1] || names[0], row);
    return found;
  };
  const ids = new Map<AttrItem, string>();
  const orders = new Map<AttrItem | undefined, number>();
  const orderOf = (item?: AttrItem) => orders.get(item) ?? 0;
  const scattered = new Set<Table>();
  let above: Table | undefined;
  for (const row of attributes) {
    const namesakes = findFor(row, '컬럼 목록');
    // Columns that are counted from 1 again belong to the next table of the same names.
    const isFirst = textIn(row, '컬럼 순서') === '1';
    const table = isFirst
      ? (namesakes.find(({ items }) => items.length === 0) ?? namesakes.at(-1))
      : (namesakes.findLast(({ items }) => items.length > 0) ?? namesakes[0]);
    if (!table) continue;
    if (table.items.length > 0 && table !== above) scattered.add(table);
    above = table;
    const item = itemOf(row);
    ids.set(item, idsIn(row));
    // A row that somebody added without a number belongs behind the one above it.
    orders.set(item, Number(textIn(row, '컬럼 순서')) || orderOf(table.items.at(-1)));
    table.items.push(item);
  }
  // Whoever sorts the sheet by names or types means no other order of the columns.
  for (const { items } of scattered) items.sort((a, b) => orderOf(a) - orderOf(b));
  for (const table of tables) table.byId = findByIds(table.items, (item) => ids.get(item) ?? '');
  const nodes = tables.map(
    ({ id, name, physicalName, description }, i): EntityBox => ({
      id,
      type: 'entityNode',
      position: { x: LEFT + STEP * i, y: TOP },
      data: {
        entityId: id,
        entityName: name,
        physicalName,
        entityDescription: description,
        // A table drawn in the physical view bears its own name twice: brackets are part of it.
        logicalOnly: name !== physicalName && isLogicalOnlyName(name),
      },
    }),
  );
  const signs = new Set(lines.flatMap(signsOfKeys));
  const found = lines.flatMap((row) => {
    const parents = findFor(row, '관계 목록', '부모 ');
    const children = findFor(row, '관계 목록', '자식 ');
    // Where the names don't tell tables apart, the id of the line still knows its ends.
    const line = textIn(row, '관계 ID');
    const parent = parents.find(({ formerId }) => line.includes(`-${formerId}source_`)) ?? parents[0];
    const child = children.find(({ formerId }) => line.includes(`-${formerId}target_`)) ?? children[0];
    if (!parent || !child) return [];
    const label = labelIn(row, child);
    const named = findLabelled(child.items, label);
    const known = findKnown(row, named, parent, child, signs);
    const labelled = known.length > 0 ? known.map(([, key]) => key) : named;
    return [{ row, parent, child, known, label, labelled, own: findOwn(parent, child, nodes) }];
  });
  const namesakes = groupBy(found, ({ label }) => label);
  for (const line of found.filter((one) => hasCopiedLabel(one, namesakes.get(one.label) ?? [], found)))
    Object.assign(line, { label: undefined, labelled: [], meant: isOnly(line, found) ? line.own : [] });
  // What one line is labelled with is no key of another line from the same parent.
  for (const { parent, child, labelled } of found) {
    for (const item of labelled) {
      // Only one of the columns that somebody has called alike.
      if (child.items.find(({ text }) => text === item.text) !== item) continue;
      parent.keys.add(item);
      child.labelled.add(item);
    }
  }
  const edges = found.map((line) => connect(line, nodes));
  const isLong = tables.length > MOST_IN_ROW;
  if (isLong) {
    const places = arrangeTables(
      nodes.map((box, i) => ({ box, items: tables[i].items })),
      edges,
      TOP,
    );
    for (const [i, box] of nodes.entries()) box.position = places[i];
  }
  return readModel({
    modelName,
    modelDescription: textIn(overview, '모델 설명'),
    projectNm: textIn(overview, '프로젝트명'),
    nodes,
    attrs: tables.map(({ id, items }) => ({ entityId: id, items })),
    edges: isLong ? adjustEdgeHandles({ nodes, edges }, new Set(nodes.map((node) => node.id))) : edges,
  });
}

/** Whether a row is a table: people write sums and notes below them. */
const isTable = (row: SheetRow): boolean =>
  ['논리명', '물리명', '테이블 ID'].some((column) => textIn(row, column));

const tableOf = (row: SheetRow): Table => ({
  id: `randomnode_${randomId(10)}`,
  formerId: textIn(row, '테이블 ID'),
  // Databases know no logical names; what nobody has named otherwise is called as there.
  name: textIn(row, '논리명') || textIn(row, '물리명') || '무제',
  physicalName: textIn(row, '물리명'),
  description: textIn(row, '설명'),
  isListedEmpty: textIn(row, '컬럼 수') === '0',
  items: [],
  keys: new Set(),
  labelled: new Set(),
  byId: new Map(),
});

/** Finds the tables of both names, or else the first that bears one of them. */
function finderOf(tables: Table[]): (physicalName: string, name: string) => Table[] {
  const pathOf = (physicalName: string, name: string) => JSON.stringify([physicalName, name]);
  // Among tables of the same names, those that wait for columns get theirs first.
  const inTurn = tables.toSorted((a, b) => Number(a.isListedEmpty) - Number(b.isListedEmpty));
  const byBoth = groupBy(inTurn, (table) => pathOf(table.physicalName, table.name));
  const byPhysicalName = groupBy(tables, (table) => table.physicalName);
  const byName = groupBy(tables, (table) => table.name);
  return (physicalName, name) => {
    const both = byBoth.get(pathOf(physicalName, name || physicalName));
    if (both) return both;
    const one =
      (physicalName && (byPhysicalName.get(physicalName) ?? byName.get(physicalName))) ||
      (name && byName.get(name));
    return one ? one.slice(0, 1) : [];
  };
}

function itemOf(row: SheetRow): AttrItem {
  const isIdentifier = isYes(row, 'PK');
  const isNotNull = isIdentifier || isYes(row, 'Not Null');
  const dataType = textIn(row, '데이터 타입');
  const { name, length } = splitType(dataType);
  return {
    id: randomId(10),
    text: textIn(row, '컬럼 논리명') || textIn(row, '컬럼 물리명'),
    physicalName: textIn(row, '컬럼 물리명'),
    symbol: isIdentifier ? '#' : isNotNull ? '*' : 'o',
    dataType: name || dataType,
    ...readSize(length ?? textIn(row, '길이')),
    isIdentifier,
    isNotNull,
    defaultValue: textIn(row, '기본값'),
    description: descriptionIn(row),
    edgeId: [],
  };
}

/** What a row says of its column, each text once. People fill cells that say nothing with "-". */
function descriptionIn(row: SheetRow): string {
  const texts = ['설명', 'Description', '비고'].map((column) => textIn(row, column));
  const told = texts.filter((text) => text && text !== '-');
  const isNew = (text: string, i: number) =>
    !told.slice(0, i).some((earlier) => `\n${earlier}\n`.includes(`\n${text}\n`));
  return told.filter(isNew).join('\n') || texts[0];
}

/** The handles in the id of a line that this program wrote. */
const HANDLES = /diagram__edge-.+?(source_\w*\d)-.+?(target_\w*\d)/;

const FREE_HANDLES = [
  ['source_top5', 'target_bottom5'],
  ['source_bottom5', 'target_top5'],
  ['source_left5', 'target_right5'],
  ['source_right5', 'target_left5'],
];

/** The line of a row. The child's columns that hold the parent's identifiers become its keys. */
function connect(
  { row, parent, child, known, label, labelled, meant }: Line,
  nodes: EntityBox[],
): DiagramEdge {
  const stored = HANDLES.exec(textIn(row, '관계 ID'))?.slice(1);
  const [sourceHandle, targetHandle] =
    stored ?? FREE_HANDLES[Math.floor(Math.random() * FREE_HANDLES.length)];
  const type = textIn(row, '관계 유형');
  // A table may have got an identifier of its own in the sheet: then its former one is an ordinary key.
  const isInKey = ({ text }: AttrItem) => child.items.some((item) => item.isIdentifier && item.text === text);
  const isIdenRel = type.startsWith('식별') && labelled.every(isInKey);
  const isConfirmed = !type.includes(UNCONFIRMED);
  const findPairs = () =>
    known.length > 0 ? known : findKeys(parent, child, isIdenRel, label ?? '', nodes, meant);
  const pairs = isConfirmed ? findPairs() : [];
  const keys = pairs.map(([, key]) => key);
  // The sheet names all keys, the line only the first.
  const isNamedAfterKeys = label === undefined || label === keys.map(({ text }) => text).join(', ');
  const isNullable = !isIdenRel && isYes(row, 'Null 허용');
  const line = createNewEdge({ source: parent.id, target: child.id, sourceHandle, targetHandle }, isIdenRel, {
    isConfirmed,
    markerStart: isNullable ? '_ZeroOrOne' : '_OnlyOne',
    // The program's own lines end so, also where their keys may not be empty.
    markerEnd: stored || isIdenRel || isYes(row, 'Null 허용') ? '_ZeroOneOrMore' : '_OneOrMore',
    nameMaps: pairs.map(([identifier, key]) => ({ [identifier.text]: key.text })),
    ...buildEdgeLabels(child.items.filter((item) => keys.includes(item))),
    ...(!isNamedAfterKeys && { label }),
    ...(!isIdenRel && { nullCheck: isNullable }),
  });
  for (const key of keys) {
    key.edgeId = [...toEdgeIdList(key.edgeId), line.id];
    key.isWithEdge = true;
  }
  // What the columns say outweighs what the line says.
  return followKeys(line, child.items);
}

/** What the ids of the keys end with that a line is named after. A single name may have commas of its own. */
function signsOfKeys(row: SheetRow): string[] {
  const label = textIn(row, '레이블');
  return [label, ...label.split(SEPARATOR)].map(signOf);
}

/**
 * The keys of a line by the ids in the sheet, also where somebody has renamed them: all, or none. Names that are still
 * there outweigh ids, and ids that another line is named after were left behind when the rows were sorted.
 */
function findKnown(
  row: SheetRow,
  named: AttrItem[],
  parent: Table,
  child: Table,
  signs: ReadonlySet<string>,
): KeyPair[] {
  const own = signsOfKeys(row);
  const pairs = idsIn(row).split(SEPARATOR);
  const known = pairs.flatMap((pair): KeyPair[] => {
    const [identifierId, keyId = ''] = pair.split('=');
    const identifier = parent.byId.get(identifierId);
    const key = child.byId.get(keyId);
    const isOwn = own.includes(signIn(keyId)) || !signs.has(signIn(keyId));
    if (!identifier?.isIdentifier || !key || !isOwn) return [];
    // A key has the type of its identifier: with new names and another type, the row holds another column.
    const isKey = signIn(keyId) === signOf(key.text) || typeText(key) === typeText(identifier);
    return isKey ? [[identifier, key]] : [];
  });
  const keys = known.map(([, key]) => key);
  // Lines know identifiers and keys by name: each needs one of its own.
  const hasAll = (items: AttrItem[]) => new Set(items.map(({ text }) => text)).size === pairs.length;
  const isWhole =
    hasAll(keys) &&
    hasAll(known.map(([identifier]) => identifier)) &&
    named.every((item) => keys.includes(item));
  const placeOf = ([identifier]: KeyPair) => parent.items.indexOf(identifier);
  return isWhole ? known.sort((a, b) => placeOf(a) - placeOf(b)) : [];
}

/** The child's columns for all identifiers of the parent by the names of these, or by that of the parent. */
function findOwn(parent: Table, child: Table, nodes: EntityBox[]): AttrItem[] {
  const identifiers = parent.items.filter((item) => item.isIdentifier && item.text);
  const own = identifiers.flatMap(
    (identifier) => child.items.find((item) => bearsName(item, identifier)) ?? [],
  );
  const isWhole = own.length === identifiers.length;
  // Any table may have a number of its own.
  if (isWhole && own.some((item, i) => haveTellingName(item, identifiers[i]))) return own;
  const ends = { source: parent.id, target: child.id };
  const key = identifiers.length === 1 && findNamedAfter({ nodes }, ends, identifiers[0], child.items);
  return key ? [key] : [];
}

const isNamedAfterOwn = ({ labelled, own }: Line): boolean =>
  own.length > 0 && labelled.length === own.length && own.every((item) => labelled.includes(item));

/** Whether no other line has the same two ends. */
const isOnly = (line: Line, lines: Line[]): boolean =>
  line.parent !== line.child &&
  lines.every((one) => one === line || one.parent !== line.parent || one.child !== line.child);

/**
 * Whoever copies a row and types another parent leaves the label of the first one there. It counts for nothing where the
 * child has columns called after this parent. A role such as 등록자번호 may be meant: that goes only where the row has the id
 * of the copied one, and no other line uses these columns.
 */
function hasCopiedLabel(line: Line, namesakes: Line[], lines: Line[]): boolean {
  const { row, parent, known, labelled, own } = line;
  if (known.length > 0 || labelled.length === 0 || own.length === 0 || isNamedAfterOwn(line)) return false;
  const id = textIn(row, '관계 ID');
  const isCopy = !!id && !id.includes(`-${parent.formerId}source_`);
  return namesakes.some(
    (other) =>
      other.parent !== parent &&
      (isNamedAfterOwn(other) || (isCopy && textIn(other.row, '관계 ID') === id && isOnly(line, lines))),
  );
}

/**
 * For each identifier of the parent the column that refers to it: one that the line is labelled with, since lines are
 * named after their keys, or else one of the same name, or one named after the parent, such as customer_id.
 */
function findKeys(
  parent: Table,
  child: Table,
  isIdenRel: boolean,
  label: string,
  nodes: EntityBox[],
  meant: AttrItem[] = [],
): KeyPair[] {
  const named = child.items.filter((item) => item.text);
  const labelled = findLabelled(
    named.filter((item) => item.isIdentifier || !isIdenRel),
    label,
  );
  // Of many keys, older labels name only the first, and who renames a column in the sheet leaves the label as it is.
  const isWhole = labelled.length > 0 && label === labelled.map(({ text }) => text).join(SEPARATOR);
  const unlabelled = isWhole
    ? []
    : named.filter((item) => !!item.isIdentifier === isIdenRel && !parent.keys.has(item));
  const identifiers = [
    ...groupBy(
      parent.items.filter((item) => item.isIdentifier && item.text),
      (item) => item.text,
    ).values(),
  ].map(([identifier]) => identifier);
  // In a tree the number of a company may be its own key, beside one that leads to the parent.
  const hasOwnKeys = labelled.some((item) => !item.isIdentifier);
  const columns = identifiers.map((identifier) => plainName(identifier, parent));
  const told =
    parent !== child || hasOwnKeys
      ? findTold(label, labelled, columns, identifiers.map(typeText), child)
      : [];
  const open = new Set([...labelled, ...unlabelled].filter((item) => !told.includes(item)));
  // The keys of a copied dashed line may be in the child's key as well, but are not all of that.
  const findMeant = (identifier: AttrItem) =>
    meant.find((item) => !parent.keys.has(item) && haveTellingName(item, identifier));
  const areMeant =
    !isIdenRel &&
    identifiers.every(findMeant) &&
    child.items.some((item) => item.isIdentifier && !meant.includes(item));
  return identifiers.flatMap((identifier, i): KeyPair[] => {
    const isOpen = (item: AttrItem) => open.has(item) && (item !== identifier || hasOwnKeys);
    const isNamesake = (item: AttrItem) => bearsName(item, identifier);
    // Among identifiers, the one without a number is often the table's own.
    const findNamesake = (items: AttrItem[]) =>
      (!isIdenRel && items.find(isNamesake)) ||
      items.find((item) => isNamesake(item) || plainName(item, child) === columns[i]);
    const wanted = labelled.filter(isOpen);
    const rest = unlabelled.filter(isOpen);
    // Lines from two parents may share a column, but first come those that no line is known to have. One with a number
    // was made for a single line.
    const free = rest.filter((item) => !child.labelled.has(item));
    const key =
      told[i] ??
      findNamesake(wanted) ??
      findNamesake(free) ??
      rest.find(isNamesake) ??
      (identifiers.length === 1
        ? findNamedAfter(
            { nodes },
            { source: parent.id, target: child.id },
            identifier,
            [...open].filter((item) => typeText(item) === typeText(identifier)),
          )
        : undefined) ??
      (areMeant ? findMeant(identifier) : undefined);
    if (!key) return [];
    open.delete(key);
    parent.keys.add(key);
    return [[identifier, key]];
  });
}

const bearsName = (item: AttrItem, identifier: AttrItem): boolean =>
  item.text === identifier.text || (!!item.physicalName && item.physicalName === identifier.physicalName);

const NUMBER = /_(?:[2-9]|[1-9]\d+)$/;

/** What a column is called without the number that tells it from the one of that name beside it. */
function plainName({ text, physicalName }: AttrItem, { items }: Table): string {
  if (!physicalName) return withoutNumber(text);
  const plainOf = (name = '') => name.replace(NUMBER, '');
  const plain = plainOf(physicalName);
  const isNumbered = plain !== physicalName && items.some((item) => item.physicalName === plain);
  // Beside NO_2_2, NO_2 is a name of its own.
  const isOwn = isNumbered && items.some((item) => plainOf(item.physicalName) === physicalName);
  return isNumbered && !isOwn ? plain : physicalName;
}

/**
 * The keys by the program's own label, which names them in the order of the identifiers. Where somebody has moved these in
 * the sheet, a key bears the name or the type of another one.
 */
function findTold(
  label: string,
  labelled: AttrItem[],
  columns: string[],
  types: string[],
  child: Table,
): (AttrItem | undefined)[] {
  const names = label.split(SEPARATOR);
  if (names.length !== columns.length) return [];
  const keys = names.map((name) => labelled.find(({ text }) => text === name));
  const isMoved = (marks: string[], markOf: (key: AttrItem) => string) =>
    keys.some((key, i) => key && markOf(key) !== marks[i] && marks.includes(markOf(key)));
  return isMoved(columns, (key) => plainName(key, child)) || isMoved(types, typeText) ? [] : keys;
}

const MORE = ' 등';
const SEPARATOR = ', ';

/** What a line is called. Who types the names of its keys may leave out the blanks between them. */
function labelIn(row: SheetRow, { items }: Table): string {
  const label = textIn(row, '레이블');
  const spaced = label.split(/\s*,\s*/).join(SEPARATOR);
  return findLabelled(items, label).length === 0 && findLabelled(items, spaced).length > 0 ? spaced : label;
}

/** The columns that a line is named after, in the order of their names. */
function findLabelled(items: AttrItem[], label: string): AttrItem[] {
  const names = `, ${label.endsWith(MORE) ? label.slice(0, -MORE.length) : label}, `;
  const placeOf = (item: AttrItem) => names.indexOf(`, ${item.text}, `);
  return items.filter((item) => placeOf(item) >= 0).sort((a, b) => placeOf(a) - placeOf(b));
}
