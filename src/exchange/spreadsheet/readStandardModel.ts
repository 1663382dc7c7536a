import { logWarn } from '@/core/support/logging';
import { isRecord } from '@/core/support/nested';
import { repeatClip } from '@/model/records/copyNodes';
import { groupBy } from '@/model/records/groupBy';
import type { ModelRecord } from '@/model/records/model';
import { readModel } from '@/model/records/readModel';
import { MODEL_COLUMN, type SheetRow } from './sheets';
import { type ModelRows, textIn } from './splitByModel';

/** A model from its backup. Its boxes and lines get ids of their own: the same file may be opened twice. */
export function readStandardModel({
  modelName,
  overview,
  boxes,
  attributes,
  lines,
}: ModelRows): ModelRecord | undefined {
  const groups = groupBy(attributes, (row) => textIn(row, 'entityId'));
  const { attrGroups, exclusiveGroups, subtypeGroups, modelConfig } = parseFields(overview.dataJson);
  const groupFields = new Map(
    (Array.isArray(attrGroups) ? attrGroups : []).map((group: SheetRow) => [group?.entityId, group]),
  );
  const model = readModel({
    modelName,
    modelDescription: textIn(overview, 'modelDescription'),
    projectNm: textIn(overview, 'projectNm'),
    nodes: boxes.map(nodeOf),
    attrs: Array.from(groups, ([entityId, rows]) => ({
      ...groupFields.get(entityId),
      entityId,
      items: rows.map(itemOf),
    })),
    edges: lines.map(lineOf),
    exclusiveGroups,
    subtypeGroups,
    modelConfig,
  });
  return model && { ...model, ...repeatClip(model, { x: 0, y: 0 }) };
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

function nodeOf(row: SheetRow): SheetRow {
  const {
    [MODEL_COLUMN]: _model,
    type = 'entityNode',
    entityId,
    entityName = '무제',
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
  // Attributes and lines name an entity by this column.
  return { ...box, id: entityId, data: { entityName, entityDescription, physicalName, ...data } };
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
  return item;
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
