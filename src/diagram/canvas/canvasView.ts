import type { Edge, Node, NodeHandle, Position } from '@xyflow/react';
import type { CanvasState } from '@/diagram/view/canvasState';
import { sizeOfNode, type ViewMode } from '@/model/layout/boxSize';
import { isFrame, memoStyleOf } from '@/model/notation/memoStyles';
import type { AttrGroup } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import { existingHandle, HANDLE_SIZE, HANDLE_SPOTS, handleCentre } from '@/model/records/handles';
import { findAttrGroup } from '@/model/records/lookups';
import { type DiagramNode, isEntity, isMemo, type Point, type Size } from '@/model/records/nodes';

type ShownState = Pick<CanvasState, 'selectedNodes' | 'drafts' | 'fittedWidths'>;

export interface NodeViewInput {
  nodes: DiagramNode[];
  attrs: AttrGroup[];
  viewMode: ViewMode;
  /** The attribute being edited, where that changes what is shown. */
  edited?: { entityId?: string; attrId?: string };
  state: ShownState;
}

const NO_HANDLES: NodeHandle[] = [];
const handlesBySize = new Map<string, NodeHandle[]>();

/** Places of the handles on a box, so that lines can be drawn to boxes that are not on the page. */
function handlesFor(size: Size): NodeHandle[] {
  const key = `${size.width}x${size.height}`;
  let handles = handlesBySize.get(key);
  if (!handles) {
    handles = HANDLE_SPOTS.map((spot) => {
      const centre = handleCentre(spot, size);
      return {
        id: spot.id,
        type: spot.role,
        position: spot.side as Position,
        x: centre.x - HANDLE_SIZE / 2,
        y: centre.y - HANDLE_SIZE / 2,
        width: HANDLE_SIZE,
        height: HANDLE_SIZE,
      };
    });
    handlesBySize.set(key, handles);
  }
  return handles;
}

/** The canvas lifts a selected box by 1000: even then a frame stays behind the others. */
const BACKGROUND_LAYER = -1001;

const layerOf = (node: DiagramNode): number | undefined =>
  isMemo(node) && isFrame(memoStyleOf(node.data)) ? BACKGROUND_LAYER : node.zIndex;

interface Shown {
  record: DiagramNode;
  position: Point;
  size: Size;
  selected: boolean;
  node: Node;
}

interface Computed {
  record: DiagramNode;
  group: AttrGroup | undefined;
  viewMode: ViewMode;
  editedId: string | undefined;
  size: Size;
}

/**
 * Turns records into boxes for the canvas: with size, handles, selection and the place they are dragged to.
 * A box that did not change stays the same object, and so does the list, so only real changes are drawn.
 */
export function createNodeView(): (input: NodeViewInput) => Node[] {
  let shown = new Map<string, Shown>();
  let list: Node[] = [];
  const computed = new Map<string, Computed>();

  const sizeFor = (record: DiagramNode, { attrs, viewMode, edited }: NodeViewInput): Size => {
    const group = findAttrGroup(attrs, record.id);
    const editedId = edited?.entityId === record.id ? edited.attrId : undefined;
    const known = computed.get(record.id);
    if (
      known &&
      known.record === record &&
      known.group === group &&
      known.viewMode === viewMode &&
      known.editedId === editedId
    ) {
      return known.size;
    }
    const size = sizeOfNode(record, group?.items, viewMode, editedId);
    computed.set(record.id, { record, group, viewMode, editedId, size });
    return size;
  };

  return (input) => {
    const { nodes, state } = input;
    const next = new Map<string, Shown>();
    for (const record of nodes) {
      if (next.has(record.id)) continue;
      const draft = state.drafts.get(record.id);
      const position = draft?.position ?? record.position ?? { x: 0, y: 0 };
      const selected = state.selectedNodes.has(record.id);
      const isFitted = isEntity(record) && record.data.sizeMode === 'fit';
      const natural = sizeFor(record, input);
      const fitted = isFitted ? state.fittedWidths.get(record.id) : undefined;
      const size = draft?.size ?? (fitted ? { width: fitted, height: natural.height } : natural);
      const before = shown.get(record.id);
      if (
        before &&
        before.record === record &&
        before.position === position &&
        before.selected === selected &&
        before.size.width === size.width &&
        before.size.height === size.height
      ) {
        next.set(record.id, before);
        continue;
      }
      const node: Node = {
        id: record.id,
        type: record.type,
        data: record.data,
        zIndex: layerOf(record),
        position,
        selected,
        measured: size,
        height: size.height,
        // Its text decides how wide a fitted box is.
        width: isFitted ? undefined : size.width,
        handles: isEntity(record) ? handlesFor(size) : NO_HANDLES,
      };
      next.set(record.id, { record, position, size, selected, node });
    }
    shown = next;
    const nextList = Array.from(next.values(), (entry) => entry.node);
    if (nextList.length !== list.length || nextList.some((node, i) => node !== list[i])) list = nextList;
    return list;
  };
}

interface ShownLine {
  plain?: Edge;
  selected?: Edge;
}

const lines = new WeakMap<DiagramEdge, ShownLine>();

/**
 * The line as the canvas takes it; the same record gives the same object. Its class is given whole, since the
 * usual one keeps the view from being dragged by a line, and in a dense diagram lines are everywhere.
 */
export function forCanvas(edge: DiagramEdge, isSelected: boolean, ariaLabel?: string): Edge {
  const known = lines.get(edge) ?? {};
  const key = isSelected ? 'selected' : 'plain';
  let line = known[key];
  if (!line || line.ariaLabel !== ariaLabel) {
    line = {
      ...edge,
      type: 'custom',
      selected: isSelected,
      ariaLabel,
      sourceHandle: existingHandle('source', edge.sourceHandle),
      targetHandle: existingHandle('target', edge.targetHandle),
      domAttributes: { className: `react-flow__edge selectable ${isSelected ? 'selected' : ''}` } as object,
    };
    lines.set(edge, { ...known, [key]: line });
  }
  return line;
}
