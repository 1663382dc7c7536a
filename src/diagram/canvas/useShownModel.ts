import { getViewportForBounds, type ReactFlowInstance } from '@xyflow/react';
import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { EventBus } from '@/core/bus/EventBus';
import { useEvent } from '@/core/bus/useEvent';
import { activeModel, useAppSelector } from '@/core/state/store';
import { localStorageService } from '@/core/storage/localStorageService';
import { logError } from '@/core/support/logging';
import { whenLeaving } from '@/core/support/whenLeaving';
import { commitDrafts } from '@/diagram/moving/drafts';
import { cancelGroupEdit } from '@/diagram/relationships/groupEdit';
import { forgetQuestions } from '@/diagram/selection/deletion';
import { setSelectionMode } from '@/diagram/selection/selection';
import { canvasState } from '@/diagram/view/canvasState';
import { hasJumpedTo } from '@/diagram/view/wantedPlace';
import { editOpenModel } from '@/editing/editModel';
import { boundsOf } from '@/model/layout/area';
import { sizeOfNode } from '@/model/layout/boxSize';
import { openingViewport } from '@/model/layout/viewport';
import type { DiagramNode, Viewport } from '@/model/records/nodes';
import { LEAST_ZOOM, WHOLE_DIAGRAM } from './CanvasCorners';
import { flushCanvas, shownKeyOf } from './flush';

/** An empty diagram doesn't take over how far the last one was zoomed. */
const ACTUAL_SIZE = { x: 0, y: 0, zoom: 1 };

/** The view of all boxes. The canvas could fit them itself, but only after it has shown them elsewhere. */
function wholeIn({ clientWidth, clientHeight }: HTMLElement, nodes: DiagramNode[]): Viewport {
  const corners = nodes.flatMap((node) => {
    const { width, height } = { ...sizeOfNode(node), ...node.measured };
    return [node.position, { x: node.position.x + width, y: node.position.y + height }];
  });
  const { left: x, top: y, right, bottom } = boundsOf(corners);
  const bounds = { x, y, width: right - x, height: bottom - y };
  return getViewportForBounds(bounds, clientWidth, clientHeight, LEAST_ZOOM, 1, WHOLE_DIAGRAM.padding);
}

/** A copy of a model has boxes with the same ids: a field left open would go on in the wrong one. */
function closeField(): void {
  const { activeElement } = document;
  if (activeElement instanceof HTMLElement && activeElement.closest('.react-flow')) activeElement.blur();
}

/** Moves the view to the place where a model opens, and writes the view back when others ask for the model. */
export function useShownModel(canvas: ReactFlowInstance, host: RefObject<HTMLElement | null>): void {
  const identity = useAppSelector((state) => shownKeyOf(state.base.common.modelInfo));
  const shown = useRef('');

  useLayoutEffect(() => {
    let isCurrent = true;
    commitDrafts((change) => editOpenModel(shown.current, change));
    canvasState.reset();
    setSelectionMode(null);
    forgetQuestions();
    cancelGroupEdit();
    const place = (remembered?: Parameters<typeof openingViewport>[2]) => {
      const { nodes, viewport, isSample } = activeModel();
      const opening = openingViewport(nodes, viewport, remembered);
      // Nobody has worked on a fresh sample yet: its first picture is the whole of it.
      const isFresh = isSample && !remembered && !Number.isFinite(viewport?.x);
      const view = isFresh && host.current ? wholeIn(host.current, nodes) : opening;
      void canvas.setViewport(view ?? ACTUAL_SIZE, { duration: 0 });
      shown.current = identity;
    };
    place();
    if (identity && !Number.isFinite(activeModel().viewport?.x)) {
      localStorageService
        .getViewport(identity)
        .then((remembered) => {
          if (isCurrent && remembered && !hasJumpedTo(activeModel().key)) place(remembered);
        })
        .catch((error: unknown) => logError('[DiagramMain] 뷰포트 복원 실패:', error));
    }
    return () => {
      isCurrent = false;
    };
  }, [canvas, host, identity]);

  // The page may be about to close: what only the canvas knows has to be in the model when it is saved, and
  // whoever saves it hears of the same event after this.
  useEffect(() => whenLeaving(() => EventBus.emit('FLOW-SAVE', { isClosing: true }), true), []);

  useEvent('FLOW-SAVE', (request) => {
    try {
      if (request?.isLeaving) closeField();
      flushCanvas(canvas, shown.current);
    } catch (error) {
      logError('[FLOW-SAVE]', error);
    }
    request?.resolve?.();
  });
}
