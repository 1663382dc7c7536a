import { readCsv } from '@/core/csv/readCsv';
import { UserError } from '@/core/support/UserError';
import { readText } from '@/exchange/json/readText';
import type { Workbook } from '@/exchange/spreadsheet/readWorkbook';
import type { FoundWord } from './mergeWords';

type OpenWorkbook = (file: File) => Promise<Workbook>;

/** What the heading of a column may hold. */
const COLUMNS: Record<keyof FoundWord, string[]> = {
  korean: ['korean', '한글', '논리', 'logicalword', '단어명'],
  abbreviation: ['abbreviation', '약어', '물리', 'physicalword'],
  english: ['english', '영문', '영어', 'englishword'],
  attributes: ['attribute', '속성'],
};

/** Headings of lists of tables, attributes or terms. */
const OTHER_LISTS = /^(?:원본|공통표준)?(?:모델|엔터티|테이블|용어)|^(?:구성|추출)단어$/;
/** In such a list these are no names of words. */
const ANY_NAMES = /논리명|물리명|용어/;

/** Where the columns stand in a row of headings; -1 for one that is missing. */
function findColumns(header: string[] = []): Record<keyof FoundWord, number> {
  const all = header.map((cell) => cell.replace(/\s/g, '').toLowerCase());
  const isOther = all.some((heading) => OTHER_LISTS.test(heading));
  const headings = all.map((heading) => (isOther && ANY_NAMES.test(heading) ? '' : heading));
  const placeOf = (column: keyof FoundWord, taken?: number) =>
    headings.findIndex((heading, i) => i !== taken && COLUMNS[column].some((word) => heading.includes(word)));
  const abbreviation = placeOf('abbreviation');
  return {
    korean: placeOf('korean'),
    abbreviation,
    // Abbreviations of English words are headed "영문약어명", too.
    english: placeOf('english', abbreviation),
    attributes: placeOf('attributes'),
  };
}

const hasWords = ([header]: string[][]): boolean => {
  const { korean, abbreviation } = findColumns(header);
  return korean >= 0 || abbreviation >= 0;
};

async function readSheets(file: File, openWorkbook: OpenWorkbook): Promise<string[][][]> {
  if (file.name.toLowerCase().endsWith('.csv')) {
    const text = await readText(file).catch(() => {
      throw new UserError('파일 파싱 중 오류가 발생했습니다.');
    });
    return [readCsv(text)];
  }
  return Array.from((await openWorkbook(file)).values(), (sheet) =>
    sheet.map((row) => Array.from(row, (cell) => String(cell ?? ''))),
  );
}

/** The words in a CSV file, or in the first sheet of a workbook that has some. Fails with a message for the user. */
export async function readWordSheet(file: File, openWorkbook: OpenWorkbook): Promise<FoundWord[]> {
  const sheets = await readSheets(file, openWorkbook);
  const sheet = sheets.find(hasWords) ?? sheets[0] ?? [];
  if (sheet.length < 2) throw new UserError('파일에 데이터가 없습니다.');
  if (!hasWords(sheet)) throw new UserError('한글단어 또는 약어 컬럼을 찾을 수 없습니다.');
  const places = findColumns(sheet[0]);
  return sheet
    .slice(1)
    .map((row) => {
      const read = (column: keyof FoundWord) => row[places[column]]?.trim() ?? '';
      return {
        korean: read('korean'),
        abbreviation: read('abbreviation'),
        english: read('english'),
        attributes: read('attributes'),
      };
    })
    .filter(({ korean, abbreviation }) => korean || abbreviation);
}
