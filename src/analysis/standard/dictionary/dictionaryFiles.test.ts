/*
 * Checks that dictionary items survive the way into CSV text and back, and that a file with other
 * headings yields only what belongs to the list asked for. Items go through writeItems and are
 * read by readItems, or literal file text takes the place of the written part. Most of the cases
 * turn on how readItems chooses its columns: by the headings of the file, by place, or not at all.
 */
import { expect, test } from 'vitest';
import { readCsv } from '@/core/csv/readCsv';
import { writeQuotedCsv } from '@/core/csv/writeCsv';
import type {
  DictionaryList,
  DomainDictionaryItem,
  TermDictionaryItem,
} from '@/model/dictionary/standardDictionary';
import { type Heading, readItems, writeItems } from './dictionaryFiles';

const DOMAIN_HEADINGS: Heading<'domainDictionary'>[] = ['도메인명', '데이터타입', '길이', '소수점', '설명'];

test('a file reads back as it was written, whatever its columns are', () => {
  const code: DomainDictionaryItem = {
    name: 'VC20',
    dataType: 'VARCHAR',
    length: '20',
    precision: '',
    usageCount: 27,
    matchingAttributes: ['CUST_NO', 'ORD_NO'],
  };
  // Without a "소수점" heading, length and precision share the cell under "길이", and reading has to
  // part them again.
  const amount = { ...code, name: 'NM15_2', dataType: 'NUMBER', length: '15', precision: '2' };
  const headings = ['도메인명', '데이터타입', '길이', '사용빈도', '매칭속성'] as const;
  const file = writeQuotedCsv(headings.join(','), writeItems('domainDictionary', headings, [code, amount]));
  // Another window reads it, whose own files have other columns.
  const read = readItems('domainDictionary', DOMAIN_HEADINGS, readCsv(file.slice(1)));
  // Both heading lists have five columns, so reading by place would put the 27 of the usage count
  // into the precision. The id contains the time of reading, hence the pattern.
  expect(read).toEqual([
    { ...code, id: expect.stringMatching(/^imported_domain_\d+_0$/), imported: true },
    { ...amount, id: expect.stringMatching(/^imported_domain_\d+_1$/), imported: true },
  ]);
  const cells = writeItems('domainDictionary', DOMAIN_HEADINGS, [amount]);
  expect(cells).toEqual([['NM15_2', 'NUMBER', '15', '2', '']]);
  // An empty first row names no columns, so they are taken by place, and the precision comes from
  // its own cell.
  expect(readItems('domainDictionary', DOMAIN_HEADINGS, [[], ...(cells as string[][])])).toMatchObject([
    { length: '15', precision: '2' },
  ]);
});

test('words may be separated by commas or semicolons, and a name of the attribute stands in for a description', () => {
  const headings = ['논리명(한글)', '물리명', '구성단어', '설명'] as const;
  // The letters are no known headings, so the columns go by place and this row is dropped. The
  // part after the semicolon is empty and falls away; cells missing from the short row read as
  // empty text.
  const rows = [['a', 'b', 'c', 'd'], ['고객 번호', 'CUST_NO', 'CUST, NO;', ''], ['고객']];
  const [term, short] = readItems('termDictionary', headings, rows);
  expect(term).toMatchObject({ logicalNameKr: '고객 번호', words: ['CUST', 'NO'], logicalNameEn: '' });
  expect(short).toMatchObject({ logicalNameKr: '고객', physicalName: '', words: [] });
  const found: TermDictionaryItem = { ...term, originalLogicalName: '고객의 번호' };
  expect(writeItems('termDictionary', headings, [found])).toEqual([
    ['고객 번호', 'CUST_NO', 'CUST, NO', '고객의 번호'],
  ]);
});

const SURVEYED_TERMS = '용어논리명,용어물리명,사용위치목록,사용횟수\n고객 번호,CUST_NO,"판매 > 고객, 주문",2';
/**
 * "추출단어" is another name for "구성단어", which marks the file as one of terms: a word list takes
 * nothing from it, although it knows three of the headings.
 */
const ANALYSED =
  '상태,논리명(한글),논리명(영어),물리명,추출단어\nP✓,고객 번호,CustomerNumber,CUST_NO,"CUST, NO"';
/**
 * Spaces and the leading "공통표준" are removed before the lookup, so "공통표준용어명" is found as "용어명".
 */
const PUBLIC_TERMS =
  '번호,공통표준용어명,공통표준용어설명,공통표준용어영문약어명,공통표준도메인명,허용값,저장 형식,표현 형식\n' +
  '1,고객번호,고객의 번호,CUST_NO,번호V20,-,20자리,-';
const PUBLIC_DOMAINS =
  '공통표준도메인분류명,공통표준도메인명,데이터타입,데이터길이,데이터소수점길이,저장 형식\n금액,금액N15.2,NUMERIC,15,2,-';

test.each<[list: DictionaryList, file: string, item: object]>([
  ['termDictionary', SURVEYED_TERMS, { logicalNameKr: '고객 번호', physicalName: 'CUST_NO' }],
  [
    'termDictionary',
    PUBLIC_TERMS,
    { logicalNameKr: '고객번호', physicalName: 'CUST_NO', domainName: '번호V20' },
  ],
  ['domainDictionary', PUBLIC_DOMAINS, { name: '금액N15.2', length: '15', precision: '2' }],
  [
    'wordDictionary',
    '한글단어,약어,영문명\n고객,CUST,Customer',
    { physicalWord: 'CUST', logicalWordKr: '고객' },
  ],
  [
    'wordDictionary',
    '공통표준단어명,공통표준단어영문약어명,공통표준단어 영문명\n고객,CUST,Customer',
    { physicalWord: 'CUST', logicalWordEn: 'Customer' },
  ],
  ['wordDictionary', SURVEYED_TERMS, { physicalWord: '', logicalWordKr: '' }],
  ['wordDictionary', ANALYSED, { physicalWord: '', logicalWordKr: '' }],
  ['termDictionary', ANALYSED, { physicalName: 'CUST_NO', words: ['CUST', 'NO'] }],
  ['domainDictionary', '물리명,구성단어,도메인명,설명\nCUST_NO,"CUST, NO",VC20,', { name: '' }],
  ['termDictionary', '물리명,원본 엔터티명,정제된 엔터티명\nTB_CUST,손님,고객', { physicalName: '' }],
  ['domainDictionary', '모델명,구분,명명규칙\n판매,엔터티명,TB_로 시작', { name: '', dataType: '' }],
  ['wordDictionary', 'no,name,code,note,date\n1,고객,CUST,,2026', { physicalWord: '', logicalWordKr: '' }],
])('the %s takes from %j what belongs there', (list, file, item) => {
  // No case falls back on these four: each file has a known heading, except the last, which has
  // five columns and so is too wide to be read by place.
  const headings = ['논리명(한글)', '논리명(영어)', '물리명', '설명'] as Heading<typeof list>[];
  expect(readItems(list, headings, readCsv(file))[0]).toMatchObject(item);
});
