/*
 * Pins down how names, texts and column types are spelled in each database. The tests hand one
 * input to quoteName, quoteText or writeType once per database and compare the results as one
 * list, so a change meant for one database shows up if it touches another.
 */
import { expect, test } from 'vitest';
import type { DatabaseKind } from './reservedWords';
import { quoteName, quoteText } from './writeSql';
import { writeType } from './writeType';

/**
 * Expected lists follow this order, so a new database needs a further entry in each of them.
 */
const KINDS: DatabaseKind[] = ['mysql', 'oracle', 'postgresql', 'mssql'];

// Quotes appear only where needed: Oracle takes no leading underscore, and DATE is reserved there
// alone. Within quotes only the closing sign is doubled, so "]" becomes "]]" in SQL Server while
// its "[" would stay single.
test.each([
  ['고객_2', ['고객_2', '고객_2', '고객_2', '고객_2']],
  ['_X', ['_X', '"_X"', '_X', '_X']],
  ['order', ['`order`', '"order"', '"order"', '[order]']],
  ['DATE', ['DATE', '"DATE"', 'DATE', 'DATE']],
  ['1차', ['`1차`', '"1차"', '"1차"', '[1차]']],
  ['A"`]; DROP', ['`A"``]; DROP`', '"A""`]; DROP"', '"A""`]; DROP"', '[A"`]]; DROP]']],
])('the name %s', (name, expected) => {
  expect(KINDS.map((kind) => quoteName(name, kind))).toEqual(expected);
});

// The input ends in a single backslash, which only MySQL doubles. The N comes from the Korean
// letter: a text of plain ASCII would go without it in SQL Server too.
test("a text keeps its quotes and backslashes in each database's way", () => {
  expect(KINDS.map((kind) => quoteText("가's \\", kind))).toEqual([
    "'가''s \\\\'",
    "'가''s \\'",
    "'가''s \\'",
    "N'가''s \\'",
  ]);
});

// Type, length and precision come first; a length may also stand within the type. TIMESTAMP(9) is
// cut to 6 digits in MySQL, its most, but keeps 9 in Oracle. DATETIME with 6 gets no digits in
// Oracle, where 6 is usual anyway. Text that is no type ends up like an empty one, so none of it
// reaches the SQL.
test.each<[string, string, string, string[]]>([
  ['', '', '', ['VARCHAR(255)', 'VARCHAR2(255)', 'VARCHAR(255)', 'NVARCHAR(255)']],
  ['VARCHAR2', '20 BYTE', '', ['VARCHAR(20)', 'VARCHAR2(20 BYTE)', 'VARCHAR(20)', 'NVARCHAR(20)']],
  ['char(5 char)', '', '', ['char(5)', 'char(5 CHAR)', 'char(5)', 'char(5)']],
  ['NVARCHAR2', '20', '', ['VARCHAR(20)', 'NVARCHAR2(20)', 'VARCHAR(20)', 'NVARCHAR(20)']],
  ['NUMBER', '7', '4', ['DECIMAL(7,4)', 'NUMBER(7,4)', 'NUMERIC(7,4)', 'DECIMAL(7,4)']],
  ['decimal( 10, 2 )', '', '', ['DECIMAL(10,2)', 'NUMBER(10,2)', 'NUMERIC(10,2)', 'DECIMAL(10,2)']],
  ['NUMBER(15.2)', '', '', ['DECIMAL(15,2)', 'NUMBER(15,2)', 'NUMERIC(15,2)', 'DECIMAL(15,2)']],
  ['INTEGER', '10', '', ['INT', 'NUMBER(10)', 'INTEGER', 'INT']],
  ['NUMBER', '', '', ['DECIMAL(38,10)', 'NUMBER', 'NUMERIC', 'DECIMAL(38,10)']],
  ['double', '', '', ['double', 'BINARY_DOUBLE', 'DOUBLE PRECISION', 'FLOAT']],
  ['BINARY_FLOAT', '', '', ['DOUBLE', 'BINARY_FLOAT', 'DOUBLE PRECISION', 'FLOAT']],
  ['MONEY', '', '', ['DECIMAL(19,4)', 'NUMBER(19,4)', 'MONEY', 'MONEY']],
  ['CLOB', '', '', ['TEXT', 'CLOB', 'TEXT', 'NVARCHAR(MAX)']],
  ['TINYINT', '1', '', ['TINYINT', 'NUMBER(1)', 'BOOLEAN', 'TINYINT']],
  ['uuid', '', '', ['VARCHAR(255)', 'VARCHAR2(255)', 'uuid', 'NVARCHAR(255)']],
  ['citext', '', '', ['TEXT', 'CLOB', 'TEXT', 'NVARCHAR(MAX)']],
  ['GEOMETRY', '', '', ['GEOMETRY', 'CLOB', 'TEXT', 'GEOMETRY']],
  ['GEOGRAPHY', 'Polygon,4326', '', ['TEXT', 'CLOB', 'TEXT', 'GEOGRAPHY']],
  ['VECTOR', '3', '', ['VECTOR(3)', 'VECTOR(3)', 'VECTOR(3)', 'VECTOR(3)']],
  ['INT(10) UNSIGNED', '', '', ['INT UNSIGNED', 'NUMBER(10)', 'BIGINT', 'BIGINT']],
  ['BIGINT UNSIGNED', '', '', ['BIGINT UNSIGNED', 'NUMBER(20)', 'NUMERIC(20)', 'DECIMAL(20)']],
  ['BIT', '8', '', ['BIT(8)', 'NUMBER(20)', 'BIT(8)', 'DECIMAL(20)']],
  ['DATETIME', '0', '', ['DATETIME', 'DATE', 'TIMESTAMP', 'DATETIME2']],
  ['DATETIME', '6', '', ['DATETIME(6)', 'TIMESTAMP', 'TIMESTAMP', 'DATETIME2']],
  [
    'TIMESTAMP(9) WITH TIME ZONE',
    '',
    '',
    ['TIMESTAMP(6)', 'TIMESTAMP(9) WITH TIME ZONE', 'TIMESTAMP WITH TIME ZONE', 'DATETIME2'],
  ],
  ['INT); DROP TABLE X; --', '', '', ['VARCHAR(255)', 'VARCHAR2(255)', 'VARCHAR(255)', 'NVARCHAR(255)']],
])('the type %s (%s, %s)', (dataType, dataLength, dataPrecision, expected) => {
  const fields = { dataType, dataLength, dataPrecision };
  expect(KINDS.map((kind) => writeType(fields, kind))).toEqual(expected);
});

// The 100 is the key length, used because TEXT has no length of its own. PostgreSQL has no
// substitute type for keys and keeps TEXT.
test('a long text in a key gets a length where the database wants one', () => {
  const types = KINDS.map((kind) => writeType({ dataType: 'TEXT' }, kind, 100));
  expect(types).toEqual(['VARCHAR(100)', 'VARCHAR2(100)', 'TEXT', 'NVARCHAR(100)']);
});
