import type { ReactFlowInstance } from '@xyflow/react';
import { type RefObject, useEffect } from 'react';

/** The wheel scrolls while Alt (up and down) or Shift (sideways) is held; otherwise it zooms. */
export function useModifierWheel(canvas: ReactFlowInstance, host: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const element = host.current;
    if (!element) return;
    let frame = 0;
    const scroll = (event: WheelEvent) => {
      if (!event.altKey && !event.shiftKey) return;
      event.preventDefault();
      event.stopPropagation();
      // Some systems turn the wheel themselves while Shift is held.
      const amount = event.deltaY || event.deltaX;
      frame ||= requestAnimationFrame(() => {
        frame = 0;
        const { x, y, zoom } = canvas.getViewport();
        const next = event.altKey ? { x, y: y - amount, zoom } : { x: x - amount, y, zoom };
        void canvas.setViewport(next);
      });
    };
    const options = { passive: false, capture: true };
    element.addEventListener('wheel', scroll, options);
    return () => {
      element.removeEventListener('wheel', scroll, options);
      cancelAnimationFrame(frame);
    };
  }, [canvas, host]);
}

/** The wheel with Ctrl zooms the diagram, never the whole window. */
export function useWindowZoomGuard(): void {
  useEffect(() => {
    const guard = (event: WheelEvent) => {
      const isOnCanvas = event.target instanceof Element && event.target.closest('.react-flow');
      if ((event.ctrlKey || event.metaKey) && !isOnCanvas) event.preventDefault();
    };
    const options = { capture: true, passive: false };
    document.addEventListener('wheel', guard, options);
    return () => document.removeEventListener('wheel', guard, options);
  }, []);
}
