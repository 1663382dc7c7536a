/*
 * Checks that SQL scripts become sound models and that models survive the way through their own
 * scripts. A script usually passes through analyzeDDL and buildModelFromDDL, and the result is
 * compared as short text: tables with their columns, and lines between tables. Some tests first
 * write the script with generateDDL and read it back; others feed in dumps and migrations of four
 * databases, full of text that only looks like a statement. A further group reads a script beside
 * a model that exists already, where analyzeDDL reports the differences and addTables brings in
 * the new tables and lines.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { sketchDDL } from '@/assistant/tools/sketchDDL';
import { uniqueKeysOf } from '@/model/attributes/uniqueKeys';
import { getHandleSide } from '@/model/records/handles';
import type { ModelRecord } from '@/model/records/model';
import { isEntity } from '@/model/records/nodes';
import { readModel } from '@/model/records/readModel';
import { connectEntities } from '@/model/relationships/createRelationship';
import { removeRelationship } from '@/model/relationships/removeRelationship';
import { resolveAttributeConflicts } from '@/model/relationships/resolveAttributeConflicts';
import type { DatabaseKind } from '@/model/sql/reservedWords';
import { buildModel } from '../../../test/buildModel';
import { buildNamed } from '../../../test/buildNamed';
import { faultsOf } from '../../../test/checkModel';
import { addTables } from './addTables';
import { analyzeDDL } from './analyzeDDL';
import { buildModelFromDDL, drawTables, tablesIn } from './buildModelFromDDL';
import { generateDDL } from './generateDDL';
import { tablesInProject } from './shareNames';

/**
 * The usual way in for these tests. The dialect is left to detection, and comments are mapped with
 * 'both', so they show up in names as well as in descriptions.
 */
const importScript = (script: string) => {
  const analysis = analyzeDDL(script, 'auto');
  const model = buildModelFromDDL(analysis.parsed, { modelName: '가져온 모델', commentMapping: 'both' });
  // Runs on each import, so a test about something else still fails when the model it gets breaks
  // a rule of faultsOf.
  expect(faultsOf(model)).toEqual([]);
  return { analysis, model };
};

/** Tables with their columns, and lines by the physical names of their ends. */
function outlineOf(model: ModelRecord) {
  // Attributes and lines know their entity by id alone; this map turns ids into physical names, so
  // that the expected values can be read and don't depend on generated ids.
  const tableOf = new Map(
    model.nodes.filter(isEntity).map((node) => [node.id, node.data.physicalName ?? '']),
  );
  // A column is its symbol and its name: `#id` is an identifier, `*name` must be filled, `oname`
  // may be empty. A line reads parent, child and whether it is identifying, as in `customer orders
  // false`. Lines are sorted, so their order isn't tested; that of tables and columns is.
  return {
    tables: model.attrs.map(({ entityId, items }) =>
      [tableOf.get(entityId), ...items.map((item) => item.symbol + (item.physicalName ?? ''))].join(' '),
    ),
    lines: model.edges
      .map(({ source, target, data }) =>
        [tableOf.get(source), tableOf.get(target), data?.isIdenRel].join(' '),
      )
      .sort(),
  };
}

/**
 * Resolved from the place of this module, so the tests find the samples whatever the working
 * directory is.
 */
const SAMPLES = new URL('../../../resources/samples/', import.meta.url);
const KINDS: DatabaseKind[] = ['postgresql', 'mysql', 'oracle', 'mssql'];

// Pairs each sample with each database. A file added to the folder is tested without a change
// here, so it must be a model that readModel accepts.
test.each(readdirSync(SAMPLES).flatMap((file) => KINDS.map((kind) => [file, kind] as const)))(
  '%s comes back from its script for %s',
  (file, kind) => {
    const sample = readModel(JSON.parse(readFileSync(new URL(file, SAMPLES), 'utf8')));
    // Throws the file name, since an unreadable sample would otherwise fail later with an error
    // that doesn't tell which one it was.
    if (!sample) throw new Error(file);
    const options = {
      dbType: kind,
      includeComments: true,
      includeFK: true,
      dropIfExists: true,
      schemaName: '',
    };
    const { ddl } = generateDDL(sample, options);
    const { analysis, model } = importScript(ddl);
    // Three lists are joined into one, so a failure shows the messages themselves and where
    // reading went wrong.
    expect([...analysis.errors, ...analysis.warnings, ...analysis.parsed.errors]).toEqual([]);
    // The same script read beside the model it came from must report no difference. This is a
    // second check, apart from the import, as here names, types and defaults are compared with the
    // known tables.
    expect(analyzeDDL(ddl, 'auto', tablesIn(sample)).warnings).toEqual([]);
    expect(outlineOf(model)).toEqual(outlineOf(sample));
    // The sample is filtered, as a script has no place for nodes that aren't entities. The
    // imported model isn't filtered, so an extra node there would fail the test.
    expect(model.nodes.map((node) => node.data.entityName)).toEqual(
      sample.nodes.filter(isEntity).map((node) => node.data.entityName),
    );
  },
);

test.each(KINDS)('names that are words of SQL come back from the script for %s', (dbType) => {
  // Words that open a constraint or a clause are the hard ones: read as such, the column would be
  // lost. The table is called COLUMN for the same reason. `#KEY번호:KEY` makes an identifier with
  // the logical name KEY번호 and the physical name KEY.
  const names = ['CONSTRAINT', 'PRIMARY', 'FOREIGN', 'CHECK', 'UNIQUE', 'KEY', 'COMMENT'];
  const model = buildModel({ COLUMN: names.map((name) => `#${name}번호:${name}`) });
  const options = { dbType, includeComments: true, includeFK: true, dropIfExists: true, schemaName: '' };
  const { items } = importScript(generateDDL(model, options).ddl).model.attrs[0];
  // The logical name travels as a comment and the physical one as the column name, so both ways
  // are checked, in order.
  expect(items.map((item) => [item.physicalName, item.text])).toEqual(
    names.map((name) => [name, `${name}번호`]),
  );
});

/**
 * Many lines are traps. The apostrophe in the first line must not open a string, and neither the
 * data behind COPY nor the function body may yield the tables `wrong` and `wrong2`. Partitions of
 * `orders` don't become tables. `birth` rests on `year`, which brings INTEGER, the default 2000
 * and NOT NULL to `movie.born`. Children made with INHERITS take the columns of their parent, and
 * later changes to `movie_old` must not reach `movie`. `old.customer` is a table apart from
 * `public.customer`.
 */
const PG_DUMP = `
\\restrict it's
SET statement_timeout = 0; -- as in \`psql\`
CREATE TYPE public.grade AS ENUM ('good', 'bad');
CREATE DOMAIN public.year AS integer DEFAULT 2000 NOT NULL CHECK (VALUE > 1900);
CREATE DOMAIN public.birth public.year;
CREATE TABLE public.customer (
    id integer NOT NULL,
    "Full Name" character varying(100)
      DEFAULT 'a, b)'::character varying
      NOT NULL,
    tags text[],
    extra jsonb,
    score numeric(5,2) DEFAULT (0)::numeric,
    key varchar(10) DEFAULT ''::character varying,
    joined timestamp(6) with time zone DEFAULT now(),
    yn bpchar(1), mark char
);
COPY public.customer (id, "Full Name") FROM stdin;
1	it's; CREATE TABLE wrong (a int);
\\.
CREATE FUNCTION f() RETURNS void AS $body$ BEGIN; CREATE TABLE wrong2 (a int); END $body$ LANGUAGE plpgsql;
CREATE UNLOGGED TABLE public.orders (id integer NOT NULL, customer_id integer REFERENCES customer ON DELETE SET DEFAULT);
CREATE TABLE public.orders_2024 (id integer NOT NULL, customer_id integer);
CREATE TABLE public.orders_2025 PARTITION OF public.orders DEFAULT;
ALTER TABLE ONLY public.orders ATTACH PARTITION public.orders_2024 FOR VALUES FROM (1) TO (9);
ALTER TABLE ONLY public.orders_2025 ADD CONSTRAINT fk FOREIGN KEY (customer_id) REFERENCES public.customer (id);
CREATE TABLE public.film (fulltext tsvector, spatial boolean, exclude double precision, price money, codes _int4);
CREATE TABLE public.movie (born public.birth, CHECK (born > 0), price money NOT NULL, rated public.grade) INHERITS (public.film);
CREATE TABLE public.movie_old (CHECK (born < 2000)) INHERITS (public.movie);
CREATE TABLE old.customer (code integer);
ALTER TABLE ONLY public.customer
    ADD CONSTRAINT customer_pkey PRIMARY KEY (id);
ALTER TABLE ONLY public.orders ADD CONSTRAINT orders_pkey PRIMARY KEY (id);
ALTER TABLE ONLY old.customer ADD CONSTRAINT old_pkey PRIMARY KEY (code);
ALTER TABLE ONLY public.movie_old ALTER COLUMN exclude SET DEFAULT 0.5;
ALTER TABLE ONLY public.movie_old ALTER COLUMN codes SET NOT NULL, ALTER price DROP NOT NULL;
COMMENT ON TABLE public.customer IS '1) 신규; 고객';
COMMENT ON TABLE old.customer IS '옛 고객';
`;

/**
 * The comment of `id` holds an escaped quote, a bracket and a comma, and the enum a value with a
 * bracket, so neither may end a column early. `fulltext` and `spatial` are columns, while FULLTEXT
 * KEY and SPATIAL INDEX start index lines. `best` is made as a table, dropped and made again as a
 * view, so it must not remain. The procedure between the DELIMITER lines holds an apostrophe in a
 * comment and a table that must not appear.
 */
const MYSQL_DUMP = `
CREATE TABLE \`customer\` (
  \`id\` int(11) unsigned NOT NULL AUTO_INCREMENT COMMENT 'it\\'s 1) 신규, 2) 기존',
  \`key\` tinyint(1) DEFAULT b'0',
  \`fulltext\` float(7,4), spatial double DEFAULT 0.5,
  \`kind\` enum('a)','b,c') CHARACTER SET utf8 DEFAULT 'a)' COMMENT 'first, last name',
  \`at\` datetime DEFAULT CURRENT_TIMESTAMP ON UPDATE CURRENT_TIMESTAMP,
  KEY \`at_key\` (\`at\`), FULLTEXT KEY \`text_key\` (\`kind\`), SPATIAL INDEX (\`kind\`), FULLTEXT (\`kind\`)
) ENGINE=InnoDB COMMENT='고객'
 PARTITION BY HASH (\`id\`) (PARTITION p0 COMMENT = '첫째');
CREATE TABLE \`best\` (\`id\` int);
DROP TABLE IF EXISTS \`shop\`.\`best\`;
CREATE ALGORITHM=UNDEFINED DEFINER=\`root\`@\`localhost\` SQL SECURITY DEFINER VIEW \`best\` AS SELECT 1 AS \`id\`;
DELIMITER $$
CREATE PROCEDURE p() BEGIN
  SELECT 1; -- it's
  CREATE TABLE wrong (a int);
END$$
DELIMITER ;
CREATE TABLE \`orders\` (\`id\` int NOT NULL, \`customer_id\` int NOT NULL); # orders
ALTER TABLE \`customer\` ADD PRIMARY KEY (\`id\`), ADD KEY \`x\` (\`kind\`);
ALTER TABLE \`orders\`
  ADD PRIMARY KEY (\`id\`,\`customer_id\`),
  ADD CONSTRAINT \`fk\` FOREIGN KEY (\`customer_id\`) REFERENCES \`customer\` (\`id\`) ON DELETE CASCADE;
ALTER TABLE \`orders\` COMMENT = "주문";
`;

const MSSQL_SCRIPT = `
USE [shop]
GO
CREATE TYPE [dbo].[Phone] FROM [nvarchar](25) NOT NULL
GO
CREATE TABLE #work (a int)
CREATE TABLE [dbo].[customer](
	[id] [int] IDENTITY(1,1) NOT NULL,
	[first name] [nvarchar](max) NULL,
	[price] [decimal](10, 2) NOT NULL,
	[phone] [dbo].[Phone] NULL, [paid] [money] NULL, [rate] [real] NULL, fulltext nvarchar(max), [photo] [varbinary](max),
	[total]  AS ([price]*(2)),
 PERIOD FOR SYSTEM_TIME ([from], [to]),
 INDEX [by_price] NONCLUSTERED ([price] ASC),
 CONSTRAINT [PK_c] PRIMARY KEY CLUSTERED ([id] ASC) WITH (PAD_INDEX = OFF) ON [PRIMARY]
) ON [PRIMARY]
GO
CREATE TABLE [dbo].[orders]([id] [int] NOT NULL PRIMARY KEY, [customer_id] [int] NULL, [payer] [int] NULL)
go
ALTER TABLE [dbo].[customer] ADD  CONSTRAINT [DF]  DEFAULT ((0)) FOR [price]
GO
ALTER TABLE [dbo].[orders]  WITH CHECK ADD  CONSTRAINT [FK] FOREIGN KEY([customer_id])
REFERENCES [dbo].[customer] ([id]), CONSTRAINT [FK2] FOREIGN KEY([payer]) REFERENCES [dbo].[customer] ([id])
GO
ALTER TABLE [dbo].[orders] CHECK CONSTRAINT [FK]
GO
EXEC sys.sp_addextendedproperty @name=N'MS_Description', @value=N'1) 신규' , @level0type=N'SCHEMA',@level0name=N'dbo', @level1type=N'TABLE',@level1name=N'customer', @level2type=N'COLUMN',@level2name=N'id'
EXECUTE [sys].[sp_addextendedproperty] N'MS_Description', N'성, 이름', N'SCHEMA', [dbo], N'TABLE', [customer], N'COLUMN', [first name];
DECLARE @v sql_variant SET @v = N'주문'
EXECUTE sp_updateextendedproperty N'MS_Description', @v, N'SCHEMA', @schema, N'TABLE', N'orders'
`;

/**
 * The apostrophe behind PROMPT and the semicolon in the comment must not disturb the reading, and
 * a slash on its own line ends a statement. The SUPPLEMENTAL LOG line is no column. ORDERS gets
 * its keys afterwards, and MODIFY makes CUST required, which shows as `*CUST` in the expected
 * table.
 */
const ORACLE_SCRIPT = `
PROMPT it's the shop
CREATE TABLE "SHOP"."CUSTOMER" (
  ID NUMBER(10,0) GENERATED BY DEFAULT AS IDENTITY,
  NAME VARCHAR2(20 BYTE) DEFAULT 'x''y' NOT NULL ENABLE, -- 이름; 필수
  SUPPLEMENTAL LOG DATA (ALL) COLUMNS,
  CONSTRAINT PK_C PRIMARY KEY (ID) USING INDEX
) TABLESPACE "USERS"
/
CREATE TABLE ORDERS (ID NUMBER, CUST NUMBER(10), MGR NUMBER(*,0), RATE BINARY_DOUBLE, OPENED DATE DEFAULT DATE '2024-01-05', SHARE_ FLOAT(126))
/
ALTER TABLE ORDERS ADD (CONSTRAINT PK_O PRIMARY KEY (ID),
  CONSTRAINT FK_O FOREIGN KEY (CUST) REFERENCES SHOP.CUSTOMER (ID));
ALTER TABLE ORDERS MODIFY (CUST CONSTRAINT NN_CUST NOT NULL ENABLE);
`;

// A column is written as symbol and name, type, length with precision, and default, parted by
// bars: `*price|DECIMAL|10,2|0` is a required DECIMAL(10,2) with default 0. The number before the
// tables tells how many statements the parser reports as skipped; it changes when a statement is
// added to a script above or becomes readable.
test.each<[string, string, skipped: number, tables: string[], lines: string[]]>([
  [
    'PostgreSQL',
    PG_DUMP,
    5,
    [
      "customer #id|INTEGER|| *Full Name|VARCHAR|100|a, b) otags|TEXT|| oextra|TEXT|| oscore|DECIMAL|5,2|0 okey|VARCHAR|10|'' ojoined|TIMESTAMP WITH TIME ZONE|6|now() oyn|VARCHAR|1| omark|VARCHAR|1|",
      'orders #id|INTEGER|| ocustomer_id|INTEGER||',
      'film ofulltext|TEXT|| ospatial|BOOLEAN|| oexclude|DOUBLE|| oprice|DECIMAL|19,2| ocodes|TEXT||',
      "movie ofulltext|TEXT|| ospatial|BOOLEAN|| oexclude|DOUBLE|| *price|DECIMAL|19,2| ocodes|TEXT|| *born|INTEGER||2000 orated|VARCHAR|'good', 'bad'|",
      "movie_old ofulltext|TEXT|| ospatial|BOOLEAN|| oexclude|DOUBLE||0.5 oprice|DECIMAL|19,2| *codes|TEXT|| *born|INTEGER||2000 orated|VARCHAR|'good', 'bad'|",
      'customer #code|INTEGER||',
    ],
    ['customer orders false'],
  ],
  [
    'MySQL',
    MYSQL_DUMP,
    3,
    [
      "customer #id|INT UNSIGNED|| okey|BOOLEAN||0 ofulltext|DOUBLE|| ospatial|DOUBLE||0.5 okind|VARCHAR|'a)','b,c'|a) oat|DATETIME||CURRENT_TIMESTAMP",
      'orders #id|INTEGER|| #customer_id|INTEGER||',
    ],
    ['customer orders true'],
  ],
  [
    'SQL Server',
    MSSQL_SCRIPT,
    4,
    [
      'customer #id|INTEGER|| ofirst name|TEXT|| *price|DECIMAL|10,2|0 ophone|VARCHAR|25| opaid|DECIMAL|19,4| orate|DOUBLE|| ofulltext|TEXT|| ophoto|BLOB|| ototal|||',
      'orders #id|INTEGER|| ocustomer_id|INTEGER|| opayer|INTEGER||',
    ],
    ['customer orders false', 'customer orders false'],
  ],
  [
    'Oracle',
    ORACLE_SCRIPT,
    0,
    [
      "CUSTOMER #ID|DECIMAL|10,0| *NAME|VARCHAR|20 BYTE|x'y",
      'ORDERS #ID|DECIMAL|| *CUST|DECIMAL|10| oMGR|DECIMAL|38,0| oRATE|DOUBLE|| oOPENED|DATETIME|0|2024-01-05 oSHARE_|DOUBLE||',
    ],
    ['CUSTOMER ORDERS false'],
  ],
])('a script as %s writes it', (dialect, script, skipped, tables, lines) => {
  const { analysis, model } = importScript(script);
  const { detectedDialect, errors, skippedStatements } = analysis.parsed;
  // The dialect must be found from the script alone. The title of the case gives the expected
  // name: 'SQL Server' becomes 'sql server' and then 'mssql', the others are just lower-cased.
  expect({ detectedDialect, errors }).toEqual({
    detectedDialect: dialect.toLowerCase().replace('sql server', 'mssql'),
    errors: [],
  });
  // Counted so that a statement can't drop out of sight without the parser saying so.
  expect(skippedStatements).toHaveLength(skipped);
  for (const { items } of model.attrs) {
    for (const item of items) {
      // Writes the type, length and default into the name, so that outlineOf shows them too. An
      // absent precision becomes an empty array and vanishes when flattened: length 25 gives `25`,
      // length 10 with precision 2 gives `10,2`. The names in the nodes stay as they are, so the
      // lines still read plainly.
      item.physicalName += `|${item.dataType}|${[item.dataLength, item.dataPrecision ?? []].flat().join()}|${item.defaultValue}`;
    }
  }
  expect(outlineOf(model)).toEqual({ tables, lines });
});

// Pairs of a default as written and as the model keeps it. A plain string loses its quotes, but
// 'NULL' keeps them, as it would otherwise read like the keyword. A cast around a single literal
// is dropped, while casts inside a larger expression stay, since cutting there would change it.
// Some kept forms gain brackets, as `nanoid(21)` does.
test.each([
  ["'a'", 'a'],
  ["' '", "' '"],
  ["'NULL'", "'NULL'"],
  ['((0))', '0'],
  ['SYSDATE+7', 'SYSDATE+7'],
  ['10 * 2', '10 * 2'],
  ['7 % 4', '7 % 4'],
  ["'a' || 'b'", "'a' || 'b'"],
  ["now()::date + interval '7 days'", "now()::date + interval '7 days'"],
  ["now() + interval '7' day", "now() + interval '7' day"],
  ["now() - '7'::interval day", "now() - '7'::interval day"],
  ["'1 day'::interval", '1 day'],
  ['NULL::interval', 'NULL'],
  ["now() AT TIME ZONE 'utc'", "now() AT TIME ZONE 'utc'"],
  [
    'CASE WHEN 1 IS NOT NULL THEN CASE 1 WHEN 2 THEN 3 END END',
    'CASE WHEN 1 IS NOT NULL THEN CASE 1 WHEN 2 THEN 3 END END',
  ],
  ["ARRAY['a', 'b']::text[]", "ARRAY['a', 'b']::text[]"],
  ["(to_char(now(), 'YYYY'::text))::integer", "(to_char(now(), 'YYYY'::text))::integer"],
  ['"left"(md5(\'a\'::text), 8)', '"left"(md5(\'a\'::text), 8)'],
  ['(timeofday())::timestamp with time zone', '(timeofday())::timestamp with time zone'],
  ['(gen_random_uuid())::text', 'gen_random_uuid()'],
  ['nanoid(21)', '(nanoid(21))'],
  ['ARRAY[1, 2]', '(ARRAY[1, 2])'],
  ['CAST(1 AS bit)', '1'],
  ['(CONVERT([bit],(0)))', '0'],
  ["'a'::character varying(9) || 'b'", "'a'::character varying(9) || 'b'"],
  ["ON NULL 'N'", 'N'],
  ['USER', 'CURRENT_USER'],
  ["q'[it's]'", "it's"],
  ["Nq'!it's!'", "it's"],
])('the default %s is kept whole', (written, kept) => {
  // NOT NULL stands behind the default on purpose. Some defaults hold IS NOT NULL, commas or
  // keywords themselves, so `isNotNull` proves that the default ended at the right place and not
  // before.
  const { model } = importScript(`CREATE TABLE a (id INT DEFAULT ${written} NOT NULL);`);
  expect(model.attrs[0].items).toMatchObject([{ defaultValue: kept, isNotNull: true }]);
});

/**
 * Comments, foreign keys and drops are off, so what remains are the table statements with their
 * heading and remarks.
 */
const plainScript = (model: ModelRecord, dbType: DatabaseKind) =>
  generateDDL(model, {
    dbType,
    includeComments: false,
    includeFK: false,
    dropIfExists: false,
    schemaName: '',
  }).ddl;

test('types and defaults of Oracle come back to it, and its dates keep their time of day elsewhere', () => {
  const columns = [
    'A DATE DEFAULT TRUNC(SYSDATE) NULL',
    'B DATE DEFAULT CURRENT_DATE NULL',
    'C VARCHAR2(50 CHAR) NULL',
    'D VARCHAR2(50) DEFAULT USER NULL',
    'E NVARCHAR2(50) NULL',
    'F TIMESTAMP NULL',
  ];
  // Laid out as createTable does it, with two spaces before a column and a comma at the line end,
  // because the next check compares the text itself and not its meaning.
  const script = `CREATE TABLE T (\n  ${columns.join(',\n  ')}\n);`;
  const { model } = importScript(script);
  expect(plainScript(model, 'oracle')).toContain(script);
  // A DATE of Oracle holds a time of day, so it becomes TIMESTAMP here, and CURRENT_DATE becomes
  // CURRENT_TIMESTAMP; with a plain date the time would be lost. The order of NULL and DEFAULT
  // turns round as well.
  expect(plainScript(model, 'postgresql')).toContain('B TIMESTAMP NULL DEFAULT CURRENT_TIMESTAMP');
  const { analysis } = importScript('CREATE TABLE T (A NUMBER, B DATE DEFAULT SYSDATE);');
  // NUMBER and SYSDATE are enough to tell Oracle, so DATE is read as DATETIME although no dialect
  // was given.
  expect(analysis.parsed.tables[0].columns[1].dataType).toBe('DATETIME');
});

// Columns are named `engine` and `serial`, words that hint at another database when they stand
// alone. The detection matters because `made` changes its meaning with it: `timestamp` is a point
// in time in PostgreSQL but a ROWVERSION in SQL Server, and DATE in Oracle becomes DATETIME.
test.each([
  [
    'postgresql',
    `CREATE TABLE public.a (id integer, made timestamp without time zone, engine text, CHECK (engine = 'x'));
     ALTER TABLE public.a ALTER COLUMN id ADD GENERATED ALWAYS AS IDENTITY (SEQUENCE NAME public.s START WITH 1);
     ALTER TABLE ONLY public.a ADD PRIMARY KEY (id);`,
    'TIMESTAMP',
  ],
  ['oracle', 'CREATE TABLE a (serial VARCHAR2(9), made DATE);', 'DATETIME'],
  ['mssql', 'CREATE TABLE a (serial int IDENTITY (1,1), made timestamp);', 'ROWVERSION'],
])('a script of %s is known as such by more than one word', (dialect, script, type) => {
  const { parsed } = importScript(script).analysis;
  // The column at index 1 is `made` in all three scripts; keep it second when a case is added.
  expect([parsed.detectedDialect, parsed.tables[0].columns[1].dataType]).toEqual([dialect, type]);
});

test('an entity without attributes comes back from its script, and is named', () => {
  const { analysis, model } = importScript(
    plainScript(buildModel({ 고객: ['#번호'], 새엔터티: [] }), 'postgresql'),
  );
  // PostgreSQL accepts a table without columns, so the empty entity can be written there. Reading
  // it back is a warning and no error.
  expect(analysis).toMatchObject({ errors: [], warnings: ["테이블 '새엔터티'에 컬럼이 없습니다."] });
  // The entity without columns comes back with one attribute whose name is empty.
  expect(model.attrs.map(({ items }) => items.map((item) => item.text))).toEqual([['번호'], ['']]);
});

test('a table made like another one has what the script says of that, but none of its foreign keys', () => {
  // Two notations of the same idea: `b` and `c` take over defaults, comments and keys, one through
  // INCLUDING ALL, the other as MySQL does it. `d` has no INCLUDING and takes over names, types
  // and NOT NULL.
  const { model } = importScript(`
    CREATE TABLE a (id INT PRIMARY KEY, code INT DEFAULT 5 UNIQUE, ref INT REFERENCES a (id));
    COMMENT ON COLUMN a.code IS '코드'; COMMENT ON TABLE a IS '원본';
    CREATE TABLE b (LIKE a INCLUDING ALL);
    CREATE OR REPLACE TABLE c LIKE a;
    CREATE TABLE d (LIKE a);`);
  // The one line is that of `a` to itself. A copied foreign key would add a line for `b` or `c`.
  expect(model.edges).toHaveLength(1);
  expect(model.nodes.map(({ data }) => data.entityName)).toEqual(['원본', 'b', '원본', 'd']);
  // Skips the source table. The last entry is the number of unique keys; trim removes the blank
  // that an empty default leaves behind.
  const [, ...copies] = model.attrs.map((group) => [
    ...group.items.map((item) => `${item.symbol}${item.text} ${item.defaultValue}`.trim()),
    uniqueKeysOf(group).length,
  ]);
  const whole = ['#id', 'o코드 5', 'oref', 1];
  // For `d` the former key column is merely required, hence `*id`. `code` has lost its comment,
  // its default and its unique key.
  expect(copies).toEqual([whole, whole, ['*id', 'ocode', 'oref', 0]]);
});

test.each<[string, string, expected: string[], ignored?: string[]]>([
  [
    'MySQL changes',
    `CREATE TABLE a (id INT NOT NULL, nm INT NOT NULL, x INT, b_id INT REFERENCES b (no), PRIMARY KEY (id));
     CREATE TABLE b (no INT PRIMARY KEY);
     ALTER TABLE A CHANGE id id INT NOT NULL COMMENT '번호', CHANGE COLUMN nm name TEXT COMMENT '이름', DROP x,
       ADD COLUMN (y INT, z INT);
     ALTER TABLE b RENAME COLUMN no TO nr, RENAME TO c; RENAME TABLE c TO d;`,
    ['a #번호 o이름 ob_id oy oz', 'd #nr', 'd a false'],
  ],
  [
    'MySQL places and drops',
    `CREATE TABLE a (id int AUTO_INCREMENT PRIMARY KEY, b int, CONSTRAINT fk FOREIGN KEY (b) REFERENCES a (id));
     INSERT INTO a VALUES ("17\\" 모니터; 받침대");
     ALTER TABLE a RENAME c, ADD x int FIRST, ADD y int AFTER id, MODIFY b int COMMENT "2\\"" AFTER x,
       MODIFY y int AFTER gone;
     ALTER TABLE c DROP KEY fk, DROP FOREIGN KEY fk; ALTER TABLE c DROP FOREIGN KEY other;`,
    ['c ox o2" #id oy'],
    ['ALTER TABLE c DROP FOREIGN KEY other'],
  ],
  [
    'files of a migration tool make anew',
    `-- +goose Up
     CREATE TABLE a (id serial); CREATE TABLE c (id int);
     -- +goose Down
     DROP TABLE c; ALTER TABLE a DROP COLUMN id;
-- +goose Up
     CREATE TABLE a_new (id int, PRIMARY KEY (id)); DROP TABLE a; ALTER TABLE a_new RENAME TO a;
     DROP TABLE c; ALTER TABLE a ALTER COLUMN id TYPE bigint;
     -- +goose Down
     DROP TABLE a;`,
    ['c oid', 'a #id'],
    ['DROP TABLE c'],
  ],
  [
    'PostgreSQL makes',
    `CREATE TABLE a (id serial, n INT GENERATED ALWAYS AS IDENTITY); CREATE TABLE b (PRIMARY KEY (id)) INHERITS (a);
     CREATE TABLE c (up int REFERENCES c, x int UNIQUE, y int PRIMARY KEY);
     ALTER TABLE c DROP CONSTRAINT c_up_fkey, DROP CONSTRAINT c_pkey, DROP CONSTRAINT IF EXISTS c_x_key;
     CREATE TABLE d (key int CONSTRAINT up REFERENCES c, no int); ALTER TABLE d DROP CONSTRAINT up, RENAME key TO name;
     COMMENT ON COLUMN d.no IS '주문 ' '번호'; CREATE VIEW api.a AS SELECT 1; DROP TABLE a; DROP TABLE b;`,
    ['a *id *n', 'b #id *n', 'c oup ox *y', 'd oname o주문 번호'],
  ],
  [
    'files of another one hold the way back, too',
    `-- // 회원 추가
CREATE TABLE a (id int, x int);
-- //@UNDO
DROP TABLE a;

-- // 이름 추가
ALTER TABLE a ADD y int;
-- //@UNDO
ALTER TABLE a DROP COLUMN y;`,
    ['a oid ox oy'],
  ],
  [
    'PostgreSQL runs blocks',
    `DO $$ BEGIN CREATE DOMAIN no AS int NOT NULL; EXCEPTION WHEN duplicate_object THEN null; END $$;
     CREATE TABLE a (id int PRIMARY KEY, up no);
     DO LANGUAGE plpgsql $x$ BEGIN
       IF NOT EXISTS (SELECT 1 FROM pg_constraint) THEN ALTER TABLE a ADD FOREIGN KEY (up) REFERENCES a (id); END IF;
     END $x$;`,
    ['a #id *up', 'a a false'],
  ],
  [
    'made anew',
    `CREATE TABLE b (id int PRIMARY KEY); CREATE TABLE a (id int, b_id int REFERENCES b (id)); ALTER TABLE a ADD x int;
     DROP TABLE a; CREATE TABLE a (no int, b_id int); ALTER TABLE a ADD y int;
     CREATE TABLE IF NOT EXISTS a (z int); ALTER TABLE a RENAME TO c; CREATE TABLE IF NOT EXISTS a (z int);
     CREATE TABLE d (id int); ALTER TABLE d RENAME TO e; DROP TABLE e; CREATE TABLE e (v int);
     USE other; DROP TABLE IF EXISTS b; CREATE TABLE b (code int);`,
    ['b #id', 'c ono ob_id oy', 'a oz', 'e ov', 'b ocode'],
  ],
  [
    'migrations go on behind a dump',
    `RENAME TABLE a TO a_old; CREATE TABLE public.a (id int); CREATE TABLE s.c (id int); CREATE TABLE t.c (id int);
     ALTER TABLE a RENAME TO b; CREATE TABLE a (no int); CREATE TABLE IF NOT EXISTS public.b (z int);
     DROP TABLE s.c; DROP TABLE t.c; CREATE TABLE s.c (x int); CREATE TABLE t.c (y int);
     CREATE TABLE IF NOT EXISTS b (z int); DROP TABLE IF EXISTS c; CREATE TABLE c (z int);`,
    ['b oid', 'a ono', 'c ox', 'c oy', 'c oz'],
  ],
  [
    'SQL Server renames',
    `CREATE TABLE dbo.Tmp_a (id int, x int, y int, z nvarchar(9)); DROP TABLE dbo.a;
     EXEC sp_rename N'dbo.Tmp_a', N'a', 'OBJECT'; EXEC sp_rename '[dbo].[a].[id]', 'no', 'COLUMN';
     ALTER TABLE dbo.a DROP COLUMN x, y; ALTER TABLE a ADD [z z] int, z_z int; ALTER TABLE a DROP COLUMN [z z];`,
    ['a ono oz oz_z'],
  ],
  [
    'SQL Server needs no semicolons, and words of routines are names, too',
    `CREATE PARTITION FUNCTION f (int) AS RANGE FOR VALUES (1)
     CREATE TABLE Event (id int)
     CREATE TABLE a (Package int, b int)
     CREATE INDEX Trigger ON a (b)
     CREATE TABLE b (id int)
GO
     CREATE OR ALTER PROCEDURE View AS
     CREATE TABLE wrong (id int)`,
    ['Event oid', 'a oPackage ob', 'b oid'],
  ],
])('tables come as a script leaves them behind: %s', (_, script, expected, ignored = []) => {
  const { analysis, model } = importScript(script);
  // Takes the logical name, which a comment replaces where there is one. That is how `CHANGE
  // COLUMN nm name TEXT COMMENT '이름'` shows as `o이름`; it also shows that the NOT NULL, not being
  // repeated, is gone.
  const columns = model.attrs.map(({ items }) => items.map((item) => item.symbol + item.text).join(' '));
  // Relies on nodes and attribute groups standing in the same order, as the index of the one picks
  // the other.
  const tables = model.nodes.map(({ data }, i) => `${data.physicalName} ${columns[i]}`);
  // Tables and lines are compared as one list. In the first case `b` is renamed to `c` and then to
  // `d`, and its column `no` to `nr`; the line must follow and read `d a false`.
  expect([...tables, ...outlineOf(model).lines]).toEqual(expected);
  // A change that finds nothing to act on, such as dropping an unknown foreign key, must be
  // reported and not be swallowed.
  expect(analysis.parsed.ignoredChanges).toEqual(ignored);
});

// Three notations for the same change. The first holds IS NOT NULL inside USING, which must not
// make the column required. The second says nothing about NULL, which in SQL Server lets the
// column be empty.
test.each([
  'ALTER COLUMN a TYPE bigint USING CASE WHEN a IS NOT NULL THEN 1 END, ALTER a DROP NOT NULL',
  'ALTER COLUMN a BIGINT',
  'MODIFY (a BIGINT NULL)',
])('a column gets another type and may be empty: %s', (change) => {
  const { model } = importScript(`CREATE TABLE t (a INT DEFAULT 5 NOT NULL); ALTER TABLE t ${change};`);
  // The default 5 has to survive a change of type that doesn't mention it. As the list has one
  // entry, the match also fails if the change adds a column.
  expect(model.attrs[0].items).toMatchObject([{ dataType: 'BIGINT', symbol: 'o', defaultValue: '5' }]);
});

test('an alias of SQL Server stands for its type, in whatever way it is made', () => {
  // One alias is made with arguments by position and one by name with a bare word, neither ended
  // by a semicolon. The columns use them once plainly and once with a schema in brackets.
  const { model } = importScript(`
    EXEC sp_addtype N'ssn', 'varchar(11)', 'NOT NULL'
    EXECUTE sys.sp_addtype @typename = birth, @phystype = datetime
    CREATE TABLE a (id ssn, born [dbo].[birth])`);
  expect(model.attrs[0].items).toMatchObject([
    { dataType: 'VARCHAR', dataLength: '11' },
    { dataType: 'DATETIME' },
  ]);
});

test('an import tells of keys that it takes otherwise, and not of those in tables that it leaves alone', () => {
  // `version` is one part of a key of three columns, so a reference to it alone isn't one to the
  // primary key. The key also lists `version` before `k`, while the columns stand the other way
  // round.
  const script = `CREATE TABLE way_tags (way_id INT, k TEXT, version INT, PRIMARY KEY (way_id, version, k));
    CREATE TABLE ways (id INT PRIMARY KEY, version INT REFERENCES way_tags (version));`;
  const { analysis, model } = importScript(script);
  expect(analysis.warnings).toEqual([
    "'ways'의 FK(version)는 'way_tags'의 PK를 참조하지 않아 관계선만 생성됩니다.",
    "'way_tags': PK 순서(way_id, version, k)가 컬럼 순서(way_id, k, version)와 달라 컬럼 순서를 따릅니다.",
  ]);
  // Beside a model that has both tables the same script must be silent, because nothing is
  // imported and so nothing is taken otherwise.
  expect(analyzeDDL(script, 'auto', tablesIn(model)).warnings).toEqual([]);
});

test('an import names the columns whose numbers the database counts up: the model has no place for that', () => {
  // Eight ways to let the database count, in the column itself or in a later ALTER. Three columns
  // are bait: `n` is ordinary, `kind` has the word identity as its default text, and `m` is
  // computed from another column although it also says GENERATED ALWAYS.
  const { analysis, model } =
    importScript(`CREATE TABLE a (no INT PRIMARY KEY AUTO_INCREMENT, n INT, kind VARCHAR(9) DEFAULT 'identity');
    CREATE TABLE b (no BIGSERIAL PRIMARY KEY); CREATE TABLE c (no INT IDENTITY (1,1) PRIMARY KEY);
    CREATE TABLE d (no INT PRIMARY KEY DEFAULT nextval('d_no_seq'::regclass));
    CREATE TABLE e (no INT GENERATED BY DEFAULT AS IDENTITY PRIMARY KEY, m INT GENERATED ALWAYS AS (no) STORED);
    CREATE TABLE f (no INT PRIMARY KEY); ALTER TABLE f ALTER COLUMN no SET DEFAULT nextval('f_no_seq'::regclass);
    CREATE TABLE g (no INT PRIMARY KEY); ALTER TABLE g ALTER no ADD GENERATED ALWAYS AS IDENTITY (START WITH 1);
    CREATE TABLE h (no INT PRIMARY KEY); ALTER TABLE h MODIFY no INT NOT NULL AUTO_INCREMENT;`);
  // One warning names the columns together. The pattern is tied to the end of the message and
  // starts at the colon, so `a.n`, `a.kind` or `e.m` in the list would fail it.
  expect(analysis.warnings).toEqual([
    expect.stringMatching(/: a\.no, b\.no, c\.no, d\.no, e\.no, f\.no, g\.no, h\.no$/),
  ]);
  const more = "ALTER TABLE a ALTER COLUMN no SET DEFAULT nextval('a_no_seq'::regclass);";
  // Table `a` is in the model already, so counting in it is no news to the user.
  expect(analyzeDDL(more, 'auto', tablesIn(model)).warnings).toEqual([]);
});

// The third entry is how a dump of the same database might write the column; without a fourth both
// must count as equal. Numbers are compared by value, so 0 equals 0.00, but 10 isn't 1.00, and in
// a VARCHAR '1' and '1.0' are different texts. The BIGINT pair lies above 2^53, where JavaScript
// numbers skip some integers, and yet the digits must be reported as written.
test.each<[DatabaseKind, column: string, dumped: string, difference?: string]>([
  ['mysql', 'DECIMAL(15,2) DEFAULT 0', 'decimal(15,2) DEFAULT 0.00'],
  ['mysql', 'DECIMAL(15,2) DEFAULT 10', 'decimal(15,2) DEFAULT 1.00', '기본값이 다른 컬럼 c(10 → 1.00)'],
  [
    'mysql',
    'BIGINT DEFAULT 9999999999999999',
    'bigint DEFAULT 9999999999999998',
    '기본값이 다른 컬럼 c(9999999999999999 → 9999999999999998)',
  ],
  ['mysql', "DATETIME(3) DEFAULT '2024-01-05'", "datetime(3) DEFAULT '2024-01-05 00:00:00.000'"],
  ['mysql', "VARCHAR(9) DEFAULT '1'", "varchar(9) DEFAULT '1.0'", '기본값이 다른 컬럼 c(1 → 1.0)'],
  ['postgresql', "VARCHAR(9) DEFAULT lower('A')", "character varying(9) DEFAULT lower('A'::text)"],
  ['postgresql', 'TIMESTAMPTZ(3)', 'timestamp(3) with time zone'],
  ['oracle', 'DATE DEFAULT SYSDATE', 'DATE DEFAULT sysdate'],
  ['oracle', 'VARCHAR2(50)', 'VARCHAR2(50 BYTE)'],
  ['oracle', 'VARCHAR2(9)', 'VARCHAR2(9 CHAR)', '타입이 다른 컬럼 c(VARCHAR2(9) → VARCHAR2(9 CHAR))'],
  ['oracle', "VARCHAR2(9) DEFAULT 'y'", "VARCHAR2(9) DEFAULT 'Y'", '기본값이 다른 컬럼 c(y → Y)'],
])('in %s, %s is read beside a dump with %s', (kind, column, dumped, difference) => {
  const tableWith = (definition: string) => `CREATE TABLE a (id INT PRIMARY KEY, c ${definition});`;
  // The kind is given here, as a line such as `DECIMAL(15,2) DEFAULT 0` alone doesn't tell one
  // database from another.
  const { parsed } = analyzeDDL(tableWith(column), kind);
  const model = buildModelFromDDL(parsed, { modelName: '', commentMapping: 'both' });
  // Both definitions share the table and its `id`, so a warning can come from column `c` alone.
  expect(analyzeDDL(tableWith(dumped), kind, tablesIn(model)).warnings).toEqual(
    difference ? [`기존 테이블 'a': ${difference}`] : [],
  );
});

test('comments become names whole, whatever they hold', () => {
  const namesIn = (script: string) => importScript(script).model.attrs[0].items.map((item) => item.text);
  expect(namesIn(MYSQL_DUMP)).toEqual([
    "it's 1) 신규, 2) 기존",
    'key',
    'fulltext',
    'spatial',
    'first, last name',
    'at',
  ]);
  expect(namesIn(MSSQL_SCRIPT).slice(0, 2)).toEqual(['1) 신규', '성, 이름']);
  expect(importScript(MSSQL_SCRIPT).model.nodes[1].data.entityName).toBe('주문');
  // The logical name must fit on one line, so breaks and tabs become a blank and the ends are
  // trimmed, while the description keeps the text as written. A comment of blanks gives no name,
  // and the column name is used.
  const { model } = importScript("CREATE TABLE a (id INT COMMENT '고객\n\t번호 ', b INT COMMENT ' ');");
  expect(model.attrs[0].items).toMatchObject([
    { text: '고객 번호', description: '고객\n\t번호 ' },
    { text: 'b' },
  ]);
  expect(importScript(PG_DUMP).model.nodes[0].data.entityName).toBe('1) 신규; 고객');
  // The value ends in a backslash. Where that isn't an escape sign, the quote behind it closes the
  // string; read as MySQL does, the string would run on past the end of the statement.
  const path = "CREATE TABLE a (b INT); COMMENT ON TABLE a IS 'a comment'; COMMENT ON COLUMN a.b IS 'C:\\';";
  expect(namesIn(path)).toEqual(['C:\\']);
  // Takes out the semicolons and leaves blank lines between the statements, so their ends have to
  // be found without a sign.
  const withoutEnds = path.replaceAll('; ', '\n\n   ').replace(';', '');
  expect(namesIn(withoutEnds)).toEqual(['C:\\']);
  // The partition of `customer` has a COMMENT of its own behind that of the table, which must not
  // take its place.
  expect(importScript(MYSQL_DUMP).model.nodes.map((node) => node.data.entityName)).toEqual(['고객', '주문']);
});

test('a column in two foreign keys stays until both lines are gone', () => {
  // `ref` belongs to two foreign keys, to `a` and to `b`. `other` refers to a column that is
  // unique but not the primary key, so its line carries no mapped columns, and the import warns of
  // it.
  const { analysis, model } = importScript(`
    CREATE TABLE a (id INT PRIMARY KEY COMMENT '코드', code INT UNIQUE COMMENT '코드');
    CREATE TABLE b (id INT PRIMARY KEY);
    CREATE TABLE c (id INT PRIMARY KEY, ref INT REFERENCES a (id), other INT REFERENCES a (code),
      FOREIGN KEY (ref) REFERENCES b (id));`);
  expect(analysis.warnings).toEqual(["'c'의 FK(other)는 'a'의 PK를 참조하지 않아 관계선만 생성됩니다."]);
  const columnsOf = ({ attrs }: ModelRecord) => attrs[2].items.map((item) => item.physicalName);
  // Keeps the two lines that map columns, which are those through `ref`; the line of `other` has
  // no maps.
  const [first, second] = model.edges.filter((line) => line.data?.nameMaps?.length);
  const without = removeRelationship(model, first.id, true).model;
  // The second line still needs `ref` after the first is gone. Were it removed now, that foreign
  // key would have no column left.
  expect(columnsOf(without)).toEqual(['id', 'ref', 'other']);
  // Now no line uses `ref`, so it goes. `other` stays, as its line was not touched.
  expect(columnsOf(removeRelationship(without, second.id, true).model)).toEqual(['id', 'other']);
});

test('the column of a second line gets the number, not the one of the database, and the chat says the same', () => {
  const { model } = importScript(`CREATE TABLE store (store_id INT PRIMARY KEY);
    CREATE TABLE staff (staff_id INT PRIMARY KEY, store_id INT REFERENCES store);`);
  const [store, staff] = model.nodes;
  const ends = {
    source: store.id,
    target: staff.id,
    sourceHandle: 'source_top5',
    targetHandle: 'target_top5',
  };
  // Draws a second, identifying line between the same tables, which brings another `store_id` into
  // `staff` and so causes the conflict.
  const drawn = connectEntities(model, ends, 'IR').model;
  // The import made the first line, so index 1 is the new one. With 'duplicate' both columns are
  // kept instead of being joined into one.
  const next = resolveAttributeConflicts(drawn, { lineId: drawn.edges[1].id }, 'duplicate').model;
  const { ddl } = generateDDL(next, {
    dbType: 'mysql',
    includeComments: false,
    includeFK: true,
    dropIfExists: false,
    schemaName: '',
  });
  // The script for the database and the sketch for the chat must use the same column names, or the
  // chat would speak of columns that the script doesn't have. Upper case evens out their spelling.
  for (const script of [ddl, sketchDDL(next)]) {
    // Finds words at the start of a line, behind two blanks and before ` INT`, which are the
    // column definitions of both tables.
    const columns = script.toUpperCase().match(/(?<=^ {2})\w+(?= INT)/gm);
    // The first name is that of `store`, the other three are those of `staff`. The new column
    // stands first among these, as it is part of the key, but it is the one that takes the number;
    // STORE_ID exists in the database and must keep its name.
    expect(columns).toEqual(['STORE_ID', 'STORE_ID_2', 'STAFF_ID', 'STORE_ID']);
    expect(script.toUpperCase().match(/(?<=FOREIGN KEY \()\w+/g)).toEqual(['STORE_ID', 'STORE_ID_2']);
  }
});

test('a table of another schema is another table, unless both are the usual ones of their databases', () => {
  const script =
    'CREATE TABLE sales.item (id INT); CREATE TABLE stock.item (id INT); CREATE TABLE public.item (id INT);';
  const { model, analysis } = importScript(script);
  // `stock` becomes `repair`, which the model doesn't know, and `public` becomes `dbo`. These two
  // are the default schemas of PostgreSQL and SQL Server, so `item` in them is the same table. One
  // table is therefore added and two are skipped.
  const newer = script.replace('stock', 'repair').replace('public', 'dbo');
  const { parsed } = analyzeDDL(newer, 'auto');
  expect(addTables(model, parsed, { commentMapping: 'both' })).toMatchObject({
    addedCount: 1,
    skippedCount: 2,
  });
  expect(addTables(model, analysis.parsed, { commentMapping: 'both' }).addedCount).toBe(0);
  // The model has three tables called `item`, but none in `repair`, so the reference must not
  // settle for one of the others.
  const other = 'CREATE TABLE part (id INT REFERENCES repair.item (id));';
  expect(analyzeDDL(other, 'auto', tablesIn(model)).warnings).toContain(
    "FK 참조 테이블 'item'이(가) DDL에 없습니다.",
  );
});

test('unique keys come as they are written, and no other', () => {
  // Several keys must not arrive: the one on the primary key, those over an expression or with
  // WHERE, and those dropped again. A key without a name is called after its first column, so DROP
  // INDEX id removes `(id, mail)`. The index `mail` on table `b` is dropped as well, which must
  // leave the unique key on `a.mail` alone.
  const { model } = importScript(`
    CREATE TABLE a (id INT PRIMARY KEY, code INT NOT NULL UNIQUE, name TEXT, UNIQUE (id), "unique" INT,
      UNIQUE KEY by_name (name(20), code DESC), CONSTRAINT u UNIQUE NONCLUSTERED ([code] ASC), UNIQUE ((lower(name))));
    ALTER TABLE a ADD COLUMN mail TEXT UNIQUE, ADD CONSTRAINT n UNIQUE (name);
    CREATE UNIQUE INDEX i ON ONLY a USING btree ("unique", code); CREATE UNIQUE INDEX j ON a (lower(name), mail);
    CREATE UNIQUE INDEX k ON a ("unique") WHERE code > 0; CREATE UNIQUE INDEX l ON a (mail, ((name)::date));
    CREATE UNIQUE INDEX m ON a (mail, code); DROP INDEX IF EXISTS public.m;
    CREATE INDEX mail ON b (mail); DROP INDEX mail; DROP INDEX :ix;
    ALTER TABLE a ADD UNIQUE KEY p (mail, id), ADD UNIQUE q (id, code), ADD UNIQUE KEY (id, mail);
    ALTER TABLE a DROP INDEX p, DROP KEY q, DROP INDEX id;
    ALTER TABLE a ADD x INT, ADD y INT; ALTER TABLE a MODIFY x INT UNIQUE;
    IF NOT EXISTS (SELECT * FROM sys.indexes WHERE name = N'v') CREATE UNIQUE NONCLUSTERED INDEX v ON a (y);`);
  const [group] = model.attrs;
  // Prefix lengths and sort directions are gone, so `name(20), code DESC` reads `name,code`.
  // `code` is declared unique twice and appears once. The entry `unique,code` starts with a column
  // that is really called `unique`.
  expect(uniqueKeysOf(group).map((key) => key.map((item) => item.physicalName).join())).toEqual([
    'code',
    'name,code',
    'mail',
    'name',
    'unique,code',
    'x',
    'y',
  ]);
});

test('tables added to a model keep their foreign keys to and from those that it has', () => {
  const { model } = importScript('CREATE TABLE a (id INT PRIMARY KEY); CREATE TABLE b (id INT, c_id INT);');
  // `c` is new and refers to `a`, written in upper case, and to `d`, which doesn't exist. `b` is
  // known and gets two keys, one to the new table and one to the known `a`.
  const more = `CREATE TABLE c (id INT PRIMARY KEY, a_id INT REFERENCES A (id), d_id INT REFERENCES d (id));
    ALTER TABLE b ADD FOREIGN KEY (c_id) REFERENCES c (id); ALTER TABLE b ADD FOREIGN KEY (id) REFERENCES a (id);`;
  const { parsed, warnings } = analyzeDDL(more, 'auto', tablesIn(model));
  expect(warnings).toEqual([
    '반영하지 않은 기존 테이블의 변경: b',
    "FK 참조 테이블 'd'이(가) DDL에 없습니다.",
  ]);
  const next = { ...model, ...addTables(model, parsed, { commentMapping: 'both' }).patch };
  expect(faultsOf(next)).toEqual([]);
  // The line from `c` to `b` comes in because one of its ends is new. The one from `a` to `b`
  // would change two known tables and is left to the warning.
  expect(outlineOf(next).lines).toEqual(['a c false', 'c b false']);
  const keys = next.attrs.flatMap(({ items }) => items.filter((item) => item.isWithEdge));
  // `d_id` isn't among them: without its parent table it is an ordinary column.
  expect(keys.map((key) => key.physicalName)).toEqual(['c_id', 'a_id']);
  // Compares by identity: a table that gets nothing new must keep the very same object.
  expect(next.attrs[0]).toBe(model.attrs[0]);
});

test('a script of changes names the known tables that it leaves as they are', () => {
  const { model } = importScript(
    ['a', 'b', 'c', 'd', 'e', 'g'].map((name) => `CREATE TABLE ${name} (id INT);`).join(''),
  );
  // `e` differs from the others: its one change is a key to the primary key of the new table `f`,
  // which can be taken over. `g` refers to `f.no`, which is unique but not the primary key, so its
  // change stays out.
  const changes = `CREATE TABLE f (id INT PRIMARY KEY, no INT UNIQUE); ALTER TABLE a ADD x INT; ALTER TABLE b RENAME TO b2; DROP TABLE c;
    EXEC sp_rename 'd', 'd2'; ALTER TABLE e ADD f_id INT NOT NULL REFERENCES f (id);
    ALTER TABLE g ADD f_no INT REFERENCES f (no);`;
  expect(analyzeDDL(changes, 'auto', tablesIn(model)).warnings).toEqual([
    '반영하지 않은 기존 테이블의 변경: a, b, c, d, g',
    "'g'의 FK(f_no)는 'f'의 PK를 참조하지 않아 관계선만 생성됩니다.",
  ]);
  const { patch } = addTables(model, analyzeDDL(changes, 'auto').parsed, { commentMapping: 'both' });
  // Index 4 is `e`, by the order in which the tables were made. Its new column comes with the line
  // and keeps NOT NULL, shown by the `*`.
  expect(patch?.attrs?.[4].items).toMatchObject([{ text: 'id' }, { text: 'f_id', symbol: '*' }]);
});

test('what a newer script says of known tables is named, and new lines bring their keys', () => {
  const { model } = importScript(`CREATE TABLE customer (id DEC(9) PRIMARY KEY, name VARCHAR(20), fax INT);
    CREATE TABLE old (id INT PRIMARY KEY);`);
  // DEC(9) and DEC(9,0) are the same type, so `id` must not be reported. `seq` is new and joins
  // the primary key, and `grade_id` and `grade_no` arrive with lines to a new table.
  const newer = `CREATE TABLE grade (id INT PRIMARY KEY COMMENT '등급번호');
    CREATE TABLE customer (id DEC(9,0), seq INT, name VARCHAR(50), grade_id INT COMMENT '고객등급', PRIMARY KEY (id, seq),
      FOREIGN KEY (grade_id) REFERENCES grade (id));
    ALTER TABLE old ADD grade_no INT, ADD FOREIGN KEY (grade_no) REFERENCES grade (id);`;
  const { parsed, warnings } = analyzeDDL(newer, 'auto', tablesIn(model));
  expect(warnings).toEqual([
    "기존 테이블 'customer': 모델에 없는 컬럼 seq, grade_id",
    "기존 테이블 'customer': DDL에 없는 컬럼 fax",
    "기존 테이블 'customer': 타입이 다른 컬럼 name(VARCHAR(20) → VARCHAR(50))",
    "기존 테이블 'customer': 다른 PK (ID) → (ID, SEQ)",
    'DDL에 없는 기존 테이블: old',
  ]);
  const next = { ...model, ...addTables(model, parsed, { commentMapping: 'both' }).patch };
  expect(faultsOf(next)).toEqual([]);
  // Known tables gain the columns of their new lines and nothing else: `seq` stays out, `fax`
  // stays in, and `old` gets `grade_no` although the script never creates that table.
  expect(outlineOf(next).tables).toEqual([
    'customer #id oname ofax ograde_id',
    'old #id ograde_no',
    'grade #id',
  ]);
  // `grade_id` has a comment and is named by it. `grade_no` has none and takes the name of the key
  // it refers to.
  expect(next.attrs.map(({ items }) => items.at(-1)?.text)).toEqual(['고객등급', '등급번호', '등급번호']);
});

test('a newer script tells of other keys, defaults and columns that may be empty', () => {
  const { model } = importScript(`CREATE TABLE ward (id INT PRIMARY KEY, floor INT, UNIQUE (id, floor));
    CREATE TABLE room (ward_id INT REFERENCES ward (id), no INT, PRIMARY KEY (ward_id, no));
    CREATE TABLE stay (id INT PRIMARY KEY, ward_id INT, room_no INT, first_id INT REFERENCES ward (id), day DATE,
      floor INT, last_id INT REFERENCES ward (id), FOREIGN KEY (ward_id, floor) REFERENCES ward (id, floor));`);
  // The first table is spelled `Ward`, and a reference says WARD without naming a column, which
  // means its primary key; neither is a difference. The key over `(ward_id, floor)` is in both
  // scripts and must not be reported either.
  const newer = `CREATE TABLE Ward (id INT PRIMARY KEY, floor INT DEFAULT 1, UNIQUE (id, floor), UNIQUE (floor));
    CREATE TABLE room (ward_id INT REFERENCES WARD, no INT, PRIMARY KEY (ward_id, no));
    CREATE TABLE stay (id INT PRIMARY KEY, ward_id INT, room_no INT, first_id INT REFERENCES ward (id),
      day DATE NOT NULL, floor INT, last_id INT, FOREIGN KEY (ward_id, floor) REFERENCES ward (id, floor),
      FOREIGN KEY (ward_id, room_no) REFERENCES room (ward_id, no));`;
  // Tables are reported under the name in the model. Just the first five warnings are compared,
  // which are those about differences.
  expect(analyzeDDL(newer, 'auto', tablesIn(model)).warnings.slice(0, 5)).toEqual([
    "기존 테이블 'ward': 기본값이 다른 컬럼 floor(없음 → 1)",
    "기존 테이블 'ward': 모델에 없는 고유 키 (floor)",
    "기존 테이블 'stay': NULL 허용이 다른 컬럼 day(NULL → NOT NULL)",
    "기존 테이블 'stay': 모델에 없는 FK (ward_id, room_no) → room",
    "기존 테이블 'stay': DDL에 없는 FK (last_id) → ward",
  ]);
});

test('a model knows its own script, also where that has other names', () => {
  // Names here can't be written as they stand: some hold blanks, two entities share the table name
  // EMP, and one has no physical name. A second line from the same parent brings a second
  // department code under another logical name.
  const model = buildNamed(
    {
      '부서:TB DEPT': ['#부서코드:DEPT CD'],
      '직원:EMP': ['#사번:NO', '입사일:DAY'],
      '직원 (사본):EMP': ['#사번:NO'],
      '휴가 신청': ['#신청 번호'],
    },
    [
      ['부서:TB DEPT', '직원:EMP', 'NR'],
      ['부서:TB DEPT', '직원:EMP', 'NR', { 부서코드: '파견부서코드' }],
    ],
  );
  // SYSDATE isn't a word of MySQL in this form, so the script writes the default otherwise.
  // Reading it back must still not count as a difference.
  Object.assign(model.attrs[1].items[1], { dataType: 'DATE', defaultValue: 'SYSDATE' });
  const options = { includeComments: true, includeFK: true, dropIfExists: true, schemaName: '' };
  const { ddl } = generateDDL(model, { ...options, dbType: 'mysql' });
  // Both keys would be called DEPT_CD, so the second has a number. That the number comes back
  // without a warning is the point of the next check.
  expect(ddl).toContain('(DEPT_CD_2) REFERENCES TB_DEPT');
  const { parsed, warnings } = analyzeDDL(ddl, 'auto', tablesIn(model));
  expect(warnings).toEqual([]);
  expect(addTables(model, parsed, { commentMapping: 'both' }).addedCount).toBe(0);
});

test('a database that is older than the physical names brings only the tables of others', () => {
  // Logical names stand before the colon, physical ones behind it. The script below uses the
  // logical names, as a database would that was made before the physical ones were given.
  const model = buildNamed(
    {
      '고객:CUST': ['#고객 번호:CUST_NO', '고객명:NM', '이름:NM'],
      '주문:ORD': ['#주문번호:NO', '주문일:DAY'],
      '이력:HIST': ['#번호:NO', '일시:AT', '내용:TEXT'],
      '코드:CD': ['#번호:NO'],
      '코드:CD_OLD': ['#번호:NO'],
    },
    [['고객:CUST', '주문:ORD', 'NR']],
  );
  const older = `CREATE TABLE 고객 (고객_번호 INT PRIMARY KEY, 고객명 INT, 이름 INT);
    CREATE TABLE ord (주문번호 INT PRIMARY KEY, 주문일 INT, 고객_번호 INT NOT NULL REFERENCES 고객 (고객_번호), 쿠폰번호 INT);
    CREATE TABLE 이력 (번호 INT PRIMARY KEY, 사용자 INT, 화면 INT); CREATE TABLE 코드 (번호 INT PRIMARY KEY);
    CREATE TABLE 쿠폰 (쿠폰번호 INT PRIMARY KEY, 고객_번호 INT REFERENCES 고객 (고객_번호));`;
  const { parsed, warnings } = analyzeDDL(older, 'auto', tablesIn(model));
  // 고객 is found as CUST by its logical name, and its second NM as NM_2. 이력 shares merely 번호 with
  // HIST and counts as another table, and 코드 could be CD as well as CD_OLD, so neither is matched.
  expect(warnings).toEqual([
    '다른 이름으로 찾은 기존 테이블과 컬럼: 고객 → CUST, 고객_번호 → CUST.CUST_NO, 고객명 → CUST.NM, 이름 → CUST.NM_2, 주문번호 → ord.NO, 주문일 → ord.DAY, 고객_번호 → ord.CUST_NO',
    "기존 테이블 'ORD': 모델에 없는 컬럼 쿠폰번호",
    'DDL에 없는 기존 테이블: HIST, CD, CD_OLD',
  ]);
  const next = { ...model, ...addTables(model, parsed, { commentMapping: 'both' }).patch };
  expect(faultsOf(next)).toEqual([]);
  expect(next.attrs.slice(0, 5)).toEqual(model.attrs);
  // Five known tables and three new ones: 이력, 코드 and 쿠폰. The new line starts at CUST, so the
  // reference to 고객 was led to the table that stands for it.
  expect(outlineOf(next)).toMatchObject({
    tables: { length: 8 },
    lines: ['CUST ORD false', 'CUST 쿠폰 false'],
  });
});

test('a model without physical names knows the script of its project', () => {
  const named = buildNamed({ '고객:CUST': ['#번호:CUST_NO', '등급:CUST_GRADE'] });
  const bare = buildNamed({ '고객:': ['#번호', '등급'] });
  const script = 'CREATE TABLE cust (cust_no INT PRIMARY KEY, cust_grade INT);';
  // The model alone has no physical names, so `cust` would mean nothing to it. tablesInProject
  // lends it the names that another model of the project gives to the same entity and attributes.
  const { parsed, warnings } = analyzeDDL(script, 'auto', tablesInProject(bare, [named]));
  expect(warnings).toEqual([
    '다른 이름으로 찾은 기존 테이블과 컬럼: cust → 고객, cust_no → 고객.번호, cust_grade → 고객.등급',
  ]);
  expect(addTables(bare, parsed, { commentMapping: 'both' }).addedCount).toBe(0);
});

test('of two attributes with one column name the identifier bears the key', () => {
  // Three attributes claim the column name ID. The reference must meet the one that identifies the
  // entity, although another stands before it.
  const model = buildModel({ 고객: ['별명:ID', '#번호:ID', '이름:ID'] });
  model.nodes[0].data.physicalName = 'CUSTOMER';
  const { parsed } = analyzeDDL('CREATE TABLE orders (c INT REFERENCES customer (id));', 'auto');
  const { edges } = drawTables(model, parsed, { commentMapping: 'both' });
  // The map leads from the logical name of the parent's attribute to the column of the child, so
  // 번호 is the one that was chosen.
  expect(edges[0].data?.nameMaps).toEqual([{ 번호: 'c' }]);
});

// A case gives the attributes, the column that the own identifier gets, the column of the
// inherited key, and the logical names behind both. In the first case 과목번호 holds ID and the key
// from 학과 becomes ID_2.
test.each([
  [['#과목번호:ID'], 'ID', 'ID_2', ['과목번호', '학과번호']],
  // An ordinary column had the name first: the primary key of the database stays as it is.
  [['과목명:ID', '#과목번호:ID'], 'ID_3', 'ID', ['과목번호', '학과번호']],
])('the identifier of %j is %s beside a key %s, and a new table refers to both', (rows, own, key, texts) => {
  const model = buildModel({ 학과: ['#학과번호:ID'], 과목: rows }, [['학과', '과목']]);
  const options = { includeComments: false, includeFK: true, dropIfExists: false, schemaName: '' };
  const { ddl } = generateDDL(model, { ...options, dbType: 'postgresql' });
  expect(ddl).toContain(`FOREIGN KEY (${key}) REFERENCES 학과 (ID)`);
  // Refers to the two columns by the names that the script wrote, so the numbers must be traced
  // back to the right attributes.
  const { parsed } = analyzeDDL(
    `CREATE TABLE 수강 (a INT, b INT, FOREIGN KEY (a, b) REFERENCES 과목 (${own}, ${key}));`,
    'auto',
  );
  const { edges } = drawTables(model, parsed, { commentMapping: 'both' });
  // Index 0 is the line between 학과 and 과목. In the new one `a` must belong to the own identifier
  // and `b` to the inherited key, in the order of the reference.
  expect(edges[1].data?.nameMaps).toEqual([{ [texts[0]]: 'a' }, { [texts[1]]: 'b' }]);
});

test('long tables push the next row down', () => {
  // The first table gets 40 columns and the others one, so the height of the first row depends on
  // a single table.
  const columns = Array.from({ length: 40 }, (_, i) => `c${i} INT`).join();
  const { model } = importScript(
    [1, 2, 3, 4].map((i) => `CREATE TABLE t${i} (${i > 1 ? 'a INT' : columns});`).join(''),
  );
  const [first, , , fourth] = model.nodes.map((node) => node.position);
  expect(first).toEqual({ x: 100, y: 100 });
  expect(fourth.x).toBe(100);
  // The fourth table starts the second row, below the first one. Counting 24 for a column, it must
  // lie lower than 100 + 40 × 24 = 1060.
  expect(fourth.y).toBeGreaterThan(100 + 40 * 24);
});

test('tables stand beside those they refer to, and their lines run across the gap', () => {
  const tables = Array.from(
    { length: 9 },
    (_, i) => `CREATE TABLE t${i} (id INT PRIMARY KEY, ref INT, up INT);`,
  );
  // `t0` refers to `t8`, which is written last, and `t8` refers to itself twice.
  const { model } = importScript(
    `${tables.join('')} ALTER TABLE t0 ADD FOREIGN KEY (ref) REFERENCES t8 (id);
     ALTER TABLE t8 ADD FOREIGN KEY (ref) REFERENCES t8 (id), ADD FOREIGN KEY (up) REFERENCES t8 (id);`,
  );
  const [t0, t8] = [model.nodes[0].position, model.nodes[8].position];
  // By order of writing the two would lie far apart. The child stands 350 to the right of its
  // parent and at the same height.
  expect(t0).toEqual({ x: t8.x + 350, y: t8.y });
  // The line between the tables leaves on the right and arrives on the left. The two lines of `t8`
  // to itself use different sides, so they don't lie on top of each other.
  expect(model.edges.map((line) => [line.sourceHandle, line.targetHandle].map(getHandleSide))).toEqual([
    ['right', 'left'],
    ['right', 'top'],
    ['left', 'bottom'],
  ]);
});

test('a script that is cut off anywhere is read as far as it goes', () => {
  for (const script of [PG_DUMP, MYSQL_DUMP, MSSQL_SCRIPT, ORACLE_SCRIPT]) {
    // Cuts at every seventh character, to keep the number of imports down, and reads both halves.
    // The cuts fall inside strings, comments and brackets. There is no expected value:
    // importScript must not throw, and the model must be sound.
    for (let end = 0; end < script.length; end += 7) {
      importScript(script.slice(end));
      importScript(script.slice(0, end));
    }
  }
  // With 250,000 nested brackets, a reader that calls itself for each level would run out of
  // stack.
  importScript(`CREATE TABLE a (id INT DEFAULT ${'('.repeat(250_000)}1${')'.repeat(250_000)});`);
  expect(analyzeDDL('', 'auto').errors).toEqual(['파싱된 테이블이 없습니다.']);
  // A table whose bracket isn't closed is reported with the start of its text, so the user can
  // find it in the script.
  expect(analyzeDDL('CREATE TABLE a (id INT', 'auto').parsed.errors).toEqual([
    'CREATE TABLE 파싱 실패: CREATE TABLE a (id INT...',
  ]);
});
