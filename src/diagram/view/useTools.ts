import { type ReactFlowState, useStore, useStoreApi } from '@xyflow/react';
import { type CSSProperties, type RefObject, useLayoutEffect, useRef } from 'react';
import type { Point } from '@/model/records/nodes';
import { canvasArea } from './canvasArea';
import { shiftIntoView } from './shiftIntoView';

/** Below this zoom the buttons beside boxes and lines would be too small to hit, and stop shrinking. */
const LEAST_ZOOM = 0.8;
const scaleOf = ({ transform: [, , zoom] }: ReactFlowState): number =>
  Math.max(1, Math.round((LEAST_ZOOM / zoom) * 10) / 10);

/**
 * For buttons that float beside a part of the diagram, which `besideWhat` selects: they are never too small and
 * never outside the canvas.
 */
export function useTools<Tools extends HTMLElement>(
  besideWhat: string,
): { ref: RefObject<Tools | null>; style: CSSProperties } {
  const ref = useRef<Tools>(null);
  const scale = useStore(scaleOf);
  const api = useStoreApi();

  useLayoutEffect(() => {
    let frame = 0;
    let shift: Point = { x: 0, y: 0 };
    const place = () => {
      frame = 0;
      const { domNode, transform } = api.getState();
      const { current: tools } = ref;
      const box = tools?.closest(besideWhat)?.getBoundingClientRect();
      if (!tools || !box || !domNode) return;
      const zoom = transform[2];
      const { left, top, right, bottom } = tools.getBoundingClientRect();
      const [x, y] = [shift.x * zoom, shift.y * zoom];
      const own = { left: left - x, right: right - x, top: top - y, bottom: bottom - y };
      const wanted = shiftIntoView(own, box, canvasArea(domNode), zoom);
      shift = { x: wanted.x / zoom, y: wanted.y / zoom };
      tools.style.translate = `${shift.x}px ${shift.y}px`;
    };
    place();
    // Once the frame has everything in its new place.
    const unsubscribe = api.subscribe(() => {
      frame ||= requestAnimationFrame(place);
    });
    // Those of a line are hidden while the view moves, and have no place until they are back.
    const shown = new ResizeObserver(place);
    if (ref.current) shown.observe(ref.current);
    return () => {
      shown.disconnect();
      unsubscribe();
      cancelAnimationFrame(frame);
    };
  }, [api, besideWhat]);

  return { ref, style: { scale } };
}
