/*
 * Stores the viewport of each model in local storage shortly after a movement ends, and flies to
 * entities picked in a menu. Both go through the hook: the menu event leads to centreOn, and the
 * returned handler has to be attached to the canvas's end of movement.
 */
import type { ReactFlowInstance, Viewport } from '@xyflow/react';
import { useCallback, useEffect, useRef } from 'react';
import { useEvent } from '@/core/bus/useEvent';
import { isUndoRedoInProgress } from '@/core/history/recording';
import { activeModel } from '@/core/state/store';
import { localStorageService } from '@/core/storage/localStorageService';
import { pointToCentre } from '@/model/layout/viewport';
import { identityOf } from './flush';
import { selectNodes } from './selection';

const VIEWPORT_DELAY_MS = 500;
const FLIGHT_MS = 800;

const FIND_RETRIES = 5;
const FIND_DELAY_MS = 100;

/**
 * A plain string is a node id and means the whole entity, without a row.
 */
type MenuTarget = string | { nodeId: string; attrIndex?: number };

/** Selects a picked entity and moves the view to it or to one of its rows. A model that was just switched may need a moment. */
function centreOn(canvas: ReactFlowInstance, target: MenuTarget, attempt = 0): void {
  const { nodeId, attrIndex } = typeof target === 'string' ? { nodeId: target } : target;
  const node = canvas.getInternalNode(nodeId);
  if (node) {
    selectNodes([nodeId]);
    const { width = 200, height = 100 } = node.measured;
    const { x, y } = pointToCentre(node.position, { width, height }, attrIndex);
    void canvas.setCenter(x, y, { zoom: 1, duration: FLIGHT_MS });
  } else if (attempt < FIND_RETRIES) {
    // With 5 retries of 100 ms the node is looked up six times within about half a second, before
    // the view falls back to the whole diagram.
    setTimeout(() => centreOn(canvas, target, attempt + 1), FIND_DELAY_MS);
  } else {
    console.warn(`Node with id ${nodeId} not found after ${attempt} retries`);
    void canvas.fitView({ duration: FLIGHT_MS, padding: 0.1 });
  }
}

/** Remembers where the user looks at each model, and brings picked entities into view. */
export function useViewportMemory(canvas: ReactFlowInstance) {
  useEvent('NODE_SELECTED_FROM_MENU', (target) => centreOn(canvas, target));

  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  const handleMoveEnd = useCallback((_event: unknown, viewport: Viewport) => {
    // The identity is taken now and not when the timer fires, so a switch of models during the
    // delay can't file this view under the other model.
    const identity = identityOf(activeModel());
    // Leaving before clearTimeout keeps an earlier write that is still waiting.
    if (isUndoRedoInProgress.current || !identity || !viewport) return;
    clearTimeout(timer.current);
    timer.current = setTimeout(
      () => void localStorageService.setViewport(identity, viewport),
      VIEWPORT_DELAY_MS,
    );
  }, []);
  return { handleMoveEnd };
}
