import { useStoreApi } from '@xyflow/react';
import { useCallback } from 'react';

const MARGIN = 40;

/** Moves the diagram up or down until an element of it is in view. */
export function useReveal(): (element: Element) => void {
  const api = useStoreApi();
  return useCallback(
    (element) => {
      const { domNode, panBy } = api.getState();
      const view = domNode?.getBoundingClientRect();
      if (!view) return;
      const { top, bottom } = element.getBoundingClientRect();
      const y = Math.max(0, view.top + MARGIN - top) + Math.min(0, view.bottom - MARGIN - bottom);
      if (y !== 0) void panBy({ x: 0, y });
    },
    [api],
  );
}
