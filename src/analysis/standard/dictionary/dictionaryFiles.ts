import type { CsvCell } from '@/core/csv/writeCsv';
import { readSize, writeSize } from '@/model/attributes/typeText';
import type {
  DictionaryItem,
  DictionaryList,
  DomainDictionaryItem,
  TermDictionaryItem,
  WordDictionaryItem,
} from '@/model/dictionary/standardDictionary';

/** One column of the files of a dictionary. */
interface FileColumn<Item> {
  /** `headings` are those of the whole file. */
  write(item: Item, headings: readonly string[]): CsvCell;
  read(text: string): Partial<Item>;
}

export const splitList = (text: string): string[] =>
  text
    .split(/[;,]/)
    .map((part) => part.trim())
    .filter(Boolean);

const usageCount = {
  write: (item: { usageCount?: number }) => item.usageCount || 1,
  read: (text: string) => ({ usageCount: Number.parseInt(text, 10) || 1 }),
};

const textColumn = <Field extends string>(field: Field) => ({
  write: (item: { [Name in Field]?: string | number }) => item[field] || '',
  read: (text: string) => ({ [field]: text }) as { [Name in Field]: string },
});

/** Everything that files tell of a word, by heading. */
const WORD_COLUMNS = {
  '논리명(한글)': textColumn('logicalWordKr'),
  '논리명(영어)': textColumn('logicalWordEn'),
  물리명: textColumn('physicalWord'),
  설명: textColumn('description'),
  사용빈도: usageCount,
} satisfies Record<string, FileColumn<WordDictionaryItem>>;

const domainName = textColumn('domainName');
const TERM_COLUMNS = {
  '논리명(한글)': textColumn('logicalNameKr'),
  '논리명(영어)': textColumn('logicalNameEn'),
  물리명: textColumn('physicalName'),
  구성단어: {
    write: ({ words }) => words.join(', '),
    read: (text) => ({ words: splitList(text) }),
  },
  도메인: domainName,
  도메인명: domainName,
  설명: {
    write: ({ description, originalLogicalName }) => description || originalLogicalName,
    read: (description) => ({ description }),
  },
  변경사유: textColumn('changeReason'),
} satisfies Record<string, FileColumn<TermDictionaryItem>>;

/** "10,2" is a length with a precision; without one, that of the domain stays. */
export function readLength(text: string): Partial<DomainDictionaryItem> {
  const { dataLength = '', dataPrecision } = readSize(text);
  return dataPrecision ? { length: dataLength, precision: dataPrecision } : { length: dataLength };
}

const MOST_ATTRIBUTES = 3;
const PRECISION = '소수점';
const precision: FileColumn<DomainDictionaryItem> = {
  write: (domain) => domain.precision || '',
  // An empty cell changes nothing: the precision may have come with the length.
  read: (text) => (text ? { precision: text } : {}),
};
const DOMAIN_COLUMNS = {
  도메인명: textColumn('name'),
  데이터타입: textColumn('dataType'),
  길이: {
    write({ length, precision: dataPrecision }, headings) {
      return headings.includes(PRECISION)
        ? length || ''
        : writeSize({ dataLength: length || '', dataPrecision });
    },
    read: readLength,
  },
  [PRECISION]: precision,
  정밀도: precision,
  사용빈도: usageCount,
  매칭속성: {
    write: ({ matchingAttributes = [] }) => matchingAttributes.slice(0, MOST_ATTRIBUTES).join('; '),
    read: (text) => ({ matchingAttributes: splitList(text) }),
  },
  설명: textColumn('description'),
} satisfies Record<string, FileColumn<DomainDictionaryItem>>;

const COLUMNS = {
  wordDictionary: WORD_COLUMNS,
  termDictionary: TERM_COLUMNS,
  domainDictionary: DOMAIN_COLUMNS,
};

export type Heading<List extends DictionaryList = DictionaryList> = keyof (typeof COLUMNS)[List] & string;

const EMPTY_ITEMS = {
  wordDictionary: { physicalWord: '', logicalWordKr: '', logicalWordEn: '' },
  termDictionary: { physicalName: '', logicalNameKr: '', logicalNameEn: '', words: [], domainName: '' },
  domainDictionary: { name: '', dataType: '', length: '', precision: '' },
} satisfies { [List in DictionaryList]: DictionaryItem<List> };

/** Other headings of these columns: in files of the surveys, and in those of the public standards after "공통표준". */
const OTHER_NAMES: { [List in DictionaryList]: Record<string, Heading<List>> } = {
  wordDictionary: {
    단어명: '논리명(한글)',
    한글단어: '논리명(한글)',
    단어영문명: '논리명(영어)',
    영문명: '논리명(영어)',
    단어영문약어명: '물리명',
    영문약어명: '물리명',
    약어: '물리명',
    '물리명(약어)': '물리명',
    단어설명: '설명',
  },
  termDictionary: {
    용어명: '논리명(한글)',
    용어논리명: '논리명(한글)',
    용어영문약어명: '물리명',
    영문약어명: '물리명',
    용어물리명: '물리명',
    용어설명: '설명',
    추출단어: '구성단어',
  },
  domainDictionary: {
    '분류어(한글)': '도메인명',
    데이터길이: '길이',
    데이터소수점길이: '소수점',
    도메인설명: '설명',
  },
};

/** The column of a list that a heading names. The compiler can't see that both are of the same list. */
const columnOf = <List extends DictionaryList>(list: List, heading: string) => {
  const name = heading.replace(/\s/g, '').replace(/^공통표준/, '');
  const columns = COLUMNS[list] as unknown as Partial<Record<string, FileColumn<DictionaryItem<List>>>>;
  return columns[OTHER_NAMES[list][name] ?? name];
};

/** Where a file is about models, the rest of its headings may be known to no list: naming rules are no entries. */
export const isKnownHeading = (heading: string): boolean =>
  heading.trim() === '모델명' ||
  Object.keys(COLUMNS).some((list) => columnOf(list as DictionaryList, heading));

/** Only terms are made of words. Else they have all that words have, and the names of domains. */
const isOfTerms = (heading: string) => columnOf('termDictionary', heading) === TERM_COLUMNS.구성단어;

/** What a file has to say of each item, in the order of the headings. */
export const writeItems = <List extends DictionaryList>(
  list: List,
  headings: readonly Heading<List>[],
  items: DictionaryItem<List>[],
): CsvCell[][] => {
  const columns = headings.map((heading) => columnOf(list, heading));
  return items.map((item) => columns.map((column) => column?.write(item, headings)));
};

/**
 * The items in the rows of a file. Its columns are found by the headings in the first row; only when no list knows
 * any of them, and there are no more, they are taken as those of `headings`, in this order. Some items may be
 * incomplete, or empty.
 */
export function readItems<List extends DictionaryList>(
  list: List,
  headings: readonly Heading<List>[],
  [first = [], ...rows]: string[][],
): DictionaryItem<List>[] {
  const isByPlace = first.length <= headings.length && !first.some(isKnownHeading);
  const columns = (isByPlace ? headings : first).map((heading) => columnOf(list, heading));
  // One heading alone may stand in any file: the refined names of tables have a "물리명", too.
  if (columns.filter(Boolean).length < 2) columns.length = 0;
  if (list !== 'termDictionary' && first.some(isOfTerms)) columns.length = 0;
  // The time tells the rows of several files apart, which have the same numbers.
  const id = `imported_${list.replace('Dictionary', '')}_${Date.now()}`;
  return rows.map((row, i) => {
    const read = columns.map((column, place) => column?.read(row[place]?.trim() ?? ''));
    return Object.assign({ ...EMPTY_ITEMS[list], id: `${id}_${i}`, imported: true }, ...read);
  });
}
