/*
 * Checks the rules for attaching files under each language model, the sorting of files by their
 * ending, and the counting of SQL scripts. Files are made in memory with a claimed size, go
 * through the rules, and what stays is compared together with the exact complaints.
 */
import { expect, test } from 'vitest';
import { analyzeSql, kindOfStatement } from './analyzeSql';
import { attachFiles, attachPictures, kindOfFile, pruneAttachments } from './attachmentRules';

const MB = 1024 * 1024;
/**
 * The instance gets its own `size`, which hides the real length of the empty content, so a file
 * above 10 MB costs no memory.
 */
const file = (name: string, size = 1) => Object.defineProperty(new File([], name), 'size', { value: size });
const files = (count: number, ending = '.txt') =>
  Array.from({ length: count }, (_, i) => file(`${i + 1}${ending}`));
const tooMany = '최대 5개의 파일만 첨부할 수 있습니다.';

// Three files of five leave room for two, so four offered ones end at five with one complaint.
// Exactly 10 MB still passes; one byte more is refused, though both sizes round to 10.00 MB.
test.each([
  { attached: 0, offered: files(7), kept: 5, complaints: [tooMany] },
  { attached: 3, offered: files(4), kept: 5, complaints: [tooMany] },
  { attached: 0, offered: [file('REPORT.PDF'), file('a.txt', 10 * MB)], kept: 2, complaints: [] },
  {
    attached: 0,
    offered: [file('Makefile'), file('a.csv'), file('b.txt', 10 * MB + 1), file('c.txt')],
    kept: 1,
    complaints: [
      '지원되지 않는 파일 형식입니다: Makefile',
      '지원되지 않는 파일 형식입니다: a.csv (.csv)',
      '파일 크기가 너무 큽니다: b.txt (10.00 MB > 10.00 MB)',
    ],
  },
])('$offered.length files beside $attached: $kept stay', ({ attached, offered, kept, complaints }) => {
  const answer = attachFiles(files(attached), offered, 'deepseek');
  expect(answer.files).toHaveLength(kept);
  expect(answer.complaints).toEqual(complaints);
});

test('a model that sees nothing gets a picture with a warning, and none that it would refuse', () => {
  expect(attachPictures([], [file('a.png')], 'deepseek').complaints).toEqual([
    expect.stringContaining('이미지 분석을 지원하지 않습니다'),
  ]);
  // A refused picture gets only the complaint about its format, because the warning needs at least
  // one picture that was taken.
  expect(attachPictures([], [file('a.gif')], 'deepseek').complaints).toEqual([
    expect.stringContaining('지원되지 않는'),
  ]);
  expect(attachPictures([], [file('a.gif')], 'claude')).toMatchObject({ complaints: [] });
});

test('another language model keeps what it takes, and tells once what it does not', () => {
  const mixed = [file('a.csv'), ...files(6)];
  const { files: kept, complaints } = pruneAttachments(mixed, 'deepseek');
  // The .csv goes first, then the limit of five cuts the sixth .txt.
  expect(kept).toEqual(mixed.slice(1, 6));
  expect(complaints).toHaveLength(1);
  expect(pruneAttachments(kept, 'claude')).toEqual({ files: kept, complaints: [] });
});

test('a file that is only called ".sql" is no script', () => {
  expect(['.sql', 'A.SQL', 'b.jpeg', 'c.json', 'd'].map((name) => kindOfFile(file(name)))).toEqual([
    'other',
    'sql',
    'picture',
    'text',
    'other',
  ]);
});

test.each([
  ['', 0, 0, 1],
  ['SELECT 1;\r\nSELECT 2;\r\n', 2, 0, 3],
  ["create   table a (b int); -- CREATE TABLE c\nINSERT INTO a VALUES ('x;y');CREATE TABLE", 4, 2, 2],
])('a script is counted: %j', (script, statements, tableCount, totalLines) => {
  expect(analyzeSql(script)).toMatchObject({ tableCount, totalLines });
  expect(analyzeSql(script).statements).toHaveLength(statements);
});

test('the first word says what a statement is for', () => {
  expect(['drop\ttable a', 'Update a', '-- select'].map((text) => kindOfStatement(text).category)).toEqual([
    'ddl',
    'update',
    'other',
  ]);
});
