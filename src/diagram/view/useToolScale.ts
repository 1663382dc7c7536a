import { useStore } from '@xyflow/react';

/** Below this zoom the buttons beside boxes and lines would be too small to hit, and stop shrinking. */
const LEAST_ZOOM = 0.8;

/** How much larger than the diagram its buttons are drawn. */
export const useToolScale = (): number =>
  useStore(({ transform: [, , zoom] }) => Math.max(1, Math.round((LEAST_ZOOM / zoom) * 10) / 10));
