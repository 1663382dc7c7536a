/** One frame at 60 Hz has 16.7 ms; the rest is for drawing it. */
const SLICE_MS = 12;

let sliceBegan = 0;

/** One channel for all who wait: to clear away a thousand of them makes the page stand still. */
const { port1, port2 } = new MessageChannel();
const waiting: (() => void)[] = [];
port1.onmessage = () => waiting.shift()?.();

/** Comes back after the page has drawn and answered the user. Timers would sleep up to a second behind other windows. */
export function giveWay(): Promise<void> {
  return new Promise((resolve) => {
    waiting.push(resolve);
    port2.postMessage(undefined);
  });
}

/**
 * Await it every few hundred rows of long work: it gives way to the page once a slice of time is used up, and
 * throws as soon as the work is called off. All work of the page shares one slice.
 */
export async function breathe(signal?: AbortSignal): Promise<void> {
  signal?.throwIfAborted();
  if (performance.now() - sliceBegan < SLICE_MS) return;
  await giveWay();
  sliceBegan = performance.now();
  signal?.throwIfAborted();
}

const ROWS_AT_ONCE = 200;

/** The same as `rows.map(turn)` for any number of rows: the page stays alive meanwhile. */
export async function mapGently<Row, Result>(
  rows: Row[],
  turn: (row: Row) => Result,
  breatheNow: () => Promise<void>,
): Promise<Result[]> {
  const results: Result[] = [];
  for (const [i, row] of rows.entries()) {
    if (i % ROWS_AT_ONCE === 0) await breatheNow();
    results.push(turn(row));
  }
  return results;
}
