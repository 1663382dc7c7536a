import type { AttrItem } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import { attributesOf, entityNameOf, findAttrGroup, findNode } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { textOf } from '@/model/records/names';
import { type DiagramNode, isMemo } from '@/model/records/nodes';

/** Shorter moves only straighten the picture: they make no undo step of their own. */
const SIGNIFICANT_MOVE_PX = 30;

const COMPARED_FIELDS = [
  'text',
  'attrName',
  'isIdentifier',
  'isNotNull',
  'domainName',
  'physicalName',
  'dataType',
  'dataLength',
  'dataPrecision',
  'infoTypeName',
  'symbol',
] as const satisfies (keyof AttrItem)[];

const entityName = (nodes: DiagramNode[], id: string): string => textOf(findNode(nodes, id)?.data.entityName);

const nameOf = ({ id, data }: DiagramNode): string =>
  textOf(data.entityName) || textOf(data.physicalName) || id;

/** The items of `list` whose id is not in `others`. */
function missingIn<Item extends { id: string }>(list: Item[], others: Item[]): Item[] {
  if (list === others) return [];
  const known = new Set(others.map((item) => item.id));
  return list.filter((item) => !known.has(item.id));
}

function describeNodes(verb: '추가' | '삭제', nodes: DiagramNode[]): string | null {
  if (nodes.length === 0) return null;
  const others = nodes.filter((node) => !isMemo(node));
  return others.length > 0
    ? `엔터티 ${verb}: ${others.map(nameOf).join(', ')}`
    : `메모 ${verb} (${nodes.length}개)`;
}

/** What was added and what was deleted: one message to the assistant can do both. */
const both = (added: string | null, deleted: string | null): string | null =>
  added && deleted ? `${added} / ${deleted}` : (added ?? deleted);

function describeLines(before: ModelRecord, after: ModelRecord): string | null {
  const added = missingIn(after.edges, before.edges);
  if (added.length > 0) {
    const endsOf = ({ source, target }: DiagramEdge) =>
      `${entityNameOf(after.nodes, source)}→${entityNameOf(after.nodes, target)}`;
    return `관계 추가: ${added.map(endsOf).join(', ')}`;
  }
  const removed = missingIn(before.edges, after.edges).length;
  return removed > 0 ? `관계 삭제 (${removed}개)` : null;
}

/** The first difference between the attributes of two models. What came is told with what went, and the reverse. */
function describeAttributes(before: ModelRecord, after: ModelRecord): string | null {
  if (before.attrs === after.attrs) return null;
  const nameAt = (id: string) => entityName(after.nodes, id) || entityNameOf(before.nodes, id);
  let [added, deleted]: (string | null)[] = [null, null];
  for (const { entityId, items } of after.attrs) {
    const oldItems = attributesOf(before, entityId);
    if (oldItems === items) continue;
    const [came, went] = [missingIn(items, oldItems).length, missingIn(oldItems, items).length];
    if (came > 0) added ??= `속성 추가: ${nameAt(entityId)} (${came}개)`;
    if (went > 0) deleted ??= `속성 삭제: ${nameAt(entityId)} (${went}개)`;
    if (added || deleted) continue;
    const old = new Map(oldItems.map((item) => [item.id, item]));
    const isChanged = (item: AttrItem) =>
      COMPARED_FIELDS.some((field) => old.get(item.id)?.[field] !== item[field]);
    if (items.some(isChanged)) return `속성 변경: ${nameAt(entityId)}`;
  }
  if (added || deleted) return both(added, deleted);
  const gone = before.attrs.find((group) => !findAttrGroup(after.attrs, group.entityId));
  return gone ? `속성 삭제: ${entityNameOf(before.nodes, gone.entityId)} (전체)` : null;
}

/** Names come before places: who renames and moves at once is told of the name. */
function describeBoxes(before: DiagramNode[], after: DiagramNode[]): string | null {
  const changed = after.flatMap((node) => {
    const old = findNode(before, node.id);
    return old && old !== node ? [{ old, node }] : [];
  });
  const renamed = changed.filter(({ old, node }) => old.data.entityName !== node.data.entityName);
  if (renamed.length > 0) {
    return `엔터티명 변경: ${renamed.map(({ node }) => textOf(node.data.entityName)).join(', ')}`;
  }
  const moved = changed
    .filter(
      ({ old: { position: from }, node: { position: to } }) =>
        Math.hypot(to.x - from.x, to.y - from.y) >= SIGNIFICANT_MOVE_PX,
    )
    .map(({ node }) => node);
  if (moved.length === 0) return null;
  const names = moved.map(({ data }) => textOf(data.entityName) || textOf(data.physicalName)).filter(Boolean);
  return names.length > 0 ? `위치 이동: ${names.join(', ')}` : `위치 이동 (${moved.length}개 노드)`;
}

/** What became of the model `before`, in Korean; null when nothing worth an undo step. */
export const describeChange = (before: ModelRecord, after: ModelRecord): string | null =>
  both(
    describeNodes('추가', missingIn(after.nodes, before.nodes)),
    describeNodes('삭제', missingIn(before.nodes, after.nodes)),
  ) ??
  describeLines(before, after) ??
  describeAttributes(before, after) ??
  describeBoxes(before.nodes, after.nodes);

/** Whether more has changed than the places of boxes, with the lines that follow them. */
export function isMoreThanMoves(before: ModelRecord, after: ModelRecord): boolean {
  if (before.attrs !== after.attrs) return true;
  if (before.exclusiveGroups !== after.exclusiveGroups || before.subtypeGroups !== after.subtypeGroups) {
    return true;
  }
  if (before.nodes === after.nodes) return before.edges !== after.edges;
  return after.nodes.some((node) => node.data !== findNode(before.nodes, node.id)?.data);
}
