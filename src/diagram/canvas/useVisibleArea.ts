import { type ReactFlowInstance, useStoreApi } from '@xyflow/react';
import { useEffect } from 'react';
import { showsArea } from '@/editing/visibleArea';

/** Lets new boxes appear where the user looks. */
export function useVisibleArea(canvas: ReactFlowInstance): void {
  const api = useStoreApi();
  useEffect(
    () =>
      showsArea(() => {
        const { width, height } = api.getState();
        const { x, y, zoom } = canvas.getViewport();
        return { left: -x / zoom, top: -y / zoom, right: (width - x) / zoom, bottom: (height - y) / zoom };
      }),
    [canvas, api],
  );
}
