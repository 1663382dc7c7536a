import { wait } from '@/core/support/wait';

/** A window that has just closed may need a moment to let go. */
const TRIES = 10;
const PAUSE_MS = 100;
const NAME = 'open-models';

let claim: Promise<boolean> | undefined;
let letGo = () => {};
/** Tells this window that another one has taken the models; open since it has released them itself. */
let others: BroadcastChannel | undefined;

/** Answers only when the browser has: on a busy machine that takes a while, and is no sign of another window. */
const askForLock = (): Promise<boolean> =>
  new Promise((resolve) => {
    const keep = (lock: Lock | null) => {
      resolve(!!lock);
      if (!lock) return;
      return new Promise<void>((release) => {
        letGo = release;
      });
    };
    navigator.locks.request(NAME, { ifAvailable: true }, keep).catch(() => resolve(false));
  });

async function keepAsking(): Promise<boolean> {
  for (let i = 0; i < TRIES; i++) {
    if (await askForLock()) {
      others?.close();
      const channel = new BroadcastChannel(NAME);
      channel.postMessage('taken');
      channel.close();
      return true;
    }
    await wait(PAUSE_MS);
  }
  claim = undefined;
  return false;
}

/**
 * Whether the open models on this machine are this window's to save: it keeps them until it closes, or its user has
 * left. To be asked before they are read, or another window could still change them.
 */
export function claimModels(): Promise<boolean> {
  claim ??= keepAsking();
  return claim;
}

/** The answer of `claimModels`, or the wait for it; undefined before it was asked and once it was refused. */
export const claimed = (): Promise<boolean> | undefined => claim;

/**
 * Leaves the models to the next window that asks. `onTaken` hears when one has: it may change them from then on. Who has
 * left them before may still name another hearer.
 */
export function releaseModels(onTaken = () => {}): void {
  if (claim) {
    letGo();
    claim = undefined;
    others?.close();
    others = new BroadcastChannel(NAME);
  }
  if (others) others.onmessage = onTaken;
}
