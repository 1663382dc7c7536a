/*
 * Checks the CSV code from both ends: texts are parsed and compared with expected rows, rows are
 * written and parsed again, and byte lists wrapped in a `Blob` go through the file reader. Two
 * tests are about cuts alone: one splits a text at every position, the other feeds broken UTF-8 in
 * two pieces and holds the result against `TextDecoder`. `bytesOf` and `wide` make the bytes for
 * the file tests, and `readAll` gathers the rows.
 */
import { expect, test } from 'vitest';
import { CsvParser } from './CsvParser';
import { readCsv } from './readCsv';
import { type CsvEncoding, readCsvFile } from './readCsvFile';
import { Utf8Decoder } from './Utf8Decoder';
import { writeCsv, writeQuotedCsv } from './writeCsv';

// Some cases pin how the separator is chosen. The C1 header has more semicolons than commas, but
// both lines have three cells by comma, so the comma wins. In the case with `b;c` no separator
// agrees across the lines, so the header alone decides: three cells by tab against two by
// semicolon.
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
  [
    '"가,나,다";라;마\n1,5;"a;b";',
    [
      ['가,나,다', '라', '마'],
      ['1,5', 'a;b', ''],
    ],
  ],
  [
    'a\tb;c\td\n1,2\t3',
    [
      ['a', 'b;c', 'd'],
      ['1,2', '3'],
    ],
  ],
  [
    '\t이름\n0\t가',
    [
      ['', '이름'],
      ['0', '가'],
    ],
  ],
  [
    'C1,김하나,빨강;파랑;노랑;초록\nC2,"이;둘",파랑',
    [
      ['C1', '김하나', '빨강;파랑;노랑;초록'],
      ['C2', '이;둘', '파랑'],
    ],
  ],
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
    // `slice(1)` drops the byte order mark, which `readCsv` would keep as part of the first cell.
    expect(readCsv(text.slice(1))).toEqual([['가', '나', '다', '라'], ...rows]);
  }
  expect(
    writeQuotedCsv('가,나', [
      ['a"b', 1],
      [undefined, ''],
    ]),
  ).toBe('\uFEFF가,나\n"a""b","1"\n"",""');
});

test('a text gives the same rows however it is cut', () => {
  const text = 'a,"b ""c"",\r\nd"e\r\n\r\n,\r"",f\n"",';
  const whole = readCsv(text);
  expect(whole).toEqual([
    ['a', 'b "c",\r\nde'],
    ['', ''],
    ['', 'f'],
    ['', ''],
  ]);
  for (let cut = 0; cut <= text.length; cut++) {
    // A parser keeps its state between pieces, so each cut needs a fresh one. A cut between two
    // doubled quotes, for instance, leaves it waiting to learn whether the cell has ended.
    const parser = new CsvParser();
    const pieces = [text.slice(0, cut), text.slice(cut)].map((piece) => parser.read(piece));
    expect([...pieces.flat(), ...parser.end()], `cut at ${cut}`).toEqual(whole);
  }
});

async function readAll(bytes: number[], encoding: CsvEncoding, isStrict = false): Promise<string[][]> {
  const rows = [];
  const file = new Blob([new Uint8Array(bytes)]);
  // A text without a final line end gives its last row only in the closing piece, so the rows of
  // all pieces are joined.
  for await (const piece of readCsvFile(file, encoding, { isStrict })) rows.push(...piece.rows);
  return rows;
}

const bytesOf = (text: string) => [...new TextEncoder().encode(text)];
/**
 * `high` is the place of the upper byte in each pair: 한 is U+D55C, so 0 gives d5 5c and 1 gives 5c
 * d5.
 */
const wide = (text: string, high: 0 | 1) =>
  [...text].flatMap((letter) => {
    const code = letter.charCodeAt(0);
    return high === 0 ? [code >> 8, code & 255] : [code & 255, code >> 8];
  });

test.each<[CsvEncoding, number[]]>([
  ['UTF-8', bytesOf('\uFEFF한,a')],
  ['CP949', [0xc7, 0xd1, 0x2c, 0x61]],
  ['EUC-KR', [0xc7, 0xd1, 0x2c, 0x61]],
  ['UTF-16', wide('\uFEFF한,a', 0)],
  ['UTF-16', wide('한\ta', 1)],
  ['UTF-8', bytesOf('한;a')],
])('a file in %s is read', async (encoding, bytes) => {
  expect(await readAll(bytes, encoding)).toEqual([['한', 'a']]);
});

test('a strict reader refuses what does not fit the encoding, but not for a letter far down', async () => {
  expect(await readAll([0xc7, 0xd1], 'UTF-8')).toHaveLength(1);
  await expect(readAll([0xc7, 0xd1], 'UTF-8', true)).rejects.toThrow();
  // Nine bytes a line make 90,000, more than the first piece of 65,536. The strict check looks
  // only at that piece, so the unfinished letter at the end passes and becomes a row of its own.
  const start = bytesOf('한글,a\n'.repeat(10_000));
  expect(await readAll([...start, 0xc7], 'UTF-8', true)).toHaveLength(10_001);
});

test('letters on the border between two pieces of a file stay whole', async () => {
  const rows = Array.from({ length: 60_000 }, (_, i) => [`${i}`, '고객 이름']);
  const file = new Blob([rows.map((row) => row.join()).join('\n')]);
  let at = 0;
  let pieces = 0;
  for await (const piece of readCsvFile(file)) {
    expect(piece.rows).toEqual(rows.slice(at, at + piece.rows.length));
    at += piece.rows.length;
    pieces++;
  }
  expect([at, pieces > 2]).toEqual([rows.length, true]);
});

test('UTF-8 is read as the browser reads it, however broken and wherever cut', () => {
  // These bytes lie at the edges of the decoder's ranges: 0xa0 is the least that may follow 0xe0,
  // 0x9f the most after 0xed.
  const BYTES = [0x41, 0x80, 0x8f, 0x90, 0x9f, 0xa0, 0xbf, 0xc1, 0xc2, 0xe0, 0xed, 0xef, 0xf0, 0xf4, 0xf5];
  // A fixed seed gives the same byte lists on every run, so a failure can be repeated.
  let seed = 1;
  const random = (below: number) => {
    seed = (seed * 48271) % 0x7fffffff;
    return seed % below;
  };
  const differing = Array.from({ length: 20_000 }, () => {
    const broken = Array.from({ length: random(9) }, () => BYTES[random(BYTES.length)]);
    return [...bytesOf(['', '\uFEFF', '한😀'][random(3)]), ...broken];
  }).filter((list) => {
    const bytes = new Uint8Array(list);
    const decoder = new Utf8Decoder();
    const cut = random(list.length + 1);
    const text =
      decoder.decode(bytes.subarray(0, cut)) + decoder.decode(bytes.subarray(cut)) + decoder.decode();
    return text !== new TextDecoder().decode(bytes);
  });
  expect(differing).toEqual([]);
});

test('a file that was changed or deleted after it was chosen is called that', async () => {
  const file = new Blob(['a,b']);
  const pull = () => Promise.reject(new TypeError('network error'));
  // The stream fails at its first read, and the reader turns that into the message for the user.
  file.stream = () => new ReadableStream({ type: 'bytes', pull });
  await expect(readCsvFile(file).next()).rejects.toThrow('파일이 변경되었거나 삭제되었습니다');
});
