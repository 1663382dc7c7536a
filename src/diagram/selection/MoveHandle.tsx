/*
 * Draws a knob that drags the selected boxes together, and a button that clears the selection and
 * so ends the mode. A press starts the tracking, each pointer move shifts the drafts by one step,
 * and the end of the drag commits them.
 */
import { useReactFlow } from '@xyflow/react';
import { Move, X } from 'lucide-react';
import type { MouseEvent } from 'react';
import { commitDrafts, shiftNodes } from '@/diagram/moving/drafts';
import { canvasState } from '@/diagram/view/canvasState';
import type { Point } from '@/model/records/nodes';
import { followPointer } from '@/ui/kit';
import { SelectionTool } from './SelectionTool';
import { clearAllSelection } from './selection';

/** A knob that moves the whole selection, for boxes too small or too crowded to take hold of. */
export function MoveHandle({ at }: { at: Point }) {
  const { getZoom } = useReactFlow();
  const begin = (press: MouseEvent) => {
    press.preventDefault();
    // Writes earlier drafts first, such as arrow key moves still waiting for their delayed commit,
    // so that they don't mix with this drag.
    commitDrafts();
    let { clientX: x, clientY: y } = press;
    followPointer(
      ({ clientX, clientY }) => {
        // Pointer steps are in screen pixels, positions in canvas units: at zoom 0.5, a step of 10
        // pixels shifts the boxes by 20.
        const zoom = getZoom();
        shiftNodes(canvasState.get().selectedNodes, (clientX - x) / zoom, (clientY - y) / zoom);
        // The next step counts from here; otherwise each move would add the whole distance again.
        [x, y] = [clientX, clientY];
      },
      () => commitDrafts(),
    );
  };

  return (
    <SelectionTool at={at} className="move-handle">
      <button
        type="button"
        className="move-handle-knob"
        title="잡고 드래그하면 선택 엔터티가 함께 이동합니다"
        aria-label="선택 이동"
        onMouseDown={begin}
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
