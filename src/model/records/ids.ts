import { customRandom } from 'nanoid';

/** Letters and digits only: ids are joined with "-" and "_" into line ids. */
const LETTERS = '0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz';

const pool = new Uint8Array(8192);
let used = pool.length;

/** A model that is read needs thousands of ids, and to ask the system for each takes long. */
function randomBytes(count: number): Uint8Array {
  if (used + count > pool.length) {
    crypto.getRandomValues(pool);
    used = 0;
  }
  used += count;
  return pool.subarray(used - count, used);
}

const generate = customRandom(LETTERS, 21, randomBytes);

export const randomId = (length?: number): string => generate(length);
