import { type Node, useStore } from '@xyflow/react';
import { useAppSelector } from '@/core/state/store';
import { useCanvasState } from '@/diagram/view/canvasState';
import { AlignToolbar } from './AlignToolbar';
import { MoveHandle } from './MoveHandle';
import { SelectionPopup } from './SelectionPopup';

const POPUP_HALF_WIDTH = 292;
const POPUP_DISTANCE = 88;
const POPUP_MIN_TOP = 40;
const TOOLBAR_OFFSET = 280;
const TOOLBAR_HALF_WIDTH = 140;

/** The middle nearest to `x` at which a tool lies wholly on the canvas. */
const within = (x: number, width: number, halfWidth: number): number =>
  Math.max(halfWidth, Math.min(x, width - halfWidth));

/** The floating tool for the selected boxes; which one depends on how they were selected. */
export function SelectionOverlays({ nodes }: { nodes: Node[] }) {
  const mode = useAppSelector((state) => state.base.common.selectionMode);
  const selectedIds = useCanvasState((state) => state.selectedNodes);
  const isSelecting = useStore((state) => state.userSelectionActive);
  const isShown = mode !== null && selectedIds.size > 0 && !isSelecting;
  // Only a tool on show has to follow the view.
  const [x, y, zoom] = useStore((state) => (isShown ? state.transform : undefined)) ?? [0, 0, 1];
  const width = useStore((state) => state.width);
  const selected = isShown ? nodes.filter((node) => node.selected) : [];
  if (selected.length === 0) return null;

  const sum = { x: 0, y: 0, top: Number.POSITIVE_INFINITY };
  for (const { position, measured } of selected) {
    sum.x += position.x + (measured?.width ?? 0) / 2;
    sum.y += position.y + (measured?.height ?? 0) / 2;
    sum.top = Math.min(sum.top, position.y);
  }
  const middle = { x: (sum.x / selected.length) * zoom + x, y: (sum.y / selected.length) * zoom + y };
  if (mode === 'move') return <MoveHandle at={middle} />;
  if (mode === 'align') {
    const at = { ...middle, x: within(middle.x + TOOLBAR_OFFSET, width, TOOLBAR_HALF_WIDTH) };
    return selected.length > 1 ? <AlignToolbar at={at} /> : null;
  }
  const at = {
    x: within(middle.x, width, POPUP_HALF_WIDTH),
    y: Math.max(POPUP_MIN_TOP, sum.top * zoom + y - POPUP_DISTANCE),
  };
  return <SelectionPopup at={at} />;
}
