import type { ReactFlowInstance } from '@xyflow/react';
import { selectNodes } from '@/diagram/selection/selection';
import { pointToCentre } from '@/model/layout/viewport';

const FLIGHT_MS = 800;

const FIND_RETRIES = 5;
const FIND_DELAY_MS = 100;

type MenuTarget = string | { nodeId: string; attrIndex?: number };

/**
 * Selects a picked entity and moves the view to it, or to one of its rows. A model that was just switched may
 * need a moment.
 */
export function centreOn(canvas: ReactFlowInstance, target: MenuTarget, attempt = 0): void {
  const { nodeId, attrIndex } = typeof target === 'string' ? { nodeId: target } : target;
  const node = canvas.getInternalNode(nodeId);
  if (node) {
    selectNodes([nodeId]);
    const { width = 200, height = 100 } = node.measured;
    const { x, y } = pointToCentre(node.position, { width, height }, attrIndex);
    void canvas.setCenter(x, y, { zoom: 1, duration: FLIGHT_MS });
  } else if (attempt < FIND_RETRIES) {
    setTimeout(() => centreOn(canvas, target, attempt + 1), FIND_DELAY_MS);
  } else {
    console.warn(`Node with id ${nodeId} not found after ${attempt} retries`);
    void canvas.fitView({ duration: FLIGHT_MS, padding: 0.1 });
  }
}
