import { beforeEach, expect, test, vi } from 'vitest';
import { EventBus } from '@/core/bus/EventBus';
import type { KeyValueStore } from './keyValueStore';
import { MapKeeper } from './MapKeeper';

type Entries = Record<string, unknown>;

const disk = new Map<string, unknown>();
const set = vi.fn(async (key: string, value: unknown) => void disk.set(key, value));
const records = {
  set,
  delete: async (key: string) => void disk.delete(key),
  clear: async () => disk.clear(),
  entries: async () => [...disk],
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
  });
  return { keeper, change, get: () => state };
}

beforeEach(() => {
  disk.clear();
  set.mockClear();
  vi.spyOn(console, 'warn').mockReturnValue();
});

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

test('a write that failed is told once and tried again with the next change', async () => {
  const { keeper, change } = openPage();
  const told = vi.fn();
  EventBus.on('SHOW-MSG', told);
  await keeper.start();
  set.mockRejectedValueOnce(new Error('full'));
  change({ a: 1 });
  await keeper.flush();
  change({ a: 1, b: 2 });
  await keeper.flush();
  expect([...disk]).toEqual([
    ['a', '1'],
    ['b', '2'],
  ]);
  expect(told).toHaveBeenCalledExactlyOnceWith('저장하지 못했습니다.', 'warning');
});

test('what was forgotten while it was being read does not come back', async () => {
  disk.set('a', '1');
  const { keeper, get } = openPage();
  const reading = keeper.start();
  await keeper.forget();
  await reading;
  expect([get(), disk.size]).toEqual([{}, 0]);
});

test('a long entry is written as it stood, but never over what a closing page has written since', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const { keeper, change } = openPage();
  await keeper.start();
  const words = Array.from({ length: 1201 }, (_, i) => ({ word: `단어 ${i}`, name: undefined }));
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
  change({ a: { ...record, note: 'old' } });
  vi.advanceTimersByTime(2000);
  vi.useRealTimers();
  change({ a: 'new' });
  await keeper.flush();
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect([...disk]).toEqual([['a', '"new"']]);
});
