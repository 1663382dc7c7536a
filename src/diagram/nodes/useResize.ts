/*
 * Turns a press on a grip into a live change of size. While the pointer moves, the size is only a
 * draft in the canvas state; on release the last size goes to `onEnd` and the draft is dropped.
 */
import { useStoreApi } from '@xyflow/react';
import type { MouseEvent } from 'react';
import { canvasState } from '@/diagram/view/canvasState';
import type { Size } from '@/model/records/nodes';
import { followPointer } from '@/ui/kit';

function showSize(id: string, size: Size | undefined): void {
  const drafts = new Map(canvasState.get().drafts);
  const { position } = drafts.get(id) ?? {};
  // A drafted position is kept; the entry goes only when neither is left.
  if (size || position) drafts.set(id, { position, size });
  else drafts.delete(id);
  canvasState.set({ drafts });
}

/** Lets a grip change the size of a box. The corner stays under the pointer at every zoom. */
export function useResize(id: string, size: Size, least: Size, onEnd: (size: Size) => void) {
  const api = useStoreApi();
  return (press: MouseEvent) => {
    press.preventDefault();
    press.stopPropagation();
    const zoom = api.getState().transform[2];
    let next = size;
    followPointer(
      ({ clientX, clientY }) => {
        // Pointer distances are screen pixels: at zoom 0.5, a move of 30 adds 60 to the width.
        next = {
          width: Math.round(Math.max(least.width, size.width + (clientX - press.clientX) / zoom)),
          height: Math.round(Math.max(least.height, size.height + (clientY - press.clientY) / zoom)),
        };
        showSize(id, next);
      },
      () => {
        // Compares identity: without a move `next` is still `size`.
        if (next !== size) onEnd(next);
        showSize(id, undefined);
      },
    );
  };
}
