import { isSameWork } from '@/core/history/isSameWork';
import { keepers, listModels, modelAutosave, persistor } from '@/core/state/store';
import { historyDB } from '@/core/storage/historyDB';
import { modelDataDB } from '@/core/storage/modelDataDB';
import { wait } from '@/core/support/wait';
import { modelsToSave } from '@/editing/models';
import type { ModelRecord } from '@/model/records/model';

/** A window that has just closed may need a moment to let go. */
const TRIES = 10;
const PAUSE_MS = 100;
const NOTICE =
  'Kestrova가 다른 창에 이미 열려 있습니다. 이 창에서 바꾼 내용은 자동 저장되지 않으니 직접 저장해 주세요.';

let claim: Promise<boolean> | undefined;

/** Answers only when the browser has: on a busy machine that takes a while, and is no sign of another window. */
const askForLock = (): Promise<boolean> =>
  new Promise((resolve) => {
    const keep = (lock: Lock | null) => {
      resolve(!!lock);
      return lock && new Promise(() => {});
    };
    navigator.locks.request('open-models', { ifAvailable: true }, keep).catch(() => resolve(false));
  });

async function keepAsking(): Promise<boolean> {
  for (let i = 0; i < TRIES; i++) {
    if (await askForLock()) return true;
    await wait(PAUSE_MS);
  }
  return false;
}

/**
 * Whether the open models on this machine are this window's to save: it keeps them until it closes. To be
 * asked before they are read, or another window could still change them.
 */
export function claimModels(): Promise<boolean> {
  claim ??= keepAsking().then((isFirst) => {
    if (!isFirst) keepNothing();
    return isFirst;
  });
  return claim;
}

/** Two windows would overwrite each other's work: all but the first only read what is stored. */
function keepNothing(): void {
  modelAutosave.stop();
  persistor.leave(['daExtension']);
  for (const keeper of keepers.values()) keeper.stop();
  for (const database of [modelDataDB, historyDB]) database.stopWriting();
}

/** The models as this window has found them: the first window keeps those. */
let found: ModelRecord[] = [];

/** The browser asks before a window goes whose work nobody keeps. */
const holdBack = (event: Event) => {
  const isKept = (model: ModelRecord) =>
    found.some((before) => before.key === model.key && isSameWork(before, model));
  if (!modelsToSave().every(isKept)) event.preventDefault();
};

/** To be called once the models are open. Answers what to tell the user of a window that keeps nothing. */
export async function noticeOfSecondWindow(): Promise<string | null> {
  if (await claimModels()) return null;
  found = listModels();
  window.addEventListener('beforeunload', holdBack);
  return NOTICE;
}
