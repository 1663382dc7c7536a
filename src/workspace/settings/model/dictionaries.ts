import { readAsDataUrl } from '@/core/support/readAsDataUrl';
import type { SheetCells } from '@/exchange/spreadsheet/readWorkbook';
import type { Sheet } from '@/exchange/spreadsheet/sheets';

interface DictionaryColumn {
  name: string;
  width: number;
  isRequired?: boolean;
  isUnique?: boolean;
}

interface Dictionary {
  sheetName: string;
  columns: DictionaryColumn[];
}

const key = (name: string): DictionaryColumn => ({ name, width: 20, isRequired: true, isUnique: true });
const filled = (name: string, width: number): DictionaryColumn => ({ name, width, isRequired: true });
const free = (name: string, width: number): DictionaryColumn => ({ name, width });
const SIZE = [free('길이', 10), free('정밀도', 10)];

/** The workbooks that a model takes its standard names from, by the setting that holds them. */
const DICTIONARIES: Record<string, Dictionary> = {
  wordDictionary: {
    sheetName: '단어사전',
    columns: [key('단어명'), key('물리명'), free('단어설명', 30)],
  },
  termDictionary: {
    sheetName: '용어사전',
    columns: [key('용어명'), key('물리명'), key('도메인명'), free('용어설명', 30)],
  },
  domainDictionary: {
    sheetName: '도메인사전',
    columns: [key('도메인명'), filled('데이터타입', 15), ...SIZE, free('도메인설명', 30)],
  },
  domainGroupDictionary: {
    sheetName: '도메인그룹사전',
    columns: [key('도메인그룹명'), free('도메인그룹설명', 30), filled('대표인포타입', 15)],
  },
  infotypeDictionary: {
    sheetName: '인포타입사전',
    columns: [key('인포타입명'), filled('데이터타입', 15), ...SIZE, free('도메인그룹명', 30)],
  },
};

/** An empty dictionary to fill in. */
export function templateOf(field: string): Sheet {
  const { sheetName, columns } = DICTIONARIES[field];
  return { name: sheetName, rows: [], columns: columns.map(({ name, width }) => ({ name, width })) };
}

export const WRONG_HEADING = '엑셀 파일의 헤더가 올바르지 않습니다.';

const isBlank = (value: unknown): boolean => !value || (typeof value === 'string' && !value.trim());

/** How many rows the dictionary has, or the first fault in it. */
export function checkDictionary(field: string, rows: SheetCells): number | string {
  const { columns } = DICTIONARIES[field];
  const heading = [...(rows[0] ?? [])];
  while (heading.length > 0 && heading.at(-1) === undefined) heading.pop();
  if (heading.length !== columns.length || columns.some(({ name }, i) => name !== heading[i])) {
    return WRONG_HEADING;
  }
  // Rows at the end that were only coloured or framed.
  const count = rows.findLastIndex((row) => row.some((value) => value !== undefined));
  const known = columns.map(() => new Set<unknown>());
  for (let row = 1; row <= count; row++) {
    for (const [i, { name, isRequired, isUnique }] of columns.entries()) {
      const value = rows[row][i];
      if (isRequired && isBlank(value)) return `${row + 1}행의 '${name}' 열은 필수 항목입니다.`;
      if (!isUnique) continue;
      if (known[i].has(value)) return `${row + 1}행의 '${name}' 열의 값이 중복되었습니다: ${value}`;
      known[i].add(value);
    }
  }
  return count;
}

/** A workbook as it stands in the settings: a data URL with the file's name and its number of rows. */
export async function storeDictionary(file: File, rows: number): Promise<string> {
  const url = await readAsDataUrl(file);
  const content = url.slice(url.indexOf(','));
  const type = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';
  return `data:${type};name=${encodeURIComponent(file.name)};rows=${rows};base64${content}`;
}

/** Name and rows of a stored workbook; nothing when none is stored. */
export function describeDictionary(stored: unknown): { name: string; rows: number } | undefined {
  if (typeof stored !== 'string' || !stored.startsWith('data:')) return undefined;
  const head = stored.slice(0, stored.indexOf(',')).split(';');
  const part = (name: string) => head.find((text) => text.startsWith(`${name}=`))?.slice(name.length + 1);
  return { name: safeDecode(part('name') ?? ''), rows: Number(part('rows')) || 0 };
}

function safeDecode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
