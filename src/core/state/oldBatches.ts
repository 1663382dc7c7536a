import { forgetBetweenUsers } from '@/core/storage/forgetUser';
import { standardDB } from '@/core/storage/keyValueStore';
import { logWarn } from '@/core/support/logging';
import { isRecord } from '@/core/support/nested';

let left: unknown;
let moving: Promise<void> = Promise.resolve();

async function write(records: object): Promise<void> {
  try {
    const store = standardDB.store('attributeBatchWorkflow');
    const known = await store.keys();
    const missing = Object.entries(records).filter(([key]) => !known.includes(key));
    await store.setAll(missing.map(([key, record]) => [key, JSON.stringify(record)]));
    left = undefined;
  } catch (error) {
    logWarn('[AttributeBatch]', error);
  }
}

// What is just being written comes to its end first, or it would lie there for the next user.
forgetBetweenUsers('old attribute batches', async () => {
  await moving;
  left = undefined;
});

/** Attribute batches once stood in the common record. It keeps them until they are in a place of their own. */
export const oldBatches = {
  /** What the common record still has to keep. */
  get: () => left,
  move(stored: unknown): void {
    const records = isRecord(stored) && stored.attributeBatchWorkflow;
    if (!isRecord(records)) return;
    left = stored;
    moving = write(records);
  },
  whenMoved: () => moving,
};
