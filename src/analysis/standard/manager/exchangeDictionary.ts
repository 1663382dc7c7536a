import { datedName, saveCsv, saveWorkbook } from '@/analysis/results/saveResult';
import {
  type Heading,
  isKnownHeading,
  readItems,
  writeItems,
} from '@/analysis/standard/dictionary/dictionaryFiles';
import { dictionaryOf, registerInDictionary } from '@/analysis/standard/dictionary/dictionaryService';
import { tellUser } from '@/core/bus/tellUser';
import { readCsv } from '@/core/csv/readCsv';
import { logError } from '@/core/support/logging';
import { messageFor, UserError } from '@/core/support/UserError';
import { readText } from '@/exchange/json/readText';
import { recordsOf, type Workbook, withoutTitles } from '@/exchange/spreadsheet/readWorkbook';
import type { Sheet, SheetRow } from '@/exchange/spreadsheet/sheets';
import { openWorkbook } from '@/exchange/worker/openWorkbook';
import type { DictionaryOrigin } from '@/model/dictionary/changeDictionary';
import {
  type DictionaryItem,
  type DictionaryList,
  isComplete,
  isRegistered,
  keyOf,
} from '@/model/dictionary/standardDictionary';
import { listFirst } from '@/model/records/names';
import { DICTIONARY_KINDS, DICTIONARY_LISTS } from './dictionaryKinds';
import { findOwner } from './findOwner';
import { byKey, findDecided, HEADINGS, ORIGIN, repeats } from './ownFiles';

/** What files say of the entries of a list, without the headings. */
const cellsOf = <List extends DictionaryList>(modelKey: string, list: List) =>
  writeItems<List>(list, HEADINGS[list], dictionaryOf(modelKey)[list]);

/** What a file must tell of an entry. A term may come without its Korean name. */
const isUsable = (list: DictionaryList, item: DictionaryItem): boolean =>
  list === 'termDictionary' ? keyOf(list, item) !== '' : isComplete(list, item);

interface Entered {
  /** How many usable entries the file has. */
  found: number;
  /** How many of them are new in the dictionary. */
  count: number;
  /** How many stay proposals that nobody has registered. */
  proposals: number;
  /** How many stay out because the user has deleted them. */
  removed: number;
  /** The keys of those that the dictionary has with another content. */
  others: string[];
}

/**
 * Enters what a file holds. What is registered already stays as it is. `headings` say what the file's columns are when its
 * own don't.
 */
function enterItems<List extends DictionaryList>(
  modelKey: string,
  list: List,
  rows: string[][],
  origin: DictionaryOrigin,
  { headings = [], writtenAt }: { headings?: readonly Heading<List>[]; writtenAt?: string },
): Entered {
  const read = readItems(list, headings, rows);
  const items = read.filter((item) => isUsable(list, item));
  const decided = findDecided(list, rows, read, dictionaryOf(modelKey), writtenAt);
  const wanted = items.filter((item) => decided.has(item));
  const count = registerInDictionary(modelKey, list, wanted, origin);

  const entries = byKey(list, dictionaryOf(modelKey)[list]);
  const pairs = items.flatMap((item) => {
    const entry = entries.get(keyOf(list, item));
    return entry ? [{ item, entry }] : [];
  });
  return {
    found: items.length,
    count,
    proposals: pairs.filter(({ entry }) => !isRegistered(entry)).length,
    removed: items.length - pairs.length,
    others: pairs
      .filter(({ item, entry }) => !repeats(list, item, entry))
      .map(({ item }) => keyOf(list, item)),
  };
}

function tellLeftOut(entered: Entered[]): string {
  const sumOf = (field: 'found' | 'count' | 'proposals' | 'removed') =>
    entered.reduce((sum, each) => sum + each[field], 0);
  const [proposals, removed] = [sumOf('proposals'), sumOf('removed')];
  const doubles = sumOf('found') - sumOf('count') - removed;
  const out = [
    doubles > 0 && `중복 ${doubles.toLocaleString()}건`,
    removed > 0 && `사전에서 삭제한 ${removed.toLocaleString()}건`,
  ].filter(Boolean);
  const others = entered.flatMap((each) => each.others);
  const first = listFirst(others, { counter: '건' });
  const facts = [
    others.length > 0 &&
      `그중 ${others.length.toLocaleString()}건은 사전과 내용이 다르지만 바꾸지 않았습니다: ${first}`,
    proposals > 0 && `아직 후보인 ${proposals.toLocaleString()}건은 표준분석에서 사전에 등록할 수 있습니다.`,
  ].filter(Boolean);
  return [out.length > 0 && `(${out.join(', ')} 제외)`, facts.join('. ')]
    .filter(Boolean)
    .map((text) => ` ${text}`)
    .join('');
}

export const downloadList = (modelKey: string, list: DictionaryList): Promise<void> =>
  saveCsv(
    datedName(list.replace('Dictionary', '_dictionary')),
    HEADINGS[list].join(','),
    cellsOf(modelKey, list),
  );

export async function uploadList<List extends DictionaryList>(
  modelKey: string,
  list: List,
  file: File,
): Promise<void> {
  try {
    const rows = readCsv(await readText(file));
    // People write titles above the headings. Where these are unknown, the places of the columns tell what they hold.
    const heading = rows.findIndex((row) => new Set(row.filter(isKnownHeading)).size > 1);
    const entered = enterItems<List>(modelKey, list, rows.slice(Math.max(heading, 0)), '표준사전', {
      headings: HEADINGS[list],
    });
    if (entered.found === 0) throw new UserError('CSV 파일에서 유효한 데이터를 찾을 수 없습니다.');
    tellUser(
      `${entered.count}개의 ${DICTIONARY_KINDS[list].subject} 업로드되었습니다.${tellLeftOut([entered])}`,
    );
  } catch (error) {
    logError('CSV 파싱 오류:', error);
    tellUser(messageFor(error, 'CSV 파일 파싱 중 오류가 발생했습니다.'), 'warning');
  }
}

const INFO_SHEET = '정보';
const INFO_COLUMNS = ['항목', '값'];
const OWNER = '모델/프로젝트';
const WRITTEN_AT = '내보내기 일시';

function writeSheet(modelKey: string, list: DictionaryList): Sheet {
  const items = dictionaryOf(modelKey)[list];
  const rows = cellsOf(modelKey, list).map((cells, i) => ({
    ...Object.fromEntries(HEADINGS[list].map((heading, column) => [heading, cells[column] ?? ''])),
    등록일시: items[i].registeredAt ?? '',
    [ORIGIN]: items[i].registeredFrom ?? '',
  }));
  return { name: DICTIONARY_KINDS[list].title, rows };
}

/** Saves a whole dictionary, with the key of its model or project. */
export function exportWorkbook(modelKey: string): Promise<void> {
  const sheets = DICTIONARY_LISTS.map((list) => writeSheet(modelKey, list));
  const info = [
    { 항목: OWNER, 값: modelKey },
    { 항목: WRITTEN_AT, 값: new Date().toISOString() },
    ...DICTIONARY_LISTS.map((list, i) => ({
      항목: `${DICTIONARY_KINDS[list].noun} 수`,
      값: sheets[i].rows.length,
    })),
  ];
  return saveWorkbook(
    datedName('표준사전', modelKey),
    [{ name: INFO_SHEET, rows: info }, ...sheets],
    '표준사전이 Excel 파일로 내보내기 되었습니다.',
  );
}

/** The rows as those of a CSV file, the heading first. */
function toTextRows(records: SheetRow[]): string[][] {
  const headings = [...new Set(records.flatMap((record) => Object.keys(record)))];
  return [headings, ...records.map((record) => headings.map((heading) => String(record[heading] ?? '')))];
}

const rowsIn = (workbook: Workbook, sheet: string): SheetRow[] => recordsOf(workbook.get(sheet) ?? []);

/**
 * Enters a workbook into the dictionary that `findOwner` finds for it; `modelKey` is the chosen one. Answers with the key of
 * the one that has got something to show.
 */
export async function importWorkbook(
  file: File,
  modelKey: string,
  nameOf: (modelKey: string) => string,
): Promise<string | undefined> {
  try {
    const workbook = withoutTitles(
      await openWorkbook(file),
      (name) => INFO_COLUMNS.includes(name) || isKnownHeading(name),
    );
    const info = rowsIn(workbook, INFO_SHEET);
    const [owner, writtenAt] = [OWNER, WRITTEN_AT].map((name) =>
      String(info.find(({ 항목 }) => 항목 === name)?.값 ?? '').trim(),
    );
    const target = findOwner(owner, writtenAt, modelKey);
    if (!target) {
      tellUser(
        '모델/프로젝트 정보를 찾을 수 없습니다. 사전을 선택하거나, 프로젝트와 표준사전이 없는 모델을 연 뒤 다시 가져와주세요.',
        'warning',
      );
      return undefined;
    }
    const entered = DICTIONARY_LISTS.map((list) => {
      const rows = toTextRows(rowsIn(workbook, DICTIONARY_KINDS[list].title));
      return enterItems(target, list, rows, '표준사전(Excel)', { writtenAt });
    });
    if (entered.every(({ found }) => found === 0)) {
      tellUser(
        '가져올 데이터가 없습니다. 시트명을 확인해주세요 (정보/용어사전/단어사전/도메인사전)',
        'warning',
      );
      return undefined;
    }
    const counts = DICTIONARY_LISTS.map(
      (list, i) => `${DICTIONARY_KINDS[list].noun} ${entered[i].count}건`,
    ).join(', ');
    tellUser(`Excel에서 가져오기 완료 (${nameOf(target)}): ${counts}${tellLeftOut(entered)}`);
    return target;
  } catch (error) {
    logError('Excel 파싱 오류:', error);
    tellUser('Excel 파일 파싱 중 오류가 발생했습니다.', 'warning');
    return undefined;
  }
}
