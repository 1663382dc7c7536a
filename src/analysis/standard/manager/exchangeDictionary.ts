import { datedName, saveCsv, saveWorkbook } from '@/analysis/results/saveResult';
import { type Heading, readItems, writeItems } from '@/analysis/standard/dictionary/dictionaryFiles';
import { dictionaryOf, registerInDictionary } from '@/analysis/standard/dictionary/dictionaryService';
import { STANDARD_RECORDS } from '@/analysis/standard/records';
import { placeOf } from '@/analysis/workflow/records';
import { tellUser } from '@/core/bus/tellUser';
import { readCsv } from '@/core/csv/readCsv';
import { projectIn } from '@/core/state/projectKey';
import { store } from '@/core/state/store';
import { logError } from '@/core/support/logging';
import { messageFor, UserError } from '@/core/support/UserError';
import { readText } from '@/exchange/json/readText';
import { recordsOf, type Workbook } from '@/exchange/spreadsheet/readWorkbook';
import type { Sheet, SheetRow } from '@/exchange/spreadsheet/sheets';
import { openWorkbook } from '@/exchange/worker/openWorkbook';
import type { DictionaryOrigin } from '@/model/dictionary/changeDictionary';
import {
  type DictionaryItem,
  type DictionaryList,
  isComplete,
  keyOf,
} from '@/model/dictionary/standardDictionary';
import { identityOf, type ModelRecord } from '@/model/records/model';
import { listFirst } from '@/model/records/names';
import { DICTIONARY_KINDS, DICTIONARY_LISTS } from './dictionaryKinds';

/** The columns of the files of each list. */
const HEADINGS: { [List in DictionaryList]: readonly Heading<List>[] } = {
  termDictionary: ['논리명(한글)', '논리명(영어)', '물리명', '구성단어', '도메인명', '설명', '변경사유'],
  wordDictionary: ['논리명(한글)', '논리명(영어)', '물리명', '설명'],
  domainDictionary: ['도메인명', '데이터타입', '길이', '소수점', '설명'],
};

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
  /** The keys of those that the dictionary has with another content. */
  others: string[];
}

/** The keys of items that say something else than their entries. What an item leaves empty says nothing. */
function findOthers<List extends DictionaryList>(
  modelKey: string,
  list: List,
  items: DictionaryItem<List>[],
): string[] {
  const entries = new Map(dictionaryOf(modelKey)[list].map((entry) => [keyOf(list, entry), entry]));
  const textsOf = (each: DictionaryItem<List>[]) =>
    writeItems<List>(list, HEADINGS[list], each).map((cells) =>
      cells.map((cell) => String(cell ?? '').trim()),
    );
  const known = textsOf(items.map((item) => entries.get(keyOf(list, item)) ?? item));
  return textsOf(items).flatMap((texts, i) =>
    texts.some((text, column) => text && text !== known[i][column]) ? keyOf(list, items[i]) : [],
  );
}

/**
 * Enters what a file holds. What is in the dictionary already stays as it is. `headings` say what its columns are when
 * its own don't.
 */
function enterItems<List extends DictionaryList>(
  modelKey: string,
  list: List,
  rows: string[][],
  origin: DictionaryOrigin,
  headings: readonly Heading<List>[] = [],
): Entered {
  const items = readItems(list, headings, rows).filter((item) => isUsable(list, item));
  const count = registerInDictionary(modelKey, list, items, origin);
  return { found: items.length, count, others: findOthers(modelKey, list, items) };
}

function tellLeftOut(entered: Entered[]): string {
  const doubles = entered.reduce((sum, { found, count }) => sum + found - count, 0);
  const others = entered.flatMap((each) => each.others);
  const first = listFirst(others, { counter: '건' });
  return [
    doubles > 0 && ` (중복 ${doubles.toLocaleString()}건 제외)`,
    others.length > 0 &&
      ` 그중 ${others.length.toLocaleString()}건은 사전과 내용이 다르지만 바꾸지 않았습니다: ${first}`,
  ]
    .filter(Boolean)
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
    const entered = enterItems<List>(modelKey, list, rows, '표준사전', HEADINGS[list]);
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
const OWNER = '모델/프로젝트';

function writeSheet(modelKey: string, list: DictionaryList): Sheet {
  const items = dictionaryOf(modelKey)[list];
  const rows = cellsOf(modelKey, list).map((cells, i) => ({
    ...Object.fromEntries(HEADINGS[list].map((heading, column) => [heading, cells[column] ?? ''])),
    등록일시: items[i].registeredAt ?? '',
    등록경로: items[i].registeredFrom ?? '',
  }));
  return { name: DICTIONARY_KINDS[list].title, rows };
}

/** Saves a whole dictionary, with the key of its model or project. */
export function exportWorkbook(modelKey: string): Promise<void> {
  const sheets = DICTIONARY_LISTS.map((list) => writeSheet(modelKey, list));
  const info = [
    { 항목: OWNER, 값: modelKey },
    { 항목: '내보내기 일시', 값: new Date().toISOString() },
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
 * The key of the dictionary that a workbook names, if it is that of a project or an open model. A model out of a file
 * has another key each time it is opened: what is kept for an old one is found by nobody, so the name counts, too.
 */
function findOwner(owner: string, nameOf: (modelKey: string) => string): string | undefined {
  if (projectIn(owner) !== undefined) return owner;
  const { common, standardDictionary } = store.getState().base;
  const models = Object.values(common.multiModelData);
  const placeIn = (model: ModelRecord) => placeOf(STANDARD_RECORDS, model).modelKey;
  const keys = [...Object.keys(standardDictionary), ...models.map(placeIn)];
  const model =
    models.find((each) => identityOf(each) === owner) ??
    models.find((each) => nameOf(identityOf(each)) === nameOf(owner));
  return keys.find((key) => projectIn(key) === owner) ?? (model && placeIn(model));
}

/**
 * Enters a workbook into the dictionary that it names, else into that of `modelKey`. Answers with the key of the one
 * that has got something to show.
 */
export async function importWorkbook(
  file: File,
  modelKey: string,
  nameOf: (modelKey: string) => string,
): Promise<string | undefined> {
  try {
    const workbook = await openWorkbook(file);
    const owner = rowsIn(workbook, INFO_SHEET).find((row) => row.항목 === OWNER)?.값;
    const target = findOwner(String(owner ?? '').trim(), nameOf) ?? modelKey;
    if (!target) {
      tellUser(
        '모델/프로젝트 정보를 찾을 수 없습니다. 파일의 "정보" 시트를 확인하거나 모델을 선택해주세요.',
        'warning',
      );
      return undefined;
    }
    const entered = DICTIONARY_LISTS.map((list) =>
      enterItems(target, list, toTextRows(rowsIn(workbook, DICTIONARY_KINDS[list].title)), '표준사전(Excel)'),
    );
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
