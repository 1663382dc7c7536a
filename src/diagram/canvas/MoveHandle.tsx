/*
 * Lets the user drag all selected boxes by one knob. Pressing it records the pointer and the
 * position of each selected box, moving it places drafts at a distance from that record, and
 * letting go commits them. The record in `start` also marks whether a drag is under way.
 */
import { useReactFlow } from '@xyflow/react';
import { Move, X } from 'lucide-react';
import { type PointerEvent, useRef } from 'react';
import { activeModel } from '@/core/state/store';
import type { Point } from '@/model/records/nodes';
import { canvasState } from './canvasState';
import { commitDrafts, holdDrafts, placeNodes } from './drafts';
import { SelectionTool } from './SelectionTool';
import { clearAllSelection } from './selection';

/** A knob that moves the whole selection, for boxes too small or too crowded to take hold of. */
export function MoveHandle({ at }: { at: Point }) {
  const { getZoom } = useReactFlow();
  const start = useRef<{ pointer: Point; boxes: [string, Point][] }>(undefined);

  const begin = (event: PointerEvent<HTMLButtonElement>) => {
    event.preventDefault();
    // With the pointer captured, moves keep arriving here after it has left the knob.
    event.currentTarget.setPointerCapture(event.pointerId);
    // Committed before the positions are read, so that the drag starts from the model as it stands
    // after earlier drafts.
    commitDrafts();
    const { selectedNodes } = canvasState.get();
    start.current = {
      pointer: { x: event.clientX, y: event.clientY },
      boxes: activeModel()
        .nodes.filter((node) => selectedNodes.has(node.id))
        .map((node) => [node.id, node.position]),
    };
  };
  const move = (event: PointerEvent) => {
    if (!start.current) return;
    const { pointer, boxes } = start.current;
    // Pointer distances are screen pixels and positions are canvas units: 30 pixels at zoom 0.5
    // move a box by 60. A zoom of 0 falls back to 1 to keep the division finite.
    const zoom = getZoom() || 1;
    const dx = (event.clientX - pointer.x) / zoom;
    const dy = (event.clientY - pointer.y) / zoom;
    holdDrafts();
    placeNodes(boxes.map(([id, { x, y }]) => [id, { x: x + dx, y: y + dy }] as const));
  };
  const end = () => {
    if (start.current) commitDrafts();
    // Emptied after the commit, so later hover moves do nothing.
    start.current = undefined;
  };

  return (
    <SelectionTool at={at} className="move-handle">
      <button
        type="button"
        className="move-handle-knob"
        title="잡고 드래그하면 선택 엔터티가 함께 이동합니다"
        aria-label="선택 이동"
        onPointerDown={begin}
        onPointerMove={move}
        onPointerUp={end}
        onPointerCancel={end}
      >
        <Move size={28} aria-hidden />
      </button>
      <button
        type="button"
        className="move-handle-close"
        title="이동 모드 종료 (Esc)"
        aria-label="이동 모드 종료"
        onClick={clearAllSelection}
      >
        <X size={14} aria-hidden />
      </button>
    </SelectionTool>
  );
}
