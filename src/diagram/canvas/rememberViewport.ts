import type { Viewport } from '@xyflow/react';
import { isUndoRedoInProgress } from '@/core/history/recording';
import { activeModel } from '@/core/state/store';
import { saveViewport } from '@/core/storage/viewports';
import { shownKeyOf } from './flush';

const REST_MS = 500;

let timer: ReturnType<typeof setTimeout> | undefined;

/** Keeps the place where the user looks at the active model, once he has come to rest there. */
export function rememberViewport(viewport: Viewport): void {
  const identity = shownKeyOf(activeModel());
  if (isUndoRedoInProgress.current || !identity) return;
  clearTimeout(timer);
  timer = setTimeout(() => void saveViewport(identity, viewport), REST_MS);
}
