import { useStore } from '@xyflow/react';
import { useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { canvasState } from '@/diagram/view/canvasState';
import { FAR_ZOOM } from './farBoxes';

/** How long a frame may put boxes on the page; the browser needs the rest of it to lay out and paint. */
const PORTION_MS = 5;
/** Less while the view moves, since all that is on it is painted anew. */
const PORTION_IN_MOVEMENT_MS = 2;

const waiting = new Set<() => void>();
let frame = 0;

function showSome(): void {
  const { isViewportMoving } = canvasState.get();
  const end = performance.now() + (isViewportMoving ? PORTION_IN_MOVEMENT_MS : PORTION_MS);
  for (const show of waiting) {
    waiting.delete(show);
    flushSync(show);
    if (performance.now() >= end) break;
  }
  frame = waiting.size > 0 ? requestAnimationFrame(showSome) : 0;
}

/** Calls `show` when its turn has come. The returned function gives the turn up. */
function waitForTurn(show: () => void): () => void {
  waiting.add(show);
  if (!frame) frame = requestAnimationFrame(showSome);
  return () => waiting.delete(show);
}

/** Whether the far picture is on show. */
export const useIsFar = (): boolean => useStore((state) => state.transform[2] < FAR_ZOOM);

/** A box in the far picture, one that is an empty frame until its turn comes, or one that is all there. */
type Presence = 'pictured' | 'coming' | 'here';

/**
 * How a box is shown. Boxes go into the far picture and leave it a few at a time, and so do those that a moving
 * view uncovers: all at once would hold up the movement.
 */
export function usePresence(): Presence {
  const isFar = useIsFar();
  const [presence, setPresence] = useState<Presence>(() => {
    if (isFar) return 'pictured';
    return canvasState.get().isViewportMoving ? 'coming' : 'here';
  });
  const wanted = isFar ? 'pictured' : 'here';
  useEffect(() => {
    if (presence !== wanted) return waitForTurn(() => setPresence(wanted));
  }, [presence, wanted]);
  return presence;
}
