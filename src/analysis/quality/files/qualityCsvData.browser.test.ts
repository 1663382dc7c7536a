/*
 * Checks saving, loading, listing and deleting of CSV rows against the key-value store, which is
 * emptied before each test. Files have one column, so a piece holds 300,000 rows, and the large
 * counts are chosen to need several pieces.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { forgetUser } from '@/core/storage/forgetUser';
import { tarloweDB } from '@/core/storage/keyValueStore';
import {
  deleteQualityCsvData,
  getQualityRecentFiles,
  loadQualityCsvData,
  saveQualityCsvData,
} from './qualityCsvData';

const save = (fileName: string, rows: string[][]) =>
  saveQualityCsvData(
    {
      id: `${fileName}-7`,
      fileName,
      fileSize: 7,
      encoding: 'UTF-8',
      hasHeaderLine: true,
      rowLimit: null,
      columns: [],
      headerRow: ['a'],
    },
    rows,
  );
const rowsOf = (count: number) => Array.from({ length: count }, (_, i) => [`${i}`]);
const namesOf = async () => (await getQualityRecentFiles()).map(({ fileName }) => fileName);
/**
 * A record's key is the file's id and a piece's key has a line break and number behind it, so both
 * come down to the id.
 */
const storedKeys = async () =>
  (await tarloweDB.store('quality-csv-data').entries()).map(([key]) => key.split('\n')[0]);

beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue();
  return tarloweDB.clear();
});

test('rows of any number come back, as many as wanted, and give way to newer ones', async () => {
  await save('a.csv', rowsOf(700_000));
  // 650,000 rows need all three pieces, and the last is used only in part.
  const data = await loadQualityCsvData('a.csv-7', 650_000);
  expect([data?.rows.length, data?.rows.at(-1), data?.rowCount]).toEqual([650_000, ['649999'], 700_000]);
  await save('a.csv', rowsOf(2));
  expect((await loadQualityCsvData('a.csv-7', 9))?.rows).toEqual([['0'], ['1']]);
  // One record and one piece: the two further pieces of the longer file must be gone.
  expect(await storedKeys()).toHaveLength(2);
});

test('the last five files are kept, whole', async () => {
  // Saves started together still run in order. The second "1" moves that file up, so "6" pushes
  // out "2".
  await Promise.all(['1', '2', '3', '4', '5', '1', '6'].map((name) => save(name, rowsOf(1))));
  expect(await namesOf()).toEqual(['6', '1', '5', '4', '3']);
  expect(new Set(await storedKeys()).size).toBe(5);
  await deleteQualityCsvData('5-7');
  expect(await namesOf()).toEqual(['6', '1', '4', '3']);
  expect(await loadQualityCsvData('5-7', 1)).toBeUndefined();
});

test('what can not be stored leaves the old rows as they were', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  await save('a.csv', [['old']]);
  // A function can't be stored, and it stands in the second piece, after a first one that is fine.
  const broken = [...rowsOf(400_000), [(() => {}) as unknown as string]];
  expect(await save('a.csv', broken)).toBe(false);
  expect((await loadQualityCsvData('a.csv-7', 9))?.rows).toEqual([['old']]);
});

test('a file that is just being stored is not there for the next user', async () => {
  // Not awaited, so that forgetting the user meets a save still under way.
  const saving = save('급여.csv', rowsOf(400_000));
  await forgetUser();
  await saving;
  expect([await namesOf(), await storedKeys()]).toEqual([[], []]);
});
