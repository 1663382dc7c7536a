import { logWarn } from '@/core/support/logging';
import { isRecord } from '@/core/support/nested';
import { type AttrItem, marksOf } from '@/model/records/attributes';
import { repeatClip } from '@/model/records/copyNodes';
import type { DiagramEdge } from '@/model/records/edges';
import { groupBy } from '@/model/records/groupBy';
import { attributesOf } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { readModel } from '@/model/records/readModel';
import { carriesLine } from '@/model/relationships/carriedKeys';
import { type LeftOutRows, textIn } from './leftOutRows';
import { MODEL_COLUMN, type SheetRow } from './sheets';
import type { ModelRows } from './splitByModel';
import { isYes } from './ticks';

/**
 * A model from its backup. Its boxes and lines get ids of their own: the same file may be opened twice. `columns` are
 * those that its boxes have.
 */
export function readStandardModel(
  { modelName, overview, boxes, attributes, lines }: ModelRows,
  columns: ReadonlySet<string>,
  leftOut: LeftOutRows,
): ModelRecord | undefined {
  const entityIds = new Set(boxes.map((row) => textIn(row, 'entityId')).filter(Boolean));
  const belongs =
    (sheet: string, ...idColumns: string[]) =>
    (row: SheetRow) => {
      const lost = idColumns.map((column) => textIn(row, column)).find((id) => !entityIds.has(id));
      if (lost !== undefined) leftOut.add(sheet, '테이블', lost, row);
      return lost === undefined;
    };
  const groups = groupBy(attributes.filter(belongs('Attrs', 'entityId')), (row) => textIn(row, 'entityId'));
  const { attrGroups, exclusiveGroups, subtypeGroups, modelConfig } = parseFields(overview.dataJson);
  const groupFields = new Map(
    (Array.isArray(attrGroups) ? attrGroups : []).map((group: SheetRow) => [group?.entityId, group]),
  );
  const model = readModel({
    modelName,
    modelDescription: textIn(overview, 'modelDescription'),
    projectNm: textIn(overview, 'projectNm'),
    nodes: boxes.map((row) => nodeOf(typed(row), columns)),
    attrs: Array.from(groups, ([entityId, rows]) => ({
      ...groupFields.get(entityId),
      entityId,
      items: rows.map((row) => itemOf(typed(row))),
    })),
    edges: lines.filter(belongs('Edges', 'source', 'target')).map((row) => lineOf(typed(row))),
    exclusiveGroups,
    subtypeGroups,
    modelConfig,
  });
  if (!model) return undefined;
  const edges = model.edges.map((line) => followNames(line, model));
  return { ...model, ...repeatClip({ ...model, edges }, { x: 0, y: 0 }) };
}

/** `line` with the names that its keys and their identifiers bear now: they may have been changed in "Attrs" alone. */
function followNames(line: DiagramEdge, model: ModelRecord): DiagramEdge {
  const { nameMaps = [] } = line.data ?? {};
  const pairs = nameMaps.flatMap((map) => Object.entries(map));
  const identifiers = attributesOf(model, line.source).filter((item) => item.isIdentifier);
  const keys = attributesOf(model, line.target).filter((item) => carriesLine(item, line.id));
  const parentNames = findRenamed(
    pairs.map(([name]) => name),
    identifiers,
  );
  const childNames = findRenamed(
    pairs.map(([, name]) => name),
    keys,
  );
  if (parentNames.size + childNames.size === 0) return line;
  const renamed = pairs.map(([name, key]) => ({
    [parentNames.get(name) ?? name]: childNames.get(key) ?? key,
  }));
  return { ...line, data: { ...line.data, nameMaps: renamed } };
}

/** The new names of those in `known` that are gone; none when more or fewer are new. */
function findRenamed(known: string[], items: AttrItem[]): Map<string, string> {
  const names = items.map(({ text }) => text);
  const gone = known.filter((name) => !names.includes(name));
  const added = names.filter((name) => !known.includes(name));
  return new Map(gone.length === added.length ? gone.map((name, i) => [name, added[i]]) : []);
}

const FLAGS =
  'isIdentifier isNotNull isWithEdge isFK nullable isIdenRel isConfirmed nullCheck selected'.split(' ');
const NUMBERS = 'x y width height zIndex measuredWidth measuredHeight'.split(' ');

/** Cells that were typed or pasted hold numbers and flags as texts, and "FALSE" would be a yes. */
function typed(row: SheetRow): SheetRow {
  const cells = { ...row };
  for (const column of FLAGS) if (column in row) cells[column] = isYes(row, column);
  for (const column of NUMBERS) if (column in row) cells[column] = Number(row[column]);
  return cells;
}

function parseJson(text: unknown): unknown {
  if (typeof text !== 'string' || !text) return undefined;
  try {
    return JSON.parse(text);
  } catch (error) {
    logWarn('JSON 파싱 실패:', error);
    return undefined;
  }
}

/** The record in a cell; an empty one when there is none. */
function parseFields(text: unknown): SheetRow {
  const value = parseJson(text);
  return isRecord(value) ? value : {};
}

function nodeOf(row: SheetRow, columns: ReadonlySet<string>): SheetRow {
  const {
    [MODEL_COLUMN]: _model,
    type = 'entityNode',
    entityId,
    entityName,
    entityDescription = '',
    physicalName = '',
    x = 0,
    y = 0,
    measuredWidth,
    measuredHeight,
    dataJson,
    styleJson: _style,
    ...fields
  } = row;
  const data = parseFields(dataJson);
  const box = {
    ...fields,
    type,
    position: { x, y },
    ...(!!(measuredWidth || measuredHeight) && {
      measured: { width: measuredWidth || 180, height: measuredHeight || 200 },
    }),
  };
  if (type !== 'entityNode') return { ...box, data };
  // People change what they can read, so these cells go before the same fields in "dataJson".
  const shown = Object.entries({ entityDescription, physicalName }).filter(([column]) => columns.has(column));
  const name = entityName ?? data.entityName ?? '무제';
  // Attributes and lines name an entity by this column.
  return { ...box, id: entityId, data: { ...data, ...Object.fromEntries(shown), entityName: name } };
}

/** An attribute; what is no text, number or flag stands as JSON in a column of its own: "styleJson". */
function itemOf(row: SheetRow): SheetRow {
  const item: SheetRow = {};
  for (const [column, value] of Object.entries(row)) {
    if (column === MODEL_COLUMN || column === 'entityId') continue;
    const nested = column.endsWith('Json') ? parseJson(value) : undefined;
    if (nested === undefined) item[column] = value;
    else item[column.slice(0, -'Json'.length)] = nested;
  }
  const { symbol, isIdentifier, isNotNull } = row;
  // The symbol says the same again, and people change or fill in only one of them.
  if (isIdentifier === undefined && symbol) return item;
  return { ...item, ...marksOf(isIdentifier ? '#' : isNotNull ? '*' : 'o', item) };
}

function lineOf(row: SheetRow): SheetRow {
  const {
    [MODEL_COLUMN]: _model,
    relType,
    isIdenRel = relType === undefined ? undefined : relType === 'IR',
    isConfirmed = true,
    markerStart,
    markerEnd,
    label,
    nullCheck,
    styleJson,
    dataJson,
    ...fields
  } = row;
  const { sourceHandle, targetHandle } = fields;
  const marks = { isIdenRel, isConfirmed, markerStart, markerEnd, label, nullCheck };
  const given = Object.entries({ ...marks, sourceHandle, targetHandle }).filter(
    ([, value]) => value !== undefined,
  );
  return {
    ...fields,
    ...(styleJson !== undefined && { style: parseFields(styleJson) }),
    data: { ...Object.fromEntries(given), ...parseFields(dataJson) },
  };
}
