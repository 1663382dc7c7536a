import type { ReactFlowInstance } from '@xyflow/react';
import { useEffect, useLayoutEffect, useRef } from 'react';
import { EventBus } from '@/core/bus/EventBus';
import { useEvent } from '@/core/bus/useEvent';
import { activeModel, useAppSelector } from '@/core/state/store';
import { localStorageService } from '@/core/storage/localStorageService';
import { logError } from '@/core/support/logging';
import { openingViewport } from '@/model/layout/viewport';
import { WHOLE_DIAGRAM } from './CanvasCorners';
import { canvasState } from './canvasState';
import { forgetQuestions } from './deletion';
import { commitDraftsTo } from './drafts';
import { flushCanvas, identityOf } from './flush';
import { setSelectionMode } from './selection';

/** An empty diagram doesn't take over how far the last one was zoomed. */
const ACTUAL_SIZE = { x: 0, y: 0, zoom: 1 };

/** A copy of a model has boxes with the same ids: a field left open would go on in the wrong one. */
function closeField(): void {
  const { activeElement } = document;
  if (activeElement instanceof HTMLElement && activeElement.closest('.react-flow')) activeElement.blur();
}

/** Moves the view to the place where a model opens, and writes the view back when others ask for the model. */
export function useShownModel(canvas: ReactFlowInstance): void {
  const identity = useAppSelector((state) => identityOf(state.base.common.modelInfo));
  const shown = useRef('');

  useLayoutEffect(() => {
    let isCurrent = true;
    commitDraftsTo(shown.current);
    canvasState.reset();
    setSelectionMode(null);
    forgetQuestions();
    const place = (remembered?: Parameters<typeof openingViewport>[2]) => {
      const { nodes, viewport, isSample } = activeModel();
      const opening = openingViewport(nodes, viewport, remembered);
      // Nobody has worked on a fresh sample yet: its first picture is the whole of it.
      if (isSample && !remembered && !Number.isFinite(viewport?.x))
        void canvas.fitView({ ...WHOLE_DIAGRAM, maxZoom: 1 });
      else void canvas.setViewport(opening ?? ACTUAL_SIZE, { duration: 0 });
      shown.current = identity;
    };
    place();
    if (identity && !Number.isFinite(activeModel().viewport?.x)) {
      localStorageService.getViewport(identity).then(
        (remembered) => isCurrent && remembered && place(remembered),
        (error: unknown) => logError('[DiagramMain] 뷰포트 복원 실패:', error),
      );
    }
    return () => {
      isCurrent = false;
    };
  }, [canvas, identity]);

  // The page may be about to close: what only the canvas knows has to be in the model when it is saved, and
  // whoever saves it hears of the same event after this.
  useEffect(() => {
    const flush = () => {
      if (document.visibilityState === 'hidden') EventBus.emit('FLOW-SAVE');
    };
    document.addEventListener('visibilitychange', flush, true);
    return () => document.removeEventListener('visibilitychange', flush, true);
  }, []);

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
