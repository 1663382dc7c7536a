/*
 * Plays starts and ends of the host over real files in temporary folders. `storedWork` lays out
 * the files, each call of its `start` is one more start, and `keepForNextStart` is a proper end
 * that leaves a copy behind; in between, a test loses, damages or adds files. The calls that
 * change the disk go through a guard that asks `disk.refuses`, a state shared by all tests and
 * reset after each.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { temporaryFolder } from '../test/temporaryFolder';
import { writeLog } from './databaseLog';
import { WorkFiles } from './WorkFiles';

/** What changes a disk, and which changes this one refuses at the moment. */
const disk = vi.hoisted(() => {
  // A full disk refuses these, while renaming and removing still work.
  const needsRoom = ['copyFileSync', 'linkSync', 'mkdirSync', 'writeFileSync'];
  return {
    needsRoom,
    changes: [...needsRoom, 'renameSync', 'rmSync'],
    // Tests replace this function, and the guard looks it up at each call, so a change takes
    // effect at once.
    refuses: (_change: string): boolean => false,
  };
});
afterEach(() => {
  disk.refuses = () => false;
});

// Vitest runs this before the imports, which is why `disk` has to be hoisted as well. The tests'
// own calls pass the guard too, so they must prepare their files while nothing they need is
// refused.
vi.mock('node:fs', async (importOriginal) => {
  const fs = await importOriginal<Record<string, (...values: unknown[]) => unknown>>();
  const guard = (change: string) => (from: unknown, to: unknown, options: unknown) => {
    if (!disk.refuses(change)) return fs[change]?.(from, to, options);
    // A copy that finds no room has emptied its target.
    if (change === 'copyFileSync') fs.writeFileSync?.(to, '');
    throw new Error(`${change}: refused`);
  };
  return { ...fs, ...Object.fromEntries(disk.changes.map((change) => [change, guard(change)])) };
});

/** The stored work in a data folder of its own, and the host's look at it as a start has it. */
function storedWork(files: Record<string, string>) {
  const folder = temporaryFolder();
  const profile = join(folder, 'browser');
  // An empty name gives the database folder itself.
  const pathOf = (name: string) => join(profile, 'Default/IndexedDB', name);
  const write = (name: string, content: string) => {
    mkdirSync(dirname(pathOf(name)), { recursive: true });
    writeFileSync(pathOf(name), content);
  };
  for (const [name, content] of Object.entries(files)) write(name, content);
  // A new object each time: nothing but the files passes from one start to the next.
  const start = () => {
    const work = new WorkFiles(profile, folder, { warn: () => {} });
    work.prepare();
    return work;
  };
  // Throws when one of the first files is missing, but doesn't see files added later.
  const read = () =>
    Object.fromEntries(Object.keys(files).map((name) => [name, readFileSync(pathOf(name), 'utf8')]));
  return { folder, profile, pathOf, write, start, read };
}

const FILES = { 'page.leveldb/7.ldb': '새것', 'page.leveldb/5.ldb': '옛것', 'page.blob/1/2': '큰 모델' };

test('a database that can never be opened again makes room for a new one, and is kept', () => {
  // CURRENT names a manifest that isn't there, and without it the database can't be opened.
  const { pathOf, start } = storedWork({
    'page.leveldb/CURRENT': 'MANIFEST-000007\n',
    'page.leveldb/log': '',
  });
  const work = start();
  expect(existsSync(pathOf(''))).toBe(false);
  expect(existsSync(join(work.keep(), 'page.leveldb/log'))).toBe(true);
});

test('a log that a full disk has cut off is mended, and waits unchanged where that needs more room', () => {
  const { write, pathOf, start } = storedWork({});
  const log = 'page.leveldb/000003.log';
  write(log, '');
  const [first, second] = [Buffer.from('고객'), Buffer.from('주문')];
  // The second record breaks off after 9 bytes.
  const torn = Buffer.concat([writeLog([first]), writeLog([second]).subarray(0, 9)]);
  writeFileSync(pathOf(log), torn);
  const startWithoutRoom = () => {
    disk.refuses = (change) => disk.needsRoom.includes(change);
    try {
      start();
    } finally {
      disk.refuses = () => false;
    }
  };
  startWithoutRoom();
  // Cutting off the torn end takes no new room, so this works even on a full disk.
  expect(readFileSync(pathOf(log))).toEqual(writeLog([first]));

  // A whole record now follows the torn one, and cutting the end off would lose it. The start
  // without room must therefore fail and leave the log alone; the next one brings out both
  // records.
  writeFileSync(pathOf(log), Buffer.concat([torn, writeLog([second], torn.length)]));
  expect(startWithoutRoom).toThrow('디스크 공간을 확인하고 다시 시작하세요');
  start();
  expect(readFileSync(pathOf(log))).toEqual(writeLog([first, second]));
});

test('what is lost or damaged between two starts is given back, and what was found is kept', () => {
  const { write, pathOf, start, read } = storedWork(FILES);
  start().keepForNextStart();
  rmSync(pathOf('page.blob/1/2'));
  rmSync(pathOf('page.leveldb/7.ldb'));
  write('page.leveldb/5.ldb', '??');
  const work = start();
  expect(read()).toEqual(FILES);
  // The damaged file was put aside before the copy took its place.
  expect(readFileSync(join(work.keep(), 'page.leveldb/5.ldb'), 'utf8')).toBe('??');

  work.keepForNextStart();
  rmSync(pathOf(''), { recursive: true });
  start();
  expect(read()).toEqual(FILES);
});

test('what was kept comes back when the user moves it to its place, whatever was stored since', () => {
  const { write, pathOf, start, read } = storedWork(FILES);
  const work = start();
  const place = work.keep();
  write('page.leveldb/5.ldb', '그동안 한 일');
  write('page.leveldb/7.ldb', '그동안 한 일');
  // This copy holds the later, longer contents. Beside it the files moved back look cut short, yet
  // they must win.
  work.keepForNextStart();
  rmSync(pathOf(''), { recursive: true });
  renameSync(place, pathOf(''));
  start();
  expect(read()).toEqual(FILES);
});

test('an emptied folder is told of, but neither a first start nor work that is given back', () => {
  const { pathOf, start, profile, folder } = storedWork(FILES);
  start().keepForNextStart();
  // Unlike `start`, this hands on the answer of `prepare`: false tells of an emptied folder.
  const prepare = () => new WorkFiles(profile, folder, { warn: () => {} }).prepare();
  const empty = () => {
    rmSync(pathOf(''), { recursive: true });
    mkdirSync(pathOf(''));
  };
  // The copy fills the folder again, so there is nothing to tell.
  empty();
  expect(prepare()).toBe(true);
  // The start before has used up the copy, so the folder stays empty.
  empty();
  expect(prepare()).toBe(false);
  // With no folder at all it looks like a first start.
  rmSync(pathOf(''), { recursive: true });
  expect(prepare()).toBe(true);
});

test.each([
  { what: 'a new file', name: 'page.leveldb/8.ldb' },
  { what: 'a file that has grown', name: 'page.leveldb/7.ldb' },
])('$what tells of newer work, whose place no copy takes', ({ name }) => {
  const { write, pathOf, start } = storedWork(FILES);
  start().keepForNextStart();
  write(name, '오늘 한 일');
  start();
  expect(readFileSync(pathOf(name), 'utf8')).toBe('오늘 한 일');
});

// Six zero bytes are as long as the two syllables of `7.ldb`, 3 bytes each in UTF-8, so the size
// doesn't give the damage away.
test.each([
  { what: 'is damaged', name: 'work-at-end/page.leveldb/7.ldb', content: '\0'.repeat(6) },
  { what: 'has half a checksum', name: 'work-at-end.sha256', content: '0f' },
  { what: 'has none', name: 'work-at-end.sha256', content: undefined },
])('a copy that $what takes the place of nothing', ({ name, content }) => {
  const { folder, write, start, read } = storedWork(FILES);
  start().keepForNextStart();
  // Removed first, so that the content goes into a new file; writing into a hard link would change
  // the stored file as well.
  rmSync(join(folder, name));
  if (content !== undefined) writeFileSync(join(folder, name), content);
  write('page.leveldb/5.ldb', '??');
  start();
  // The copy of `5.ldb` was intact in each case and still isn't used: a copy counts as a whole or
  // not at all.
  expect(read()).toEqual({ ...FILES, 'page.leveldb/5.ldb': '??' });
});

test('a copy counts for one start only, also when the user has deleted what it was made of', () => {
  const { folder, profile, write, start, read } = storedWork(FILES);
  start().keepForNextStart();
  start();
  // An emptied file looks like damage, which the first copy would undo if it still counted.
  write('page.leveldb/7.ldb', '');
  start().keepForNextStart();
  expect(read()).toEqual({ ...FILES, 'page.leveldb/7.ldb': '' });

  rmSync(profile, { recursive: true });
  start();
  expect(readdirSync(folder)).toEqual([]);
});

test.each([
  { what: 'a full disk', refused: disk.needsRoom },
  { what: 'a kill', refused: disk.changes },
  { what: 'a lock', refused: disk.changes, isShort: true },
])('$what at any step of a start or an end costs nothing that is stored', ({ refused, isShort }) => {
  let isReached = true;
  // Each round begins with fresh files and refuses one step later, until a round ends without
  // reaching a refusal.
  for (let step = 0; isReached; step += 1) {
    const { write, start, read } = storedWork(FILES);
    start().keepForNextStart();
    // Gives the start something to mend, so that the refusals also fall into the mending.
    write('page.leveldb/5.ldb', '??');
    let done = 0;
    isReached = false;
    disk.refuses = (change) => {
      // With `step` at 2 the first two changes pass and the third is refused, as are those after
      // it; a short lock refuses only that one.
      if (!refused.includes(change) || done++ < step || (isShort && isReached)) return false;
      isReached = true;
      return true;
    };
    try {
      start().keepForNextStart();
    } catch {
      // The program goes on without a copy, or is no more.
    }
    disk.refuses = () => false;
    // An undisturbed start must bring everything back, wherever the one before broke off.
    start();
    expect(read()).toEqual(FILES);
  }
});

test('a copy that is locked holds up no end, and is never taken for that of a later start', () => {
  const { folder, write, start } = storedWork({ log: '어제' });
  const yesterday = start();
  // The copy can be written but not removed, now or at the next start.
  disk.refuses = (change) => change === 'rmSync';
  yesterday.keepForNextStart();
  write('log', '오늘');
  // Both contents of `log` are 6 bytes long, so it is this file that tells of newer work.
  write('new', '');
  const today = start();
  expect(readFileSync(join(today.keep(), 'log'), 'utf8')).toBe('오늘');
  disk.refuses = () => false;
  today.keepForNextStart();
  // With the lock gone, the next end also clears away what the locked one had to leave.
  expect(readdirSync(folder).filter((name) => name.startsWith('work-before'))).toEqual([]);
});
