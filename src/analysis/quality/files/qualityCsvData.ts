import { forgetBetweenUsers } from '@/core/storage/forgetUser';
import { tarloweDB } from '@/core/storage/keyValueStore';
import { logError, logInfo } from '@/core/support/logging';
import { isRecord } from '@/core/support/nested';
import { Queue } from '@/core/support/queue';
import type { RecentCsvFile, StoredCsvData, SurveyColumn } from './records';

const dataStore = tarloweDB.store('quality-csv-data');
const recentStore = tarloweDB.store('quality-recent-files');

const MOST_FILES = 5;
/** How many cells are written or read at a time, so that the page doesn't stand still. */
const CELLS_PER_PIECE = 300_000;

/** The key under which a file is kept: the same file again takes the place of what it was. */
export const qualityCsvDataId = ({
  name,
  size,
  lastModified,
}: Pick<File, 'name' | 'size' | 'lastModified'>): string => `${name}-${size}-${lastModified}`;

const rowsPerPiece = (colCount: number) => Math.ceil(CELLS_PER_PIECE / Math.max(colCount, 1));

/** The keys of the pieces that hold the rows of a file, or as many of them as are wanted. */
function pieceKeys(record: StoredCsvData | undefined, mostRows = Number.POSITIVE_INFINITY): string[] {
  if (!record) return [];
  const length = Math.ceil(Math.min(record.rowCount, mostRows) / rowsPerPiece(record.colCount));
  return Array.from({ length }, (_, piece) => `${record.id}\n${piece}`);
}

/** Changes wait for each other, since each one reads before it writes. */
const changes = new Queue();

/** Does some work once the changes before it are done. What fails is logged and gives nothing. */
const inTurn = <Result>(failure: string, work: () => Promise<Result>): Promise<Result | undefined> =>
  changes.run(work).catch((error: unknown) => {
    logError(failure, error);
    return undefined;
  });

// What is just being written comes to its end first, or it would lie there for the next user.
forgetBetweenUsers('quality files', async () => {
  await changes.whenDone;
  await Promise.all([dataStore.clear(), recentStore.clear()]);
});

const readRecord = async (id: string) => {
  const record = await dataStore.get(id);
  return isRecord(record) ? (record as unknown as StoredCsvData) : undefined;
};

async function readRecent(): Promise<RecentCsvFile[]> {
  const list = await recentStore.get('recentFiles');
  return Array.isArray(list) ? list : [];
}

async function remove(id: string): Promise<void> {
  const keys = pieceKeys(await readRecord(id));
  await dataStore.setAll([id, ...keys].map((key) => [key, undefined]));
}

/** Puts a file at the head of the list. What falls off its end is deleted. */
async function addRecent({ headerRow: _headerRow, ...file }: StoredCsvData): Promise<void> {
  const list = [file, ...(await readRecent()).filter(({ id }) => id !== file.id)];
  await recentStore.set('recentFiles', list.slice(0, MOST_FILES));
  for (const { id } of list.slice(MOST_FILES)) await remove(id);
}

type NewCsvData = Omit<StoredCsvData, 'rowCount' | 'colCount' | 'savedAt'>;

/**
 * Keeps the rows of a file in place of those it had. They lie in the local database and never in the store: a file may
 * have any size. False when there is no room for them.
 */
export async function saveQualityCsvData(data: NewCsvData, rows: string[][]): Promise<boolean> {
  const record: StoredCsvData = {
    ...data,
    rowCount: rows.length,
    colCount: data.headerRow.length,
    savedAt: new Date().toISOString(),
  };
  const { id } = record;
  function* pieces(oldKeys: string[]): Generator<[string, unknown]> {
    const keys = pieceKeys(record);
    const size = rowsPerPiece(record.colCount);
    for (const [piece, key] of keys.entries()) yield [key, rows.slice(piece * size, (piece + 1) * size)];
    for (const key of oldKeys.slice(keys.length)) yield [key, undefined];
    yield [id, record];
  }
  const isSaved = await inTurn('CSV 데이터 저장 실패:', async () => {
    await dataStore.setAll(pieces(pieceKeys(await readRecord(id))));
    await addRecent(record);
    logInfo(`CSV 데이터 저장 완료: ${data.fileName} (${rows.length}건)`);
    return true;
  });
  return isSaved ?? false;
}

/** Notes what the user surveys of a file. True when its rows are still kept. */
export const saveQualityColumns = (id: string, columns: SurveyColumn[]) =>
  inTurn('CSV 데이터 저장 실패:', async () => {
    const old = await readRecord(id);
    if (!old) return false;
    const record = { ...old, columns, savedAt: new Date().toISOString() };
    await dataStore.set(id, record);
    await addRecent(record);
    return true;
  });

/** Forgets a file. */
export const deleteQualityCsvData = (id: string) =>
  inTurn('CSV 데이터 삭제 실패:', async () => {
    const list = await readRecent();
    if (list.some((file) => file.id === id)) {
      await recentStore.set(
        'recentFiles',
        list.filter((file) => file.id !== id),
      );
    }
    await remove(id);
  });

/** A kept file with its first rows. Nothing when it isn't there any more. */
export const loadQualityCsvData = (id: string, mostRows: number) =>
  inTurn('CSV 데이터 로드 실패:', async () => {
    const record = await readRecord(id);
    if (!record) return undefined;
    const rows: string[][] = [];
    for (const key of pieceKeys(record, mostRows)) {
      const piece = await dataStore.get(key);
      if (!Array.isArray(piece)) throw new Error(`${key} is missing`);
      for (const row of piece) if (rows.length < mostRows) rows.push(row);
    }
    return { ...record, rows };
  });

/** The files whose rows are kept, the newest first. */
export const getQualityRecentFiles = async (): Promise<RecentCsvFile[]> =>
  (await inTurn('최근 파일 목록 조회 실패:', readRecent)) ?? [];
