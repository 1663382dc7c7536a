import { useEffect, useRef } from 'react';
import { useEvent } from '@/core/bus/useEvent';
import { activeModel, useAppSelector } from '@/core/state/store';
import { logInfo } from '@/core/support/logging';
import { identityOf } from '@/model/records/model';
import { restoreHistory } from './historyStorage';
import { isUndoRedoInProgress, redo, undo, updateAvailability } from './recording';

/** Only what a held key repeats has to wait: each press counts, also while a large model is being drawn. */
function endWait({ repeat }: KeyboardEvent): void {
  if (!repeat) isUndoRedoInProgress.current = false;
}

/**
 * Answers the undo and redo commands and brings back the saved steps of each model that becomes active.
 * Mounted once, by the canvas; everybody else calls the functions of `recording`.
 */
export function useUndoRedo(): void {
  useEvent('UNDO-EVENT', undo);
  useEvent('REDO-EVENT', redo);
  useEffect(() => {
    window.addEventListener('keydown', endWait, true);
    return () => window.removeEventListener('keydown', endWait, true);
  }, []);

  const historyId = useAppSelector((state) => identityOf(state.base.common.modelInfo));
  const handled = useRef('');
  useEffect(() => {
    if (!historyId || historyId === handled.current) return;
    logInfo(`[Undo/Redo][모델감지] 모델 변경: ${handled.current} → ${historyId}`);
    handled.current = historyId;
    updateAvailability();
    void restoreHistory(historyId).then(() => {
      if (identityOf(activeModel()) === historyId) updateAvailability();
    });
  }, [historyId]);
}
