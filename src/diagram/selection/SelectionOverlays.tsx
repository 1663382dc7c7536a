import { type Node, useStore } from '@xyflow/react';
import { useAppSelector } from '@/core/state/store';
import { useCanvasState } from '@/diagram/view/canvasState';
import { AlignToolbar } from './AlignToolbar';
import { MoveHandle } from './MoveHandle';
import { SelectionPopup } from './SelectionPopup';

const POPUP_DISTANCE = 88;
const TOOLBAR_OFFSET = 280;

/** The floating tool for the selected boxes; which one depends on how they were selected. */
export function SelectionOverlays({ nodes }: { nodes: Node[] }) {
  const mode = useAppSelector((state) => state.base.common.selectionMode);
  const selectedIds = useCanvasState((state) => state.selectedNodes);
  const isSelecting = useStore((state) => state.userSelectionActive);
  const isShown = mode !== null && selectedIds.size > 0 && !isSelecting;
  // Only a tool on show has to follow the view.
  const [x, y, zoom] = useStore((state) => (isShown ? state.transform : undefined)) ?? [0, 0, 1];
  // A tool has to stay on a canvas that gets narrower.
  useStore((state) => isShown && state.width);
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
    const at = { ...middle, x: middle.x + TOOLBAR_OFFSET };
    return selected.length > 1 ? <AlignToolbar at={at} /> : null;
  }
  return <SelectionPopup at={{ ...middle, y: sum.top * zoom + y - POPUP_DISTANCE }} />;
}
