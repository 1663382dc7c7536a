/*
 * Turns an action that is about to change a model into a short Korean label. For
 * `base/common/setModelInfo` the payload is the next model, which is compared with the present one
 * step by step: nodes, lines, attributes, names, then places, and the first difference found is
 * the only one told. The other actions get a fixed text, some with the name of an entity. The
 * comparison relies on unchanged lists and objects keeping their identity, since `===` skips them
 * before their fields are read.
 */
import type { AttrGroup, AttrItem } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import type { ModelRecord } from '@/model/records/model';
import type { DiagramNode } from '@/model/records/nodes';

/** A node moved by less is where the user left it: a click with a trembling hand is no step. */
const SIGNIFICANT_MOVE_PX = 30;

/**
 * A difference in a field outside this list gives no text. `satisfies` makes the compiler reject a
 * name that is not a key of `AttrItem`.
 */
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

/**
 * The shape of `payload` follows from `type`; `describeHistoryAction` casts it case by case.
 */
interface ModelAction {
  type: string;
  payload?: unknown;
}

const isMemo = (node: DiagramNode): boolean =>
  (node.type as string) === 'memoNode' || (node.type as string) === 'memo';

/**
 * A missing node, missing data or a value that is not a string all give an empty text, so callers
 * can chain fallbacks with `||`.
 */
const nameField = (node: DiagramNode | undefined, field: 'entityName' | 'physicalName'): string => {
  const value = (node?.data as Record<string, unknown> | undefined)?.[field];
  return typeof value === 'string' ? value : '';
};

const nameOf = (node: DiagramNode): string =>
  nameField(node, 'entityName') || nameField(node, 'physicalName') || node.id;

/**
 * When an id occurs twice the last item wins, and items without an id share the key `undefined`.
 */
const byId = <Item extends { id?: string }>(items: Item[]): Map<string | undefined, Item> =>
  new Map(items.map((item) => [item.id, item]));

/** The items of `list` whose id is not in `others`. */
function missingIn<Item extends { id?: string }>(list: Item[], others: Item[]): Item[] {
  if (list === others) return [];
  const known = byId(others);
  return list.filter((item) => !known.has(item.id));
}

function describeNodes(verb: '추가' | '삭제', nodes: DiagramNode[]): string | null {
  if (nodes.length === 0) return null;
  // Entities take precedence: one new entity with two memos is told by the entity's name alone.
  // The count below is therefore reached only when all the nodes are memos.
  const others = nodes.filter((node) => !isMemo(node));
  return others.length > 0
    ? `엔터티 ${verb}: ${others.map(nameOf).join(', ')}`
    : `메모 ${verb} (${nodes.length}개)`;
}

function describeLines(before: ModelRecord, after: ModelRecord): string | null {
  // Additions are looked at first, so a line replaced by one with another id is told as added, and
  // its removal goes unmentioned.
  const added = missingIn(after.edges, before.edges);
  if (added.length > 0) {
    const nodes = byId(after.nodes);
    const nameAt = (id: string) => nameField(nodes.get(id), 'entityName') || id;
    const ends = ({ source, target }: DiagramEdge) => `${nameAt(source)}→${nameAt(target)}`;
    return `관계 추가: ${added.map(ends).join(', ')}`;
  }
  const removed = missingIn(before.edges, after.edges).length;
  return removed > 0 ? `관계 삭제 (${removed}개)` : null;
}

/**
 * An item without a predecessor is no change here: `diffAttrGroups` has already told it as added.
 */
const isChanged = (before: AttrItem | undefined, after: AttrItem): boolean =>
  !!before && before !== after && COMPARED_FIELDS.some((field) => before[field] !== after[field]);

/** The first difference between two lists of attribute groups, told in Korean. */
function diffAttrGroups(before: ModelRecord, after: ModelRecord): string | null {
  if (before.attrs === after.attrs) return null;
  const nameIn = ({ nodes }: ModelRecord, id: string) =>
    nameField(
      nodes.find((node) => node.id === id),
      'entityName',
    );
  const oldGroups = new Map<string, AttrGroup>(before.attrs.map((group) => [group.entityId, group]));
  for (const { entityId, items } of after.attrs) {
    // A group that is new counts as having been empty, so all its items are additions. A new group
    // without items gives no text.
    const oldItems = oldGroups.get(entityId)?.items ?? [];
    if (oldItems === items) continue;
    const name = nameIn(after, entityId);
    // If the ids 1 and 2 become 1 and 3, this finds one addition and returns; that 2 has gone is
    // not told.
    const added = missingIn(items, oldItems).length;
    if (added > 0) return `속성 추가: ${name || entityId} (${added}개)`;
    const removed = missingIn(oldItems, items).length;
    if (removed > 0) return `속성 삭제: ${name || nameIn(before, entityId) || entityId} (${removed}개)`;
    const old = byId(oldItems);
    if (items.some((item) => isChanged(old.get(item.id), item))) return `속성 변경: ${name || entityId}`;
  }
  // The loop walks only the groups of `after`, so a group that vanished as a whole has to be
  // looked for separately.
  const left = new Set(after.attrs.map((group) => group.entityId));
  const gone = before.attrs.find((group) => !left.has(group.entityId));
  return gone ? `속성 삭제: ${nameIn(before, gone.entityId) || gone.entityId} (전체)` : null;
}

function describeRenames(before: Map<string | undefined, DiagramNode>, after: DiagramNode[]): string | null {
  const renamed = after.filter((node) => {
    const old = before.get(node.id);
    return old && old !== node && nameField(old, 'entityName') !== nameField(node, 'entityName');
  });
  if (renamed.length === 0) return null;
  return `엔터티명 변경: ${renamed.map((node) => nameField(node, 'entityName')).join(', ')}`;
}

function describeMoves(before: Map<string | undefined, DiagramNode>, after: DiagramNode[]): string | null {
  const moved = after.filter((node) => {
    const from = before.get(node.id)?.position;
    if (!from || from === node.position) return false;
    const to = node.position;
    // The distance is a straight line: 18 across and 24 down make exactly 30 and count, while 20
    // and 20 make about 28.3 and don't. A missing coordinate is taken as 0.
    return Math.hypot((to?.x ?? 0) - (from.x ?? 0), (to?.y ?? 0) - (from.y ?? 0)) >= SIGNIFICANT_MOVE_PX;
  });
  if (moved.length === 0) return null;
  const names = moved
    .filter((node) => !isMemo(node))
    .map((node) => nameField(node, 'entityName') || nameField(node, 'physicalName'))
    .filter(Boolean);
  // The count is used only when no moved node has a name to show, and it includes memos. Once
  // there is a name, memos that moved along are left out.
  return names.length > 0 ? `위치 이동: ${names.join(', ')}` : `위치 이동 (${moved.length}개 노드)`;
}

/**
 * `??` stops at the first text. An entity deleted together with its lines and attributes is thus
 * told as one deleted entity, and a rename hides a move made at the same time.
 */
function describeModelChange(before: ModelRecord, after: ModelRecord): string | null {
  const oldNodes = byId(before.nodes);
  return (
    describeNodes('추가', missingIn(after.nodes, before.nodes)) ??
    describeNodes('삭제', missingIn(before.nodes, after.nodes)) ??
    describeLines(before, after) ??
    diffAttrGroups(before, after) ??
    describeRenames(oldNodes, after.nodes) ??
    describeMoves(oldNodes, after.nodes)
  );
}

/** What `action` is about to change in the model `before`, in Korean; null when nothing worth an undo step. */
export function describeHistoryAction({ type, payload }: ModelAction, before: ModelRecord): string | null {
  // The name comes from `before`, the model as it stands without the action. If the entity isn't
  // found or has no name, the text stands alone.
  const withEntity = (text: string, entityId: string | undefined) => {
    const name = nameField(
      before.nodes.find((node) => node.id === entityId),
      'entityName',
    );
    return name ? `${text}: ${name}` : text;
  };
  // With several groups in the payload only the first one gives its name; an empty array or
  // another kind of payload gives none.
  const firstGroup = () =>
    Array.isArray(payload) ? (payload[0] as AttrGroup | undefined)?.entityId : undefined;
  switch (type) {
    case 'base/common/setModelInfo':
      // This is the only case that can give null, and it needs a payload with `nodes`, `edges` and
      // `attrs`, as all three may be read.
      return describeModelChange(before, payload as ModelRecord);
    case 'base/common/replaceAttrs':
      return withEntity('속성 변경', firstGroup());
    case 'base/common/addAttrs':
      return withEntity('속성 추가', firstGroup());
    case 'base/common/replaceAttrItems':
      return withEntity('속성 항목 변경', (payload as AttrGroup | undefined)?.entityId);
    case 'base/common/mergeItems':
      return '속성 병합';
    case 'base/common/setModelInfoEdges':
      return '관계선 변경';
    default:
      return '변경';
  }
}
