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

// Waits for what is just being written, or the next user would find it.
forgetBetweenUsers('old attribute batches', async () => {
  await moving;
  left = undefined;
});

/** Earlier versions kept attribute batches in the common record. They stay there until they are in their own store. */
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
