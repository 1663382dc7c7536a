import type { ReactFlowInstance } from '@xyflow/react';
import { commonActions } from '@/core/state/commonSlice';
import { focusModel } from '@/core/state/focusModel';
import { activeModel, store } from '@/core/state/store';
import { commitDrafts, commitDraftsSoon, moveNodes, shiftNodes } from '@/diagram/moving/drafts';
import { canvasState } from '@/diagram/view/canvasState';
import { closeLineMenu } from '@/diagram/view/lineMenu';
import { editModel, inOneStep } from '@/editing/editModel';
import { type Alignment, alignNodes, layOutInRows, type PlacedBox } from '@/model/layout/alignNodes';
import { sizeOfNode } from '@/model/layout/boxSize';
import { visibleParts } from '@/model/layout/shownParts';
import { findAttrGroup, findNode } from '@/model/records/lookups';
import { type DiagramNode, isEntity, type Point, type Size } from '@/model/records/nodes';
import { confirmNodeDelete, deleteLines } from './deletion';

type Canvas = Pick<ReactFlowInstance, 'getInternalNode'>;

export const setSelectionMode = (mode: 'align' | 'copy' | 'move' | null) =>
  store.dispatch(commonActions.setSelectionMode(mode));

export function clearAllSelection(): void {
  canvasState.set({ selectedNodes: new Set(), selectedEdges: new Set() });
  setSelectionMode(null);
  closeLineMenu();
  focusModel();
}

/** Boxes are selected now: the keys are theirs, and no longer those of the attribute in focus. */
export function leaveAttribute(): void {
  if (store.getState().base.common.focusInfo.focusArea === 'property') focusModel();
}

/** Selects what is on show: what the user doesn't see is not his to delete. */
export function selectAllElements(): void {
  const { nodes, edges } = activeModel();
  const visible = visibleParts(nodes, edges, store.getState().base.common.diagramMode);
  if (visible.nodes.length === 0) return;
  leaveAttribute();
  canvasState.set({
    selectedNodes: new Set(visible.nodes.map((node) => node.id)),
    selectedEdges: new Set(visible.edges.map((edge) => edge.id)),
  });
}

/** A click on one of several selected boxes means that one; with Ctrl held it joins or leaves the others. */
export function selectClicked(event: { ctrlKey: boolean; metaKey: boolean }, id: string): void {
  if (event.ctrlKey || event.metaKey) return;
  if (canvasState.get().selectedNodes.size > 1) selectNodes([id]);
  setSelectionMode(null);
}

export const selectNodes = (ids: Iterable<string>): void =>
  canvasState.set({ selectedNodes: new Set(ids), selectedEdges: new Set() });

/** The size of a box as drawn, else what the caller takes for granted. */
const sizeOf = (canvas: Canvas, id: string, fallback: Size): Size => {
  const { width, height } = canvas.getInternalNode(id)?.measured ?? {};
  return { width: width || fallback.width, height: height || fallback.height };
};

function selectedBoxes(canvas: Canvas, fallback: Size, isWanted = (_node: DiagramNode) => true): PlacedBox[] {
  commitDrafts();
  const { selectedNodes } = canvasState.get();
  return activeModel()
    .nodes.filter((node) => selectedNodes.has(node.id) && isWanted(node))
    .map(({ id, position }) => ({ id, ...position, ...sizeOf(canvas, id, fallback) }));
}

export function alignSelection(canvas: Canvas, kind: Alignment): void {
  const places = alignNodes(selectedBoxes(canvas, { width: 200, height: 100 }), kind);
  if (places.size > 0) writePlaces(places);
}

function writePlaces(places: ReadonlyMap<string, Point>, change = (node: DiagramNode) => node): void {
  editModel((model) =>
    moveNodes(
      model,
      model.nodes.map((node) => {
        const position = places.get(node.id);
        const next = change(node);
        const isThere = !position || (position.x === node.position.x && position.y === node.position.y);
        return isThere ? next : { ...next, position };
      }),
    ),
  );
}

/** Makes the selected entities fit their attributes, or all of them usual again, and puts them into rows. */
export function toggleSelectedEntitySizeMode(canvas: Canvas): void {
  const before = selectedBoxes(canvas, { width: 180, height: 200 }, isEntity);
  if (before.length === 0) return;
  setSelectionMode(null);
  const { nodes, attrs } = activeModel();
  const { viewMode } = store.getState().base.common;
  const chosen = before.flatMap((box) => findNode(nodes, box.id) ?? []);
  const sizeMode = chosen.every((node) => node.data.sizeMode === 'fit') ? 'default' : 'fit';
  const changed = new Map(
    chosen.map((node) => [node.id, { ...node, data: { ...node.data, sizeMode } } as DiagramNode]),
  );
  const places = layOutInRows(before, (id) =>
    sizeOfNode(changed.get(id) as DiagramNode, findAttrGroup(attrs, id)?.items, viewMode),
  );
  writePlaces(places, (node) => changed.get(node.id) ?? node);
}

export const ARROW_COMMIT_DELAY_MS = 200;

/** Moves the selected boxes; a burst of such moves is written once. */
export function moveSelectedNodes(dx: number, dy: number): void {
  const { selectedNodes } = canvasState.get();
  if (selectedNodes.size === 0) return;
  shiftNodes(selectedNodes, dx, dy);
  commitDraftsSoon(ARROW_COMMIT_DELAY_MS);
}

/** Asks before selected boxes go; selected lines that don't go with a box go as lines do, once that is answered. */
export function deleteSelection(): void {
  const { selectedEdges, selectedNodes } = canvasState.get();
  const { nodes, edges } = activeModel();
  const lineIds = edges
    .filter(
      ({ id, source, target }) =>
        selectedEdges.has(id) && !selectedNodes.has(source) && !selectedNodes.has(target),
    )
    .map((edge) => edge.id);
  // An undo may have taken selected boxes away.
  const ids = [...selectedNodes].filter((id) => findNode(nodes, id));
  if (ids.length > 0) confirmNodeDelete(ids, lineIds);
  else inOneStep(() => deleteLines(lineIds));
}
