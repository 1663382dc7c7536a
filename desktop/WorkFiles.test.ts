import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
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

test('a copy that is locked holds up no end, and is never taken for that of a later start', () => {
  const folder = temporaryFolder();
  const stored = join(folder, 'browser/Default/IndexedDB');
  mkdirSync(stored, { recursive: true });
  const start = (content: string) => {
    writeFileSync(join(stored, 'log'), content);
    const files = new WorkFiles(join(folder, 'browser'), folder);
    files.setAside();
    return files;
  };
  const yesterday = start('어제');
  const lock = vi.mocked(rmSync).mockImplementation(() => {
    throw new Error('EBUSY');
  });
  yesterday.forget();
  const today = start('오늘');
  expect(readFileSync(join(today.keep(), 'log'), 'utf8')).toBe('오늘');
  lock.mockRestore();
  today.forget();
  expect(existsSync(join(folder, 'work-before-start'))).toBe(false);
});
