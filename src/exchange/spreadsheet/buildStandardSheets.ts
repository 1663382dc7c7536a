/*
 * Turns a model into the four lists of rows of a backup: the model itself, boxes, attributes and
 * lines. Their order matters, since sheets get their names by position. Plain fields get a cell
 * each, while objects and whatever has no column of its own go into cells of JSON. Groups,
 * settings and what attribute groups hold beside their items travel in the model's row.
 */
import type { AttrGroup } from '@/model/records/attributes';
import type { DiagramEdge, EdgeData } from '@/model/records/edges';
import type { ModelRecord } from '@/model/records/model';
import type { DiagramNode } from '@/model/records/nodes';
import { type SheetRow, toJsonCell } from './sheets';

/** The backup layout: the model's records, field by field. */
export const buildStandardSheets = (model: ModelRecord): SheetRow[][] => [
  [
    {
      modelName: model.modelName,
      mdlrmdlId: '',
      dgrmVerNo: '',
      key: '',
      modelDescription: model.modelDescription || '',
      projectNm: model.projectNm || '',
      openMethod: '',
      ...restOf(model),
    },
  ],
  model.nodes.map(nodeRow),
  model.attrs.flatMap(attrRows),
  model.edges.map(edgeRow),
];

/** What belongs to no single box, attribute or line stands with the model. */
function restOf({ exclusiveGroups, subtypeGroups, modelConfig, attrs }: ModelRecord): SheetRow {
  // With one field left, a group has nothing to tell beyond the entityId that the rows of its
  // attributes carry.
  const attrGroups = attrs
    .map(({ items: _items, ...group }) => group)
    .filter((group) => Object.keys(group).length > 1);
  const parts = Object.entries({ exclusiveGroups, subtypeGroups, modelConfig, attrGroups });
  // Missing parts and empty lists or objects are dropped; when none remains, the row gets no
  // dataJson at all.
  const rest = parts.filter(([, part]) => Object.keys(part ?? {}).length > 0);
  return rest.length > 0 ? { dataJson: toJsonCell(Object.fromEntries(rest)) } : {};
}

function nodeRow({ position, data, measured, ...fields }: DiagramNode): SheetRow {
  const place = { x: position?.x ?? 0, y: position?.y ?? 0 };
  if (fields.type === 'memoNode') return { ...fields, ...place, ...(data && { dataJson: toJsonCell(data) }) };
  const { entityId = '', entityName = '', entityDescription = '', physicalName = '', ...others } = data ?? {};
  // As soon as there are other fields, dataJson takes the whole of `data`, so the four texts above
  // stand in it a second time.
  return {
    ...fields,
    entityId,
    entityName,
    entityDescription,
    physicalName,
    ...place,
    ...(Object.keys(others).length > 0 && { dataJson: toJsonCell(data) }),
    ...(measured && { measuredWidth: measured.width, measuredHeight: measured.height }),
  };
}

const attrRows = ({ entityId, items }: AttrGroup): SheetRow[] =>
  items.map(({ text, symbol, isIdentifier, isNotNull, ...others }) => {
    const row: SheetRow = { entityId, text, symbol, isIdentifier, isNotNull };
    for (const [name, value] of Object.entries(others)) {
      // An entityId on the attribute itself must not replace that of its group.
      if (name === 'entityId') continue;
      if (typeof value === 'object' && value !== null) row[`${name}Json`] = toJsonCell(value);
      else row[name] = value;
    }
    return row;
  });

function edgeRow({ data, style, ...fields }: DiagramEdge): SheetRow {
  return { ...fields, ...(style && { styleJson: toJsonCell(style) }), ...(data && edgeDataCells(data)) };
}

function edgeDataCells(data: EdgeData): SheetRow {
  const {
    relType,
    isIdenRel,
    isConfirmed,
    markerStart,
    markerEnd,
    label,
    nullCheck,
    sourceHandle: _source,
    targetHandle: _target,
    ...others
  } = data;
  // Where both are given, isIdenRel wins: false beside 'IR' is written as 'NR'. With relType
  // alone, 'IR' makes isIdenRel true. A condition that fails spreads `false`, which adds no cell.
  return {
    ...(isIdenRel !== undefined
      ? { isIdenRel, relType: isIdenRel ? 'IR' : 'NR' }
      : relType !== undefined && { relType, isIdenRel: relType === 'IR' }),
    ...(isConfirmed !== undefined && { isConfirmed }),
    ...(markerStart && { markerStart }),
    ...(markerEnd && { markerEnd }),
    ...(label && { label }),
    ...(nullCheck !== undefined && { nullCheck }),
    ...(Object.keys(others).length > 0 && { dataJson: toJsonCell(others) }),
  };
}
