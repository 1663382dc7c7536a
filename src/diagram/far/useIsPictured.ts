import { useStore } from '@xyflow/react';
import { useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { useCanvasState } from '@/diagram/view/canvasState';
import { FAR_ZOOM } from './farBoxes';

/** What may be put on the page in one frame; the browser needs the rest of it to lay out and paint. */
const PORTION_MS = 5;

const waiting = new Set<() => void>();
let frame = 0;

function showSome(): void {
  const end = performance.now() + PORTION_MS;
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
export function useIsFar(): boolean {
  const isCapturing = useCanvasState((state) => state.captured !== undefined);
  return useStore((state) => state.transform[2] < FAR_ZOOM) && !isCapturing;
}

/**
 * Whether what asks is left to the far picture. Boxes go into it and come back a few at a time, and the lines of
 * the canvas after them: all at once would hold up the zooming.
 */
export function useIsPictured(): boolean {
  const isFar = useStore((state) => state.transform[2] < FAR_ZOOM);
  const isCapturing = useCanvasState((state) => state.captured !== undefined);
  const [isPictured, setPictured] = useState(isFar);
  useEffect(() => {
    if (isFar !== isPictured) return waitForTurn(() => setPictured(isFar));
  }, [isFar, isPictured]);
  return isPictured && !isCapturing;
}
