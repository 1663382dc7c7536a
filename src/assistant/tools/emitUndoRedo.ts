import { EventBus } from '@/core/bus/EventBus';
import type { AppEvents } from '@/core/bus/events';
import { redo, undo } from '@/core/history/recording';
import { openQuestion } from '@/editing/questions';

/**
 * Takes back the newest step, or does it again, and tells which one it was. Not while a question is open: its answer is
 * meant for the model as it is.
 */
export async function emitUndoRedo(kind: 'undo' | 'redo') {
  if (openQuestion()) return { success: false, actionDescription: null, isAsking: true };
  let applied: AppEvents['UNDO-REDO-APPLIED'][0] | undefined;
  const note = (step: typeof applied) => {
    applied = step;
  };
  EventBus.on('UNDO-REDO-APPLIED', note);
  if (kind === 'undo') undo();
  else redo();
  EventBus.off('UNDO-REDO-APPLIED', note);
  return { success: !!applied, actionDescription: applied?.action ?? null };
}
