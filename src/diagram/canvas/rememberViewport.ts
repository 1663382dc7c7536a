import type { Viewport } from '@xyflow/react';
import { isUndoRedoInProgress } from '@/core/history/recording';
import { activeModel } from '@/core/state/store';
import { localStorageService } from '@/core/storage/localStorageService';
import { logError } from '@/core/support/logging';
import { shownKeyOf } from './flush';

const REST_MS = 500;

let timer: ReturnType<typeof setTimeout> | undefined;

/** Keeps the place where the user looks at the active model, once he has come to rest there. */
export function rememberViewport(viewport: Viewport): void {
  const identity = shownKeyOf(activeModel());
  if (isUndoRedoInProgress.current || !identity) return;
  clearTimeout(timer);
  timer = setTimeout(() => {
    localStorageService
      .setViewport(identity, viewport)
      .catch((error: unknown) => logError('[DiagramMain] 뷰포트 저장 실패:', error));
  }, REST_MS);
}
