/*
 * Checks that readLog and writeLog undo each other, and that an entry torn at any of several
 * places leaves those before and after it readable.
 */
import { expect, test } from 'vitest';
import { readLog, writeLog } from './databaseLog';

test('a log of the browser is read and written as it is', () => {
  const log = Buffer.from('e4d68eee100001010869 6462 5f63 6d7031020003020400'.replaceAll(' ', ''), 'hex');
  const { entries, isSound } = readLog(log);
  expect(isSound).toBe(true);
  expect(writeLog(entries)).toEqual(log);
});

test('what a full disk has cut off costs only itself, wherever it lies', () => {
  const entry = (size: number) => Buffer.alloc(size, `${size} 고객`);
  const read = (...parts: Buffer[]) => {
    const { entries, isSound } = readLog(Buffer.concat(parts));
    // An entry with altered content shows up as NaN, so a right length alone isn't enough.
    return { sizes: entries.map((each) => (each.equals(entry(each.length)) ? each.length : NaN)), isSound };
  };
  const before = [20, 40_000, 25_000];
  const after = [500, 33_000, 7];
  const sound = writeLog(before.map(entry));
  // `sound` ends at byte 65,048, 488 before the end of its block, so the first piece holds 481
  // bytes and the entry runs on through further blocks.
  const next = writeLog([entry(70_000)], sound.length);
  for (const size of [0, 1, 6, 7, 500, 529, 530, 536, 537, 33_000, next.length - 1]) {
    const torn = Buffer.concat([sound, next.subarray(0, size)]);
    const isSound = size === 0;
    expect(read(torn)).toEqual({ sizes: before, isSound });
    const rest = writeLog(after.map(entry), torn.length);
    expect(read(torn, rest)).toEqual({ sizes: [...before, ...after], isSound });
  }
});
