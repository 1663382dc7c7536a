import { type Edge, type ReactFlowInstance, useStoreApi } from '@xyflow/react';
import { type PointerEvent, useRef } from 'react';
import { canvasState } from '@/diagram/view/canvasState';
import { entityNear, lineNear } from './pointerTarget';

/** A line is hit from this far away, in pixels of the screen. */
const LINE_REACH = 8;

/** Notes the entity, and far away the line, that the pointer has come to. Returns what follows its movements. */
export function usePointerTarget(canvas: ReactFlowInstance, edges: Edge[], isFar: boolean) {
  const api = useStoreApi();
  const frame = useRef(0);
  return ({ clientX, clientY, buttons }: Pick<PointerEvent, 'clientX' | 'clientY' | 'buttons'>) => {
    if (frame.current || (buttons > 0 && !api.getState().connection.inProgress)) return;
    frame.current = requestAnimationFrame(() => {
      frame.current = 0;
      const point = canvas.screenToFlowPosition({ x: clientX, y: clientY }, { snapToGrid: false });
      const state = api.getState();
      const nearNode = entityNear(state, point);
      const reach = LINE_REACH / state.transform[2];
      const nearLine = isFar && !nearNode ? lineNear(edges, state.nodeLookup, point, reach) : undefined;
      const isNew = nearNode !== canvasState.get().nearNode;
      canvasState.set({ nearNode, nearLine });
      // The new handles come after the movement that called for them; a line being drawn has to meet them.
      if (isNew && state.connection.inProgress) {
        requestAnimationFrame(() =>
          document.dispatchEvent(new MouseEvent('mousemove', { clientX, clientY })),
        );
      }
    });
  };
}
