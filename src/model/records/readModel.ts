/*
 * Reads a value of unknown shape into a full ModelRecord. The order matters: nodes come first,
 * since their entity ids decide which lines can stay, and the ids of dropped lines then clear
 * references to them out of attributes and groups. Last, each line is matched with the attributes
 * of its target. The small helpers turn a value into a text, number or list, or into an empty
 * result that callers can replace with a default. The readers copy an object before they change
 * it.
 */
import {
  ATTR_TEXTS,
  type AttrGroup,
  type AttrItem,
  createEmptyAttrGroup,
  marksOf,
  neverEmpty,
} from './attributes';
import { type DiagramEdge, type EdgeData, followKeys, makeEdgeId } from './edges';
import { existingHandle } from './handles';
import { randomId } from './ids';
import { EMPTY_MODEL, type ModelConfig, type ModelRecord } from './model';
import { DEFAULT_MEMO, type DiagramNode, isEntity, type Point } from './nodes';

type Fields = Record<string, unknown>;

const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
const recordsIn = (value: unknown): Fields[] => (Array.isArray(value) ? value.filter(isFields) : []);
/**
 * Numbers become texts, so a box with the id 42 and a line whose source is "42" still meet. Other
 * kinds give '', which callers treat as missing.
 */
const textOf = (value: unknown): string =>
  typeof value === 'string' ? value : typeof value === 'number' ? String(value) : '';
const numberOf = (value: unknown): number | undefined =>
  typeof value === 'number' && Number.isFinite(value) ? value : undefined;

/** Whether `value` can be meant as a model: it holds boxes, or at least a name. */
export const looksLikeModel = (value: unknown): value is Fields =>
  isFields(value) &&
  (Array.isArray(value.nodes) || (typeof value.modelName === 'string' && !!value.modelName));

/**
 * A model from outside as a record the workspace can rely on: what is missing is completed, what can't be
 * meant is left out, and every field it does not know stays. A record written by this program comes back
 * as it was. Nothing, when `value` is no model at all.
 */
export function readModel(value: unknown): ModelRecord | undefined {
  if (!looksLikeModel(value)) return undefined;
  // Shared states mean something only beside the very model that they were written with.
  const { sharedStates: _states, ...fields } = value;
  const nodes = readNodes(value.nodes);
  const entityIds = new Set(nodes.filter(isEntity).map((node) => node.id));
  const { edges, lostIds } = readEdges(value.edges, entityIds);
  const attrs = readAttrGroups(value, nodes, lostIds);
  const itemsOf = new Map(attrs.map(({ entityId, items }) => [entityId, items]));
  const groups = (list: unknown) =>
    recordsIn(list).flatMap((group) => {
      // Lines dropped above leave the group first, and at least two must remain: ['a', 'b'] with
      // 'b' lost has one id left, so the whole group goes.
      const edgeIds = textsIn(group.edgeIds).filter((id) => !lostIds.has(id));
      const kept = keepTyped(group, 'string', GROUP_TEXTS);
      return edgeIds.length > 1 ? [{ ...kept, id: textOf(group.id) || randomId(10), edgeIds }] : [];
    });
  // Defaults come first, then all given fields, then the ones checked here. In another order a
  // malformed `nodes` would replace the list just read, or a default would wipe a given field.
  return {
    ...EMPTY_MODEL,
    ...fields,
    key: textOf(value.key) || randomId(10),
    mdlrmdlId: textOf(value.mdlrmdlId),
    modelName: textOf(value.modelName),
    modelDescription: textOf(value.modelDescription),
    projectNm: textOf(value.projectNm),
    openMethod: textOf(value.openMethod),
    nodes,
    // Earlier versions drew some lines as mandatory though their keys may be empty.
    edges: edges.map((line) => followKeys(line, itemsOf.get(line.target) ?? [])),
    attrs,
    viewport: readViewport(value.viewport),
    modelConfig: readConfig(value.modelConfig),
    // The groups' other fields are flags that no reader depends on.
    exclusiveGroups: groups(value.exclusiveGroups) as unknown as ModelRecord['exclusiveGroups'],
    subtypeGroups: groups(value.subtypeGroups) as unknown as ModelRecord['subtypeGroups'],
    changed: value.changed === true,
  };
}

const GROUP_TEXTS = ['targetEntityId', 'sourceEntityId', 'notation', 'mergedAttributeName', 'discriminator'];

const textsIn = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((entry) => typeof entry === 'string') : [];

/** `fields` without those of `names` that are set but are not of the given kind. */
function keepTyped(fields: Fields, kind: 'string' | 'number' | 'boolean', names: string[]): Fields {
  const wrong = names.filter((name) => name in fields && typeof fields[name] !== kind);
  // This hands back the caller's own object, so the result must be copied before anything is
  // written to it.
  if (wrong.length === 0) return fields;
  const kept = { ...fields };
  for (const name of wrong) {
    // Only texts are converted: a tableName of 2024 becomes "2024", while a width of "200" is
    // deleted, since no text is turned into a number.
    if (kind === 'string' && typeof kept[name] === 'number') kept[name] = String(kept[name]);
    else delete kept[name];
  }
  return kept;
}

/** Most settings are checked by whoever reads them; these are needed to draw. */
function readConfig(value: unknown): ModelConfig {
  if (!isFields(value)) return {};
  const texts = ['tableName', 'columnName', 'diagramMode'];
  const config: ModelConfig = keepTyped(keepTyped(value, 'string', texts), 'boolean', ['autoAdjustEdges']);
  // An unset mode passes. An unknown one such as 'X' is removed instead of replaced, which leaves
  // the choice to whoever reads the settings.
  if (!config.diagramMode || ['L', 'P'].includes(config.diagramMode)) return config;
  const { diagramMode: _unknown, ...others } = config;
  return others;
}

function readViewport(value: unknown): ModelRecord['viewport'] {
  if (!isFields(value)) return {};
  const [x, y, zoom] = [numberOf(value.x), numberOf(value.y), numberOf(value.zoom)];
  // All or nothing: one missing part, or a zoom that is not above 0, gives the empty viewport.
  // `!zoom` covers both undefined and 0.
  return x === undefined || y === undefined || !zoom || zoom < 0 ? {} : { x, y, zoom };
}

function readNodes(value: unknown): DiagramNode[] {
  const taken = new Set<string>();
  return recordsIn(value).flatMap((node, index) => {
    const type = node.type ?? 'entityNode';
    const data = isFields(node.data) ? node.data : {};
    let id = textOf(node.id) || textOf(data.entityId);
    // The first box with an id keeps it and a later one gets a fresh id, so lines that name the id
    // belong to the first.
    if (!id || taken.has(id)) id = `randomnode_${randomId()}`;
    const filled = dataOf(type, id, data);
    // An unknown type drops the box before its id is taken, so a later box may still use that id.
    if (!filled) return [];
    taken.add(id);
    const box = {
      ...keepTyped(node, 'number', ['width', 'height', 'zIndex']),
      id,
      type,
      position: readPosition(node.position, index),
      data: filled,
    };
    if (!isFields(node.measured)) delete (box as Fields).measured;
    return [box as unknown as DiagramNode];
  });
}

/** Boxes without a place stand side by side instead of on one heap. */
function readPosition(value: unknown, index: number): Point {
  // x and y are filled separately. The index gives rows of ten, 300 apart: index 12 lands at x
  // 600, y 300. Dropped boxes count too, so gaps can occur.
  const { x, y } = isFields(value) ? value : {};
  return {
    x: numberOf(x) ?? (index % 10) * 300,
    y: numberOf(y) ?? Math.floor(index / 10) * 300,
  };
}

function dataOf(type: unknown, id: string, data: Fields): Fields | undefined {
  switch (type) {
    case 'entityNode': {
      const fields: Fields = {
        ...keepTyped(data, 'string', ['entityDescription', 'physicalName', 'lifecycle']),
        entityId: id,
        entityName: textOf(data.entityName),
      };
      if (![1, 2, 3, 4].includes(numberOf(data.columnCount) ?? 0)) delete fields.columnCount;
      return fields;
    }
    case 'memoNode':
      // A field of the wrong kind is deleted and so lets the default through: a fontSize of "14"
      // ends up as 12.
      return {
        ...DEFAULT_MEMO,
        ...keepTyped(
          keepTyped(data, 'number', ['width', 'height', 'fontSize']),
          'string',
          Object.keys(DEFAULT_MEMO).filter((name) => typeof DEFAULT_MEMO[name] === 'string'),
        ),
      };
    case 'imageNode':
      return {
        ...data,
        url: textOf(data.url),
        width: numberOf(data.width) ?? 300,
        height: numberOf(data.height) ?? 200,
        objectFit: textOf(data.objectFit) || 'contain',
      };
    default:
      return undefined;
  }
}

/** The lines between existing entities, and the ids of those that led nowhere. */
function readEdges(value: unknown, entityIds: Set<string>): { edges: DiagramEdge[]; lostIds: Set<string> } {
  const lostIds = new Set<string>();
  const taken = new Set<string>();
  const edges = recordsIn(value).flatMap((edge) => {
    const [source, target] = [textOf(edge.source), textOf(edge.target)];
    let id = textOf(edge.id);
    if (!entityIds.has(source) || !entityIds.has(target)) {
      lostIds.add(id);
      return [];
    }
    const data = isFields(edge.data) ? edge.data : {};
    // A handle may stand on the line or in its data. existingHandle turns it into one that
    // entities have: 'left' for a target becomes "target_left5", and an empty text for a source
    // becomes "source_right5".
    const sourceHandle = existingHandle('source', textOf(edge.sourceHandle) || textOf(data.sourceHandle));
    const targetHandle = existingHandle('target', textOf(edge.targetHandle) || textOf(data.targetHandle));
    if (!id || taken.has(id)) id = makeEdgeId({ source, target, sourceHandle, targetHandle });
    taken.add(id);
    const line = { ...edge, id, source, target, sourceHandle, targetHandle, type: 'custom' };
    if (edge.data !== undefined) Object.assign(line, { data: readEdgeData(data) });
    if (!isFields(edge.style)) delete (line as Fields).style;
    return [line as DiagramEdge];
  });
  // A dropped line and a kept one can bear the same id. It must not count as lost then, or
  // attributes and groups would lose their tie to the line that stayed. Only after the loop are
  // all kept ids known.
  for (const id of taken) lostIds.delete(id);
  return { edges, lostIds };
}

function readEdgeData(data: Fields): EdgeData {
  const texts = ['markerStart', 'markerEnd', 'sourceHandle', 'targetHandle', 'label', 'physicalLabel'];
  let kept = keepTyped(keepTyped(data, 'string', texts), 'boolean', [
    'isIdenRel',
    'isConfirmed',
    'nullCheck',
  ]);
  // Some writers name only the kind of line.
  if (kept.isIdenRel === undefined && kept.relType) kept = { ...kept, isIdenRel: kept.relType === 'IR' };
  if ('symbolsBefore' in kept) {
    const given = isFields(kept.symbolsBefore) ? Object.entries(kept.symbolsBefore) : [];
    const symbols = given.filter(([, symbol]) => /^[#*o]$/.test(textOf(symbol)));
    kept = { ...kept, symbolsBefore: Object.fromEntries(symbols) };
  }
  if (!('nameMaps' in kept)) return kept;
  const nameMaps = recordsIn(kept.nameMaps).filter((map) =>
    Object.values(map).every((name) => typeof name === 'string'),
  );
  return { ...kept, nameMaps } as EdgeData;
}

/** One group for each entity, in the order they came; those of no entity can't be shown and are left out. */
function readAttrGroups(model: Fields, nodes: DiagramNode[], lostIds: Set<string>): AttrGroup[] {
  const entityIds = new Set(nodes.filter(isEntity).map((node) => node.id));
  // Built from the raw nodes, because the read ones already have their entityId set to the box's
  // id. If box `n1` says `E7` in its data, a group for `E7` still finds its way to `n1`.
  const byOtherId = new Map(
    recordsIn(model.nodes).map((node) => [
      isFields(node.data) ? textOf(node.data.entityId) : '',
      textOf(node.id),
    ]),
  );
  const groups = new Map<string, AttrGroup>();
  for (const group of recordsIn(model.attrs)) {
    const given = textOf(group.entityId);
    const entityId = entityIds.has(given) ? given : (byOtherId.get(given) ?? '');
    if (!entityIds.has(entityId)) continue;
    const items = [...(groups.get(entityId)?.items ?? []), ...readItems(group.items, lostIds)];
    // Several groups of one entity become one: their items are joined in order, and where other
    // fields differ the earlier group wins, as it is spread later.
    groups.set(entityId, { ...withUniqueKeys(group), ...groups.get(entityId), entityId, items });
  }
  return [
    ...[...groups.values()].map((group) => ({ ...group, items: neverEmpty(group.items) })),
    ...[...entityIds].filter((id) => !groups.has(id)).map(createEmptyAttrGroup),
  ];
}

function withUniqueKeys(group: Fields): Fields {
  if (!('uniqueKeys' in group)) return group;
  const keys = Array.isArray(group.uniqueKeys) ? group.uniqueKeys.map(textsIn) : [];
  return { ...group, uniqueKeys: keys.filter((key) => key.length > 0) };
}

function readItems(value: unknown, lostIds: Set<string>): AttrItem[] {
  const taken = new Set<string>();
  return recordsIn(value).map((fields) => {
    let id = textOf(fields.id);
    if (!id || taken.has(id)) id = randomId(10);
    taken.add(id);
    // Programs and people write these as numbers, too.
    const sizes = ['dataLength', 'dataPrecision'].filter((name) => typeof fields[name] !== 'number');
    // A size is checked as a text only when it is not a number, so 10 stays 10 instead of becoming
    // "10", while true is removed.
    const texts = [...ATTR_TEXTS, ...sizes];
    const item: AttrItem = { ...keepTyped(fields, 'string', texts), id, text: textOf(fields.text) };
    if (!isFields(fields.qualityResult)) delete item.qualityResult;
    // Some writers leave it to the symbol what an attribute is.
    if (item.isIdentifier === undefined && /^[#*]$/.test(item.symbol ?? '')) {
      // Reached only when isIdentifier is absent, so a flag that was given wins over the symbol.
      Object.assign(item, marksOf(item.symbol ?? ''));
    }
    // An attribute names one line or several. Lost lines are taken out of a list, while a single
    // lost id, or a value of another kind, becomes ''.
    if (Array.isArray(fields.edgeId)) {
      item.edgeId = textsIn(fields.edgeId).filter((edgeId) => !lostIds.has(edgeId));
    } else if ('edgeId' in fields && (typeof fields.edgeId !== 'string' || lostIds.has(fields.edgeId))) {
      item.edgeId = '';
    }
    return item;
  });
}
