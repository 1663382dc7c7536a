import { readCsv } from '@/core/csv/readCsv';
import { UserError } from '@/core/support/UserError';
import { readText } from '@/exchange/json/readText';
import { readWorkbook } from '@/exchange/spreadsheet/readWorkbook';
import type { FoundWord } from './mergeWords';

/** What the heading of a column may hold. */
const COLUMNS: Record<keyof FoundWord, string[]> = {
  korean: ['korean', '한글', '논리', 'logicalword'],
  abbreviation: ['abbreviation', '약어', '물리', 'physicalword'],
  english: ['english', '영문', 'englishword'],
  attributes: ['attribute', '속성'],
};

async function readRows(file: File): Promise<string[][]> {
  if (file.name.toLowerCase().endsWith('.csv')) return readCsv(await readText(file));
  const [sheet = []] = (await readWorkbook(file)).values();
  return sheet.map((row) => Array.from(row, (cell) => String(cell ?? '')));
}

/** The words in the first sheet of a workbook, or in a CSV file. Fails with a message for the user. */
export async function readWordSheet(file: File): Promise<FoundWord[]> {
  const [header = [], ...rows] = await readRows(file);
  if (rows.length === 0) throw new UserError('파일에 데이터가 없습니다.');
  const headings = header.map((cell) => cell.trim().toLowerCase());
  const placeOf = (column: keyof FoundWord) =>
    headings.findIndex((heading) => COLUMNS[column].some((word) => heading.includes(word)));
  const places = {
    korean: placeOf('korean'),
    abbreviation: placeOf('abbreviation'),
    english: placeOf('english'),
    attributes: placeOf('attributes'),
  };
  if (places.korean < 0 && places.abbreviation < 0) {
    throw new UserError('한글단어 또는 약어 컬럼을 찾을 수 없습니다.');
  }
  return rows
    .map((row) => {
      const read = (place: number) => row[place]?.trim() ?? '';
      return {
        korean: read(places.korean),
        abbreviation: read(places.abbreviation),
        english: read(places.english),
        attributes: read(places.attributes),
      };
    })
    .filter(({ korean, abbreviation }) => korean || abbreviation);
}
