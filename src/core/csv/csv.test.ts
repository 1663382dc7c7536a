import { expect, test } from 'vitest';
import { readCsv } from './readCsv';
import { writeCsv, writeQuotedCsv } from './writeCsv';

test.each([
  [
    'a,b\nc,',
    [
      ['a', 'b'],
      ['c', ''],
    ],
  ],
  ['a\r\n\r\n\nb\r', [['a'], ['b']]],
  ['"번호, ""주""","두\n줄" 끝,5" 화면', [['번호, "주"', '두\n줄 끝', '5" 화면']]],
  ['', []],
])('%j is read as it was meant', (text, rows) => {
  expect(readCsv(text)).toEqual(rows);
});

test('a quote that never ends is told with its line', () => {
  expect(() => readCsv('a\n"b\nc",d\n"e\nf')).toThrow('4번째 줄');
});

test('what is written is read back', () => {
  const rows = [['고객,번호', '"주"', 'a\r\nb', ' 7 ']];
  for (const text of [writeCsv(['가', '나', '다', '라'], rows), writeQuotedCsv('가,나,다,라', rows)]) {
    expect(readCsv(text.slice(1))).toEqual([['가', '나', '다', '라'], ...rows]);
  }
  expect(
    writeQuotedCsv('가,나', [
      ['a"b', 1],
      [undefined, ''],
    ]),
  ).toBe('\uFEFF가,나\n"a""b","1"\n"",""');
});
