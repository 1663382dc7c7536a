import { EventBus } from '@/core/bus/EventBus';
import { flushHistorySaves } from '@/core/history/historyStorage';
import { keepers, leaveSaving, listModels, modelAutosave, store } from '@/core/state/store';
import { modelDataDB } from '@/core/storage/modelDataDB';
import { claimed, releaseModels } from '@/core/storage/modelsLock';
import { sendAway } from '@/core/storage/owner';
import { holdsWork, leaveWork, ownRecords } from './leftWork';
import { askToSignIn } from './signOut';

let ending: Promise<void> | undefined;

async function keepWorkAndLeave(): Promise<void> {
  const { userId } = store.getState().auth.user;
  // What is typed in a field that is still open belongs to the work.
  EventBus.emit('FLOW-SAVE', { isLeaving: true });
  const writing = [...keepers.values()].map((keeper) => keeper.flush());
  await Promise.all([modelAutosave.flush(), flushHistorySaves(), claimed(), ...writing]);
  // Nobody waits for the disk: he may have signed in again already, or another user.
  if (store.getState().auth.user.userId !== userId) return;

  const savesNothing = modelDataDB.isReadOnly;
  const open = store.getState().base.common.modelDataRestored ? listModels() : [];
  const models = (savesNothing ? open : modelAutosave.unsavedModels).map(modelAutosave.toSave);
  // Where the start has failed, what was left before still waits.
  if (open.length > 0) leaveWork(models, savesNothing);
  const isAllKept = !holdsWork() && ownRecords().length === 0;
  askToSignIn();
  if (!savesNothing) {
    // Once another window has the models it may change them: this one must not go on with its old copies.
    releaseModels(() => (isAllKept ? sendAway('session-ended') : leaveSaving()));
  } else if (isAllKept) sendAway('session-ended');
}

/**
 * The way out when the server knows the user no longer: writes his models and undo steps to this machine, where he
 * finds them once he is back, and leads to the sign-in page. From then on another window may save them.
 */
export function endSession(): Promise<void> {
  ending ??= keepWorkAndLeave().finally(() => {
    ending = undefined;
  });
  return ending;
}
