/*
 * Runs MapKeeper against a disk that is a plain Map, to show what survives from one page to the
 * next. Each `openPage` makes a keeper with an empty state of its own while `disk` is shared, so a
 * second call stands for loading the page again. Changes go in through `change`, reach the disk by
 * `flush` or by the keeper's own timer, and are checked there or in a later page's state. `isOff`,
 * `isFull` and `lost` make the disk fail, and `beforeEach` sets them back.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { EventBus } from '@/core/bus/EventBus';
import type { KeyValueStore } from './keyValueStore';
import { MapKeeper } from './MapKeeper';

type Entries = Record<string, unknown>;

const disk = new Map<string, unknown>();
/** Keys of records whose file is gone, with what the browser answers. */
const lost = new Map<string, () => unknown>();
let isOff = false;
let isFull = false;
const set = vi.fn(async (key: string, value: unknown) => {
  if (isFull) throw new DOMException('', 'QuotaExceededError');
  disk.set(key, value);
});
const records = {
  set,
  delete: async (key: string) => void disk.delete(key),
  clear: async () => disk.clear(),
  keys: async () => {
    if (isOff) throw new Error('off');
    return [...disk.keys()];
  },
  // A lost record is still listed by `keys`: its name is found, and only its content fails.
  get: async (key: string) => {
    const answer = lost.get(key);
    return answer ? answer() : disk.get(key);
  },
} as unknown as KeyValueStore;

function openPage() {
  let state: Entries = {};
  const listeners: (() => void)[] = [];
  const change = (next: Entries) => {
    state = next;
    for (const listener of listeners) listener();
  };
  const keeper = new MapKeeper<Entries>({
    store: {
      getState: () => state,
      subscribe: (listener) => {
        listeners.push(listener);
        return () => {};
      },
    },
    records,
    select: (entries) => entries,
    restore: (entries) => change({ ...entries, ...state }),
    failure: '저장하지 못했습니다.',
    damage: '읽지 못했습니다.',
  });
  return { keeper, change, get: () => state };
}

beforeEach(() => {
  disk.clear();
  lost.clear();
  isOff = isFull = false;
  set.mockClear();
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.spyOn(console, 'warn').mockReturnValue();
});

// The first flush writes `a` and `b`. In the second, `a` is still the same object and is passed
// over, `c` is written, and `b` goes by `delete`, which `set` doesn't count: three writes.
test('only what changed is written, and the next page finds all of it', async () => {
  const first = openPage();
  await first.keeper.start();
  const a = { words: ['고객'] };
  first.change({ a, b: 1 });
  await first.keeper.flush();
  first.change({ a, c: 2 });
  await first.keeper.flush();
  expect(set.mock.calls.map(([key]) => key)).toEqual(['a', 'b', 'c']);

  disk.set('damaged', '{"words":[');
  const second = openPage();
  await second.keeper.start();
  expect(second.get()).toEqual({ a, c: 2 });
  await second.keeper.flush();
  expect(set).toHaveBeenCalledTimes(3);
});

test('a name of several lines is found again as it was', async () => {
  const { keeper, change } = openPage();
  await keeper.start();
  // One key is the first line of the other, so a name cut at its line break would make them one.
  change({ 'project_영업\n2024': 1, project_영업: 2 });
  await keeper.flush();
  const next = openPage();
  await next.keeper.start();
  expect(next.get()).toEqual({ 'project_영업\n2024': 1, project_영업: 2 });
});

const fail = () => {
  throw new DOMException('', 'NotReadableError');
};
test.each([
  { file: 'lost', answer: fail },
  { file: 'damaged', answer: () => null },
])(
  'a record whose file is $file costs itself only, and new work under its key leaves it as it is',
  async ({ answer }) => {
    disk.set('a', '"old"').set('b', '1');
    lost.set('a', answer);
    const told = vi.fn();
    EventBus.on('SHOW-MSG', told);
    const first = openPage();
    expect(await first.keeper.start()).toBe(true);
    expect(first.get()).toEqual({ b: 1 });
    first.change({ a: 'new', b: 1 });
    await first.keeper.flush();
    expect(disk.get('a')).toBe('"old"');

    // Whether it can be read again or not, the newest counts, and goes on in its own place.
    for (const work of ['newer', 'newest']) {
      // The first turn opens while `a` is still unreadable, the second after `lost.clear()`, when
      // the old record can be read again beside its successor.
      const next = openPage();
      await next.keeper.start();
      next.change({ ...next.get(), a: work });
      await next.keeper.flush();
      lost.clear();
    }
    // What has a readable successor is nobody's concern any more.
    expect(told).toHaveBeenCalledExactlyOnceWith('읽지 못했습니다.', 'warning');
    const last = openPage();
    await last.keeper.start();
    // Three records for two entries: `b`, the old `a`, and a single successor that took "new",
    // "newer" and "newest" in turn.
    expect([last.get(), disk.get('a'), disk.size]).toEqual([{ a: 'newest', b: 1 }, '"old"', 3]);
    last.change({ b: 1 });
    await last.keeper.flush();
    expect([...disk]).toEqual([['b', '1']]);
  },
);

test('while nothing can be read nothing is written or called gone, and the next opening finds all', async () => {
  disk.set('a', '"old"');
  isOff = true;
  const { keeper, change, get } = openPage();
  expect(await keeper.start()).toBe(false);
  expect(await keeper.mayHoldAny()).toBe(true);
  change({ a: 'new', b: 1 });
  await keeper.flush();
  expect([...disk]).toEqual([['a', '"old"']]);
  isOff = false;
  // `a` leaves the state before anything was read, so this is no deletion and the stored entry
  // still comes back.
  change({ b: 1 });
  expect(await keeper.start()).toBe(true);
  expect(get()).toEqual({ a: 'old', b: 1 });
});

test('a failure that lasts is told once for its record, and keeps no other from being written', async () => {
  const { keeper, change } = openPage();
  const told = vi.fn();
  EventBus.on('SHOW-MSG', told);
  await keeper.start();
  // No JSON can hold it.
  const odd = { count: 1n };
  change({ a: odd, b: 1 });
  await keeper.flush();
  change({ a: odd, b: 2 });
  // `flush` has already left the string "1" here. Only a Blob shows that the later write by `save`
  // came through, after it had tried `a` again in vain.
  await expect.poll(() => disk.get('b')).toBeInstanceOf(Blob);
  expect(told).toHaveBeenCalledExactlyOnceWith('저장하지 못했습니다.', 'warning');
  change({ a: 1, b: 2 });
  await expect.poll(() => disk.get('a')).toBeDefined();
  // Writing 1 took `a` off the list of failures, so the same object failing again is news and is
  // told a second time.
  change({ a: odd, b: 2 });
  await keeper.flush();
  expect(told).toHaveBeenCalledTimes(2);
});

test('the browser asks before work goes that a full disk refuses, until there is room and half a minute is over', async () => {
  vi.useFakeTimers();
  const page = new EventTarget();
  vi.stubGlobal('window', page);
  const isAsked = () => !page.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  const { keeper, change } = openPage();
  // Registered before `start`, so it runs before the keeper's own listener. By then `write` has
  // noted the entry as written although the retry is still under way, and only `failed` tells that
  // the disk refused it.
  page.addEventListener('beforeunload', () => void keeper.flush());
  await keeper.start();
  isFull = true;
  change({ a: 1 });
  await vi.advanceTimersByTimeAsync(2000);
  expect(isAsked()).toBe(true);
  await vi.advanceTimersByTimeAsync(2000);
  change({});
  expect(isAsked()).toBe(false);
  change({ a: 2 });
  await vi.advanceTimersByTimeAsync(2000);

  isFull = false;
  await vi.advanceTimersByTimeAsync(31_000);
  expect([disk.size, isAsked()]).toEqual([1, false]);
});

test('what was forgotten while it was being read does not come back', async () => {
  disk.set('a', '1');
  const { keeper, get } = openPage();
  const reading = keeper.start();
  // `forget` raises the round while the read is under way, and `read` then keeps what it found out
  // of the state.
  await keeper.forget();
  await reading;
  expect([get(), disk.size]).toEqual([{}, 0]);
});

test('a long entry is written as it stood, but never over what a closing page has written since', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const { keeper, change } = openPage();
  await keeper.start();
  const words = Array.from({ length: 1201 }, (_, i) => ({ word: `단어 ${i}`, name: undefined }));
  // JSON drops `undefined`, keeps `null` and escapes the quote; the Blob has to agree with
  // `JSON.stringify` in each of these.
  const record = { words, note: '"', gone: undefined, none: null };
  change({ a: record, b: 1 });
  vi.advanceTimersByTime(1000);
  vi.useRealTimers();
  change({ a: record, b: 2 });
  await vi.waitFor(() => expect(disk.has('a')).toBe(true));
  expect(await (disk.get('a') as Blob).text()).toBe(JSON.stringify(record));
  const next = openPage();
  await next.keeper.start();
  expect(next.get().a).toEqual(JSON.parse(JSON.stringify(record)));

  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // This save is still turning the long entry into text when the flush below overtakes it with
  // "new". It then finds `written` changed and drops its text; the wait of 50 ms gives a late
  // write time to show.
  change({ a: { ...record, note: 'old' } });
  vi.advanceTimersByTime(2000);
  vi.useRealTimers();
  change({ a: 'new' });
  await keeper.flush();
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect([...disk]).toEqual([['a', '"new"']]);
});
