/*
 * Runs writeDefault over a table of defaults as they may be typed. A row holds the raw value, the
 * column's type and one expected result per database, and its values are written for all four
 * databases before the results are compared as one list. So a row shows both what a default
 * becomes and where it is refused.
 */
import { expect, test } from 'vitest';
import type { DatabaseKind } from './reservedWords';
import { writeDefault } from './writeDefault';

/**
 * The order here is the order of results in each row below: moving an entry would shift what each
 * column of the table means.
 */
const KINDS: DatabaseKind[] = ['mysql', 'oracle', 'postgresql', 'mssql'];

/**
 * What writeDefault returns when it refuses a default. It differs from the text 'NULL', which is a
 * default to be written.
 */
const NONE = undefined;
/**
 * Has to give as many entries as KINDS, or the lists can't be equal.
 */
const everywhere = (value: string | undefined) => [value, value, value, value];

// Limits are met exactly: NUMBER(4,2) leaves 4 - 2 = 2 digits before the point, so 100 is refused,
// as it is not below 10 ** 2. b'101' is 5, and only a BIT(8) in PostgreSQL gets it as eight bits,
// '00000101'.
test.each<[value: string, type: string, expected: (string | undefined)[]]>([
  ['abc', 'VARCHAR2', everywhere("'abc'")],
  ['abc', '', everywhere("'abc'")],
  ["'N'", 'CHAR', everywhere("'N'")],
  ["('N')", 'CHAR(1)', everywhere("'N'")],
  ["'it''s'::character varying", 'VARCHAR', everywhere("'it''s'")],
  ['(미정)', 'VARCHAR', ["'(미정)'", "'(미정)'", "'(미정)'", "N'(미정)'"]],
  ['none(yet)', 'VARCHAR', everywhere("'none(yet)'")],
  ['0', 'CHAR', everywhere("'0'")],
  ['null', 'VARCHAR', everywhere('NULL')],
  ['too long', 'VARCHAR(3)', everywhere(NONE)],
  ["'{}'", 'TEXT', ["('{}')", "'{}'", "'{}'", "'{}'"]],
  ["'{}'::jsonb", 'JSONB', ["('{}')", "'{}'", "'{}'", "'{}'"]],
  ['none', 'JSON', [NONE, "'none'", NONE, "'none'"]],
  ['none', 'UUID', ["'none'", "'none'", NONE, "'none'"]],
  ['CURRENT_TIMESTAMP', 'CHAR(8)', everywhere(NONE)],
  ['100', 'NUMBER(4,2)', everywhere(NONE)],
  ['-1.5', 'NUMBER', everywhere('-1.5')],
  ['((0))', 'INTEGER', everywhere('0')],
  ["'7'", 'DOUBLE', everywhere('7')],
  ['true', 'INTEGER', everywhere('1')],
  ['abc', 'INTEGER', everywhere(NONE)],
  ["b'101'", 'BIT(8)', ['5', '5', "B'00000101'", '5']],
  ["b'101'", 'INTEGER(10)', everywhere('5')],
  ['no', 'BOOLEAN', ['0', '0', 'FALSE', '0']],
  ["'N'", 'BOOLEAN', ['0', '0', 'FALSE', '0']],
  ['Y', 'BOOLEAN', ['1', '1', 'TRUE', '1']],
  ['2', 'BOOLEAN', ['2', '2', NONE, NONE]],
  ['2024.1.5', 'DATE', ["'2024-01-05'", "DATE '2024-01-05'", "'2024-01-05'", "'2024-01-05'"]],
  ['0000-00-00', 'DATE', everywhere(NONE)],
  ['2024-02-30', 'DATETIME', everywhere(NONE)],
  ['now()', 'TIMESTAMP', everywhere('CURRENT_TIMESTAMP')],
  ["'now'", 'TIMESTAMP', everywhere('CURRENT_TIMESTAMP')],
  ['SYSDATE', 'INTEGER', everywhere(NONE)],
  [
    'CAST(GETDATE() AS DATE)',
    'DATE',
    ['(CURRENT_DATE)', 'CURRENT_DATE', 'CURRENT_DATE', 'CAST(CURRENT_TIMESTAMP AS DATE)'],
  ],
  ['gen_random_uuid()', 'VARCHAR', [NONE, NONE, 'gen_random_uuid()', NONE]],
  ['(newid())', 'UNIQUEIDENTIFIER', [NONE, NONE, NONE, 'newid()']],
  ["to_char(SYSDATE, 'YYYY')", 'CHAR', [NONE, "to_char(SYSDATE, 'YYYY')", NONE, NONE]],
  ["now() + '1 day'::interval", 'TIMESTAMP', [NONE, NONE, "(now() + '1 day'::interval)", NONE]],
  ["nextval('order_id'::regclass)", 'BIGINT', everywhere(NONE)],
  ['our_number(1)', 'INTEGER', ['(our_number(1))', 'our_number(1)', 'our_number(1)', 'our_number(1)']],
  ['0); DROP TABLE X; --', 'INTEGER', everywhere(NONE)],
  ['f(1)) , (g(1)', 'INTEGER', everywhere(NONE)],
  ["f('\\'); DROP TABLE X; --')", 'INTEGER', everywhere(NONE)],
  ["f('); DROP TABLE X; --", 'CHAR', everywhere("'f(''); DROP TABLE X; --'")],
])('the default %s of type %s', (value, dataType, expected) => {
  // Only dataType is given, so a length has to stand within the type itself, as in CHAR(8).
  expect(KINDS.map((kind) => writeDefault(value, { dataType }, kind))).toEqual(expected);
});
