import { isEqual } from '@/core/history/isSameWork';
import { ATTR_TEXTS, type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import { type DiagramEdge, withKind } from '@/model/records/edges';
import { attributesOf, findAttrGroup, findLine, findNode, getOutgoingEdges } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import type { DiagramNode } from '@/model/records/nodes';
import {
  carriesLine,
  findKey,
  isCarried,
  isConfirmed,
  isIdentifying,
} from '@/model/relationships/carriedKeys';
import { validateIdentifyingRelationship } from '@/model/relationships/validateEdgeConnection';

/** What people type, choose or draw. All else, such as places and marks, also changes without them. */
const WORK = {
  node: [
    ...['entityName', 'physicalName', 'entityDescription', 'lifecycle', 'isStandardCheck', 'logicalOnly'],
    ...['title', 'content', 'preset', 'backgroundColor', 'fontColor', 'fontSize', 'fontFamily'],
    ...['shape', 'showTitle', 'border', 'url'],
  ],
  line: ['isIdenRel', 'isConfirmed', 'nullCheck', 'markerStart', 'markerEnd', 'labelVisible'],
  key: ['text', ...ATTR_TEXTS, 'dataLength', 'dataPrecision', 'dataTypeCn', 'style'],
};
/** The marks of a key are its line's. */
const ATTRIBUTE_WORK = [...WORK.key, 'symbol'];

type Fields = Record<string, unknown> | undefined;

const given = (fields: Fields, name: string) => (fields?.[name] === '' ? undefined : fields?.[name]);
const hasChanged = (name: string, before: Fields, now: Fields): boolean =>
  !isEqual(given(before, name), given(now, name));

const isNodeWork = (before: DiagramNode | undefined, { data }: DiagramNode): boolean =>
  WORK.node.some((name) => hasChanged(name, before?.data, data));

function isLineWork(before: DiagramEdge | undefined, line: DiagramEdge, edges: DiagramEdge[]): boolean {
  if (!before) return true;
  if (before === line) return false;
  // Where lines would close a circle, the program has made one of them non-identifying.
  const isOpened =
    isIdentifying(before) && !isIdentifying(line) && !validateIdentifyingRelationship(line, edges).valid;
  const { data } = isOpened ? withKind(before, false) : before;
  return WORK.line.some((name) => hasChanged(name, data, line.data));
}

const findItem = (model: ModelRecord, entityId: string, id: string): AttrItem | undefined =>
  attributesOf(model, entityId).find((item) => item.id === id);

/** The identifiers that `key` was made of, with the entities that hold them. */
const sourcesOf = (model: ModelRecord, key: AttrItem) =>
  toEdgeIdList(key.edgeId).flatMap((lineId) => {
    const line = findLine(model.edges, lineId);
    if (!line) return [];
    const items = attributesOf(model, line.target);
    return attributesOf(model, line.source)
      .filter((item) => item.isIdentifier && item.text && findKey(line, items, item)?.id === key.id)
      .map((item) => ({ item, entityId: line.source }));
  });

/** Whether somebody has typed or chosen something in the attribute. A key also changes with its identifier. */
function isItemWork(base: ModelRecord, side: ModelRecord, entityId: string, item: AttrItem): boolean {
  const before = findItem(base, entityId, item.id);
  if (before === item) return false;
  const isKey = isCarried(item) || (!!before && isCarried(before));
  if (!isKey) return (before ? ATTRIBUTE_WORK : WORK.key).some((name) => hasChanged(name, before, item));
  // The program has named a key after its identifier, with a number where that name was taken.
  const isNamedByProgram = [before?.text, item.sourceText].includes(item.text.replace(/_dup\d+$/, ''));
  const fields = WORK.key.filter(
    (name) => hasChanged(name, before, item) && !(name === 'text' && isNamedByProgram),
  );
  if (fields.length === 0) return false;
  if (!before) {
    const sources = sourcesOf(side, item);
    return (
      sources.length > 0 &&
      fields.some((name) => sources.every((source) => hasChanged(name, source.item, item)))
    );
  }
  const sources = sourcesOf(base, before).map((source) => ({
    was: source.item,
    is: findItem(side, source.entityId, source.item.id),
  }));
  return fields.some((name) => !sources.some(({ was, is }) => is && hasChanged(name, was, is)));
}

/** The groups of lines that `other` has not removed, and those to which somebody has done more than lose a line. */
function groupsLeft<Group extends { id: string; edgeIds: string[] }>(
  base: Group[],
  side: Group[],
  other: Group[],
): Group[] {
  return side.filter((group) => {
    const isOne = ({ id }: Group) => id === group.id;
    const before = base.find(isOne);
    if (!before || other.some(isOne)) return true;
    const hasNewLine = group.edgeIds.some((id) => !before.edgeIds.includes(id));
    return hasNewLine || !isEqual(before, group, ['edgeIds']);
  });
}

/**
 * `side` without what `other` has removed since `base`. Only what somebody has worked on outlives that, with
 * whatever it needs: a line its entities and keys, a key its line.
 */
export function withoutRemoved(base: ModelRecord, side: ModelRecord, other: ModelRecord): ModelRecord {
  const isNodeGone = (id: string) => !!findNode(base.nodes, id) && !findNode(other.nodes, id);
  const isLineGone = (id: string) => !findLine(other.edges, id);
  const isItemGone = (entityId: string, id: string) =>
    isNodeGone(entityId) || (!!findNode(other.nodes, entityId) && !findItem(other, entityId, id));

  const nodes = new Set<string>();
  const lines = new Set<string>();
  const items = new Set<AttrItem>();
  const keepLine = (id: string) => {
    const line = findLine(side.edges, id);
    if (!line || lines.has(id) || !isLineGone(id)) return;
    lines.add(id);
    nodes.add(line.source).add(line.target);
    for (const key of attributesOf(side, line.target)) if (carriesLine(key, id)) keepItem(line.target, key);
  };
  const keepItem = (entityId: string, item: AttrItem) => {
    if (items.has(item) || !isItemGone(entityId, item.id)) return;
    items.add(item);
    if (!item.isIdentifier || !item.text) return;
    // The keys that this identifier gave to others have gone with it.
    for (const line of getOutgoingEdges(side.edges, entityId)) {
      const key = isConfirmed(line) && findKey(line, attributesOf(side, line.target), item);
      if (key) keepItem(line.target, key);
    }
  };

  for (const line of side.edges) {
    const { id } = line;
    if (isLineGone(id) && isLineWork(findLine(base.edges, id), line, side.edges)) keepLine(id);
  }
  for (const node of side.nodes) {
    if (isNodeGone(node.id) && isNodeWork(findNode(base.nodes, node.id), node)) nodes.add(node.id);
  }
  for (const group of side.attrs) {
    const { entityId } = group;
    const before = findAttrGroup(base.attrs, entityId);
    if (group === before || group === findAttrGroup(other.attrs, entityId)) continue;
    for (const item of group.items) {
      if (!isItemGone(entityId, item.id) || !isItemWork(base, side, entityId, item)) continue;
      nodes.add(entityId);
      keepItem(entityId, item);
      for (const id of toEdgeIdList(item.edgeId)) keepLine(id);
    }
    const known = new Set(before?.uniqueKeys?.map(String));
    if (group.uniqueKeys?.some((key) => !known.has(String(key)))) nodes.add(entityId);
  }

  const isNodeLeft = (id: string) => nodes.has(id) || !isNodeGone(id);
  const isLineLeft = (id: string) => lines.has(id) || !isLineGone(id);
  const isItemLeft = (entityId: string, item: AttrItem) => {
    if (items.has(item) || !isItemGone(entityId, item.id)) return true;
    if (findItem(base, entityId, item.id)) return false;
    return !isCarried(item) || toEdgeIdList(item.edgeId).some(isLineLeft);
  };
  return {
    ...side,
    nodes: side.nodes.filter(({ id }) => isNodeLeft(id)),
    edges: side.edges.filter(({ id }) => isLineLeft(id)),
    attrs: side.attrs.flatMap((group) => {
      const { entityId } = group;
      if (!isNodeLeft(entityId)) return [];
      // An entity and its attributes are one thing, which is removed or stays as a whole.
      if (isNodeGone(entityId) || group === findAttrGroup(other.attrs, entityId)) return [group];
      const left = group.items.filter((item) => isItemLeft(entityId, item));
      // The merge takes the same record for one to which nothing was done, and would let go of what is kept.
      const isSame = left.length === group.items.length && !left.some((item) => items.has(item));
      return [isSame ? group : { ...group, items: left }];
    }),
    exclusiveGroups: groupsLeft(base.exclusiveGroups, side.exclusiveGroups, other.exclusiveGroups),
    subtypeGroups: groupsLeft(base.subtypeGroups, side.subtypeGroups, other.subtypeGroups),
  };
}
