import { EventBus } from '@/core/bus/EventBus';
import { flushHistorySaves } from '@/core/history/historyStorage';
import { modelAutosave, store } from '@/core/state/store';
import { leaveWork } from './leftWork';
import { askToSignIn } from './signOut';

let ending: Promise<void> | undefined;

async function keepWorkAndLeave(): Promise<void> {
  const { userId } = store.getState().auth.user;
  // What is typed in a field that is still open belongs to the work.
  EventBus.emit('FLOW-SAVE', { isLeaving: true });
  await Promise.all([modelAutosave.flush(), flushHistorySaves()]);
  // Nobody waits for the disk: he may have signed in again already, or another user.
  if (store.getState().auth.user.userId !== userId) return;
  leaveWork();
  askToSignIn();
}

/**
 * The way out when the server knows the user no longer: writes his models and undo steps to this machine, where he
 * finds them once he is back, and leads to the sign-in page.
 */
export function endSession(): Promise<void> {
  ending ??= keepWorkAndLeave().finally(() => {
    ending = undefined;
  });
  return ending;
}
