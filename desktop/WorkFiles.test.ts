import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { temporaryFolder } from '../test/temporaryFolder';
import { WorkFiles } from './WorkFiles';

vi.mock('node:fs', async (importOriginal) => {
  const fs = await importOriginal<typeof import('node:fs')>();
  return { ...fs, rmSync: vi.fn(fs.rmSync) };
});

test('a database that can never be opened again makes room for a new one, once it is copied', () => {
  const folder = temporaryFolder();
  const stored = join(folder, 'browser/Default/IndexedDB');
  const database = join(stored, 'page.leveldb');
  mkdirSync(database, { recursive: true });
  for (const name of ['MANIFEST-000007', 'log']) writeFileSync(join(database, name), '');
  writeFileSync(join(database, 'CURRENT'), 'MANIFEST-000007\n');
  const files = new WorkFiles(join(folder, 'browser'), folder);
  files.setAside();
  expect(existsSync(stored)).toBe(true);
  rmSync(join(database, 'MANIFEST-000007'));
  files.setAside();
  expect(existsSync(stored)).toBe(false);
  expect(existsSync(join(files.keep(), 'page.leveldb/log'))).toBe(true);
});

/** The stored work in a data folder of its own, and the host's look at it as a start has it. */
function storedWork(files: Record<string, string>) {
  const folder = temporaryFolder();
  const pathOf = (name: string) => join(folder, 'browser/Default/IndexedDB', name);
  const write = (name: string, content: string) => {
    mkdirSync(dirname(pathOf(name)), { recursive: true });
    writeFileSync(pathOf(name), content);
  };
  for (const [name, content] of Object.entries(files)) write(name, content);
  const start = () => {
    const work = new WorkFiles(join(folder, 'browser'), folder);
    work.setAside();
    return work;
  };
  const read = () =>
    Object.fromEntries(Object.keys(files).map((name) => [name, readFileSync(pathOf(name), 'utf8')]));
  return { folder, pathOf, write, start, read };
}

const FILES = { 'page.leveldb/7.log': '새것', 'page.leveldb/5.ldb': '옛것', 'page.blob/1/2': '큰 모델' };

test('a file that is lost or damaged between two starts is given back', () => {
  const { write, pathOf, start, read } = storedWork(FILES);
  start().keepForNextStart();
  rmSync(pathOf('page.blob/1/2'));
  rmSync(pathOf('page.leveldb/7.log'));
  write('page.leveldb/5.ldb', '??');
  start();
  expect(read()).toEqual(FILES);
});

test.each([
  { what: 'a new file', name: 'page.leveldb/8.log' },
  { what: 'a file that has grown', name: 'page.leveldb/7.log' },
])('$what tells of newer work, whose place no copy takes', ({ name }) => {
  const { write, pathOf, start } = storedWork(FILES);
  start().keepForNextStart();
  write(name, '오늘 한 일');
  start();
  expect(readFileSync(pathOf(name), 'utf8')).toBe('오늘 한 일');
});

test('a copy counts for one start only', () => {
  const { write, start, read } = storedWork(FILES);
  start().keepForNextStart();
  start();
  write('page.leveldb/7.log', '');
  start();
  expect(read()).toEqual({ ...FILES, 'page.leveldb/7.log': '' });
});

test('a copy that is locked holds up no end, and is never taken for that of a later start', () => {
  const { folder, write, start } = storedWork({ log: '어제' });
  const yesterday = start();
  const lock = vi.mocked(rmSync).mockImplementation(() => {
    throw new Error('EBUSY');
  });
  yesterday.keepForNextStart();
  write('log', '오늘');
  write('new', '');
  const today = start();
  expect(readFileSync(join(today.keep(), 'log'), 'utf8')).toBe('오늘');
  lock.mockRestore();
  today.keepForNextStart();
  expect(readdirSync(folder).filter((name) => name.startsWith('work'))).toEqual(['work-at-end']);
});
