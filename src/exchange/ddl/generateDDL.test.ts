/*
 * Checks the DDL scripts mostly by running them: for PostgreSQL and MySQL the same tests start a
 * server, build small models, run the generated script twice and read from the database what
 * stands there afterwards. The tests within one server share it, so it is emptied before each of
 * them. Scripts for Oracle and SQL Server are compared as text, at the end, where no server is
 * needed. The remarks of the generator are compared word for word in many tests, since they tell
 * what a script leaves out or makes otherwise. Models come from compact notations in which "#"
 * marks a key and ":" separates the logical from the physical name.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { sketchDDL } from '@/assistant/tools/sketchDDL';
import type { AttrItem } from '@/model/records/attributes';
import type { RelType } from '@/model/records/edges';
import type { ModelRecord } from '@/model/records/model';
import { isEntity } from '@/model/records/nodes';
import { readModel } from '@/model/records/readModel';
import { canRefer } from '@/model/sql/canRefer';
import type { DatabaseKind } from '@/model/sql/reservedWords';
import { buildModel, lineOf, type Relation } from '../../../test/buildModel';
import { buildNamed } from '../../../test/buildNamed';
import { isMariaDBMissing, type SqlServer, startMariaDB, startPostgres } from '../../../test/sqlServers';
import { analyzeDDL } from './analyzeDDL';
import { buildModelFromDDL } from './buildModelFromDDL';
import { DATABASES } from './databases';
import { type DDLGenerateOptions, generateDDL } from './generateDDL';
import { generateProjectDDL } from './generateProjectDDL';

/**
 * `options` is spread last, so a test names just what differs. The empty `schemaName` leaves
 * tables in the schemas of their entities; a name there puts them all into one, as the test on
 * schemas shows. `dropIfExists` is what lets a script run a second time.
 */
const optionsFor = (dbType: DatabaseKind, options: Partial<DDLGenerateOptions> = {}): DDLGenerateOptions => ({
  dbType,
  includeComments: true,
  includeFK: true,
  dropIfExists: true,
  schemaName: '',
  ...options,
});

/** A model whose attributes get further fields by "entity.attribute". */
function modelOf(
  entities: Record<string, string[]>,
  relations: Relation[] = [],
  fields: Record<string, Partial<AttrItem>> = {},
): ModelRecord {
  const model = buildModel(entities, relations);
  // The ids of attributes are "entity.attribute" by logical names, and that goes for keys brought
  // along by a relation, too, such as "배송.고객번호". An id without fields gets `undefined`, which
  // `Object.assign` passes over; so a misspelt key in `fields` changes nothing and raises no
  // error.
  for (const item of model.attrs.flatMap((group) => group.items)) Object.assign(item, fields[item.id]);
  return model;
}

/** Most models here have columns without a type. */
const isNotOnTypes = (remark: string) => !remark.includes('타입이 없어');

/**
 * The slash at the end counts: without it, `new URL(file, SAMPLES)` would replace "samples" by the
 * file instead of looking inside the folder.
 */
const SAMPLES = new URL('../../../resources/samples/', import.meta.url);
/**
 * Read while the tests are collected, not in a hook, because `test.each` needs the list before any
 * test runs. A new file in the folder becomes a test by itself.
 */
const samples = readdirSync(SAMPLES).map((file): [string, ModelRecord] => {
  const model = readModel(JSON.parse(readFileSync(new URL(file, SAMPLES), 'utf8')));
  // Stops the whole file with the name of the sample, so that an unreadable one can't pass for a
  // test that was left out.
  if (!model) throw new Error(file);
  return [file, model];
});

/** Tables, and a row that only their own types take. */
const ORIGINALS = {
  postgresql: {
    script: `CREATE TABLE a (opens TIME, at TIMESTAMP(6) WITH TIME ZONE, name VARCHAR, price MONEY,
      area POLYGON, bits VARBIT, flags BIT(8) DEFAULT B'00000101', mark VARCHAR(4) DEFAULT ' ', word VARCHAR(4) DEFAULT 'NULL');`,
    row: `INSERT INTO a VALUES ('09:30:00', '2024-01-05 10:00:00+09', repeat('가', 300), '92233720368547758.07',
        polygon(100, circle '((0,0),1)'), repeat('1', 300)::varbit);
      SELECT npoints(area), length(bits), opens, at, length(name), price::numeric, flags, '"' || mark || '"', word FROM a;`,
  },
  mysql: {
    script: `CREATE TABLE a (id SERIAL PRIMARY KEY, opens TIME(3), at DATETIME(6) DEFAULT CURRENT_TIMESTAMP(6), n INT(10) UNSIGNED,
      big BIGINT(20) UNSIGNED, picture MEDIUMBLOB, text LONGTEXT, doc JSON, place POINT,
      flags BIT(8) DEFAULT b'101');
      CREATE TABLE b (a_id BIGINT UNSIGNED, FOREIGN KEY (a_id) REFERENCES a (id));`,
    row: `INSERT INTO a (ID, OPENS, AT, N, BIG, PICTURE, TEXT, DOC, PLACE) VALUES (18446744073709551614, '09:30:00.125',
      '2024-01-05 10:00:00.123456', 4294967295, 18446744073709551615, repeat('x', 70000), repeat('x', 70000),
      concat('"', repeat('x', 70000), '"'), ST_GeomFromText('POINT(1 2)'));
      SELECT ST_AsText(PLACE), ID, OPENS, AT, N, BIG, length(PICTURE), length(TEXT), length(DOC), FLAGS + 0 FROM a;`,
  },
};

/**
 * Holds the functions that start the servers, not running servers: `beforeAll` calls them, so a
 * kind that is skipped starts nothing.
 */
const SERVERS: [keyof typeof ORIGINALS, () => Promise<SqlServer>, isMissing: boolean][] = [
  ['postgresql', startPostgres, false],
  ['mysql', startMariaDB, isMariaDBMissing],
];

describe.each(SERVERS)('%s', (kind, start, isMissing) => {
  // Returning here registers neither the hooks nor the tests below for this kind. The skipped test
  // stays in the report to say what has to be installed.
  if (isMissing) {
    test.skip('needs mariadbd: install mariadb-server-core and mariadb-client-core', () => {});
    return;
  }
  let server: SqlServer;
  // Three minutes in place of the usual limit for hooks, for the start of a whole database server.
  beforeAll(async () => {
    server = await start();
  }, 180_000);
  // When the start fails, `server` is still undefined; the "?." keeps that first error from being
  // followed by a second one.
  afterAll(() => server?.stop());
  // Many tests use the same names, such as 고객 and 주문, and `runTwice` counts all tables of the
  // schema. Leftovers of another test would upset both.
  beforeEach(() => server.empty());

  // Where tables without a schema land, and so where `count` looks. Tables that a test puts into
  // schemas of its own are not counted.
  const schema = kind === 'mysql' ? 'test' : 'public';
  const count = async (what: 'TABLES' | 'REFERENTIAL_CONSTRAINTS') => {
    const column = what === 'TABLES' ? 'table_schema' : 'constraint_schema';
    // `run` gives its rows as texts, a single one here, which becomes a number below.
    const [rows] = await server.run(
      `SELECT count(*) FROM information_schema.${what} WHERE ${column} = '${schema}';`,
    );
    return Number(rows);
  };

  /** Runs the script of `model` twice, and checks that all of it is there afterwards. */
  async function runTwice(model: ModelRecord, options: Partial<DDLGenerateOptions> = {}) {
    // The second run has to drop what the first one made, foreign keys included, before it creates
    // the tables again; a wrong order of the DROP statements shows up there. Counting afterwards
    // proves that the database holds as many tables and foreign keys as the generator claims. This
    // works only in a database without other tables and for models without schemas of their own.
    const generated = generateDDL(model, optionsFor(kind, options));
    await server.run(generated.ddl);
    await server.run(generated.ddl);
    expect(await count('TABLES')).toBe(generated.tableCount);
    expect(await count('REFERENTIAL_CONSTRAINTS')).toBe(generated.fkCount);
    // Remarks on columns without a type are taken out, since these models leave out types wherever
    // they don't matter. A test that wants those remarks has to call `generateDDL` itself.
    return { ...generated, remarks: generated.remarks.filter(isNotOnTypes) };
  }

  // Asks more than `runTwice`: each entity must become a table and each line a foreign key. A
  // sample that shows one table twice, or has a line without keys, would therefore fail here
  // although its script runs.
  test.each(samples)('the script of %s runs twice', async (_, model) => {
    const { tableCount, fkCount } = await runTwice(model);
    expect({ tableCount, fkCount }).toEqual({
      tableCount: model.nodes.filter(isEntity).length,
      fkCount: model.edges.length,
    });
  });

  // The text holds the quotes of names and values, a backslash and the start of a comment, and it
  // goes into names, a type and a description in turn. If it broke out of one of these places, it
  // would drop the table 금고.
  test('names, types, defaults and comments stay in their own places', async () => {
    const nasty = `'"\`]\\; DROP TABLE 금고; --`;
    // Made beforehand as the table that must survive. Because of it the script is run by hand
    // below: `runTwice` would count one table more than the generator made.
    await server.run('CREATE TABLE 금고 (A INT);');
    const model = modelOf({ 고객: [`#${nasty}`, '등급'], [nasty]: ['#번호'], [`${nasty}2`]: [] }, [], {
      [`고객.${nasty}`]: { dataType: `INT${nasty}`, description: nasty.repeat(50) },
      '고객.등급': { defaultValue: '0); DROP TABLE 금고; --' },
    });
    const { ddl } = generateDDL(model, optionsFor(kind));
    await server.run(ddl);
    await server.run(ddl);
    // Fails when 금고 is gone, since the query then raises an error; the zero itself only says that
    // the table is still as empty as before.
    expect(await server.run('SELECT count(*) FROM 금고;')).toEqual(['0']);
  });

  // The lengths lie just past the limits for MySQL in `DATABASES`: 회원 repeated 1,025 times makes
  // 2,050 letters, against 2,048 for a table, and the column has 1,025 against 1,024. PostgreSQL
  // has no such limits there, so it gets no remark on them.
  test('what is written about a table reaches it unless it has a name; the script says what is cut or hidden', async () => {
    const model = modelOf({ USERS: ['#ID'], ITEM: ['#ID'], 고객: ['#ID'] }, [], {
      'USERS.ID': { description: '가'.repeat(1025) },
    });
    const [users, item, customer] = model.nodes.map(({ data }) => data);
    Object.assign(users, { entityDescription: '회원'.repeat(1025), logicalOnly: true });
    Object.assign(item, { entityDescription: '신규엔터티 설명...' });
    Object.assign(customer, { entityDescription: '회원' });
    const { ddl, remarks } = await runTwice(model);
    // Fits both ways to write a table's comment, "ALTER TABLE … COMMENT =" and "COMMENT ON TABLE …
    // IS", and takes the name with the first two letters of the text. That is enough to tell a
    // description from a name.
    const comments = [...ddl.matchAll(/TABLE (\S+) (?:COMMENT =|IS) '(..)/g)];
    // USERS gets its description. ITEM has its own name as the comment, not the text assigned
    // above, and 고객 keeps its name although it has a description.
    expect(comments.map(([, ...comment]) => comment.join())).toEqual(['USERS,회원', 'ITEM,IT', '고객,고객']);
    expect(remarks).toEqual([
      'USERS: 물리 ERD에 보이지 않는 엔터티의 테이블',
      ...(kind === 'mysql' ? ['USERS: 2,048자 뒤가 잘리는 주석', 'USERS.ID: 1,024자 뒤가 잘리는 주석'] : []),
    ]);
  });

  // Three entities become CUSTOMER. The first has no attributes, so the table has to come from a
  // later one, and the line starts at the copy but must lead to the one table that is made: two
  // tables and one foreign key in all.
  test('a table that the diagram shows twice is made once, and not from a sketch', async () => {
    const model = modelOf({ '고객 (초안)': [], 고객: ['#번호'], 주문: ['#번호'], '고객 (사본)': ['#번호'] }, [
      ['고객 (사본)', '주문'],
    ]);
    for (const { data } of model.nodes) if (data.entityName !== '주문') data.physicalName = 'CUSTOMER';
    const { ddl, tableCount, fkCount } = await runTwice(model);
    expect({ tableCount, fkCount }).toEqual({ tableCount: 2, fkCount: 1 });
    expect(ddl).toContain('-- CUSTOMER: 물리명이 같은 엔터티');
  });

  // Both keys have the physical name EMP_ID, so the second column becomes EMP_ID_2. The line ends
  // at the copy of 이력, whose own columns are not made; its keys must still be matched with the two
  // columns of the first picture, in order, and not both with EMP_ID.
  test('a line into the second picture of a table finds keys of one physical name', async () => {
    const approval = ['#직원ID:EMP_ID', '#승인자ID:EMP_ID'];
    const model = modelOf({ 승인: approval, 이력: approval, '이력 (사본)': approval }, [
      ['승인', '이력 (사본)'],
    ]);
    for (const { data } of model.nodes.slice(1)) data.physicalName = 'HISTORY';
    const { ddl, remarks } = await runTwice(model);
    expect(ddl).toContain('FOREIGN KEY (EMP_ID, EMP_ID_2)');
    expect(remarks).toContain('HISTORY.EMP_ID_2: 이름이 같은 컬럼이 있어 번호를 붙인 이름');
  });

  test('no word of the database breaks a script', async () => {
    // The server lists its own words, so the test follows whichever version is installed. The
    // pattern for MySQL leaves out entries that don't begin with a letter, such as operators.
    const words = await server.run(
      kind === 'mysql'
        ? "SELECT word FROM information_schema.keywords WHERE word REGEXP '^[A-Z]'"
        : 'SELECT upper(word) FROM pg_get_keywords()',
    );
    // Guards against an empty or short answer, with which the rest would pass without having tried
    // anything.
    expect(words.length).toBeGreaterThan(400);
    const model = modelOf({ 낱말: words });
    // One short type for all columns, so that nothing but their names can break the script.
    for (const item of model.attrs[0].items) item.dataType = 'INTEGER';
    await runTwice(model);
  });

  // Two lines lead from 직원 to 결재 and differ only in the column they bring, one leads from 직원 to
  // itself, and 직원 and 부서 refer to each other. Names alone can't tell these apart, and the circle
  // makes the second run drop tables that hold each other.
  test('keys are found by their lines, whatever they are called', async () => {
    const model = modelOf({ 직원: ['#사번:EMP_NO'], 결재: ['#번호'], 부서: ['#부서코드'], 메모: ['#제목'] }, [
      ['직원', '결재', 'NR', { 사번: '기안자' }],
      ['직원', '결재', 'NR', { 사번: '결재자' }],
      ['직원', '직원', 'NR', { 사번: '상사' }],
      ['부서', '직원', 'NR'],
      ['직원', '부서', 'NR', { 사번: '부서장' }],
      ['직원', '메모', 'UR'],
    ]);
    const { fkCount } = await runTwice(model);
    // Five of the six lines: the last one, of the type "UR", brings no column into 메모.
    expect(fkCount, 'a suggestion has no column yet').toBe(5);
  });

  // The second model calls the table 고객 without a physical name, and its key 고객번호 has the physical
  // name 번호. Both must be found again in the first model, or there would be four tables instead of
  // three.
  test('models of a project share their tables, also where they call a table or column otherwise', async () => {
    const inProject = { projectNm: '판매' };
    const sales = buildModel({ 고객: ['#번호'], 주문: ['#주문번호'] }, [['고객', '주문', 'NR']], {
      ...inProject,
      key: 'a',
    });
    const support = buildModel({ 문의: ['#문의번호'], 고객: ['#고객번호:번호'] }, [['고객', '문의', 'NR']], {
      ...inProject,
      key: 'b',
    });
    // Set in the first model only, so the support model has to reach CUSTOMER by the logical name
    // 고객.
    sales.nodes[0].data.physicalName = 'CUSTOMER';
    const { ddl, ...counts } = generateProjectDDL(sales, [sales, support], optionsFor(kind));
    expect(counts).toMatchObject({ modelCount: 2, tableCount: 3, fkCount: 2 });
    await server.run(ddl);
    await server.run(ddl);
    expect([await count('TABLES'), await count('REFERENTIAL_CONSTRAINTS')]).toEqual([3, 2]);
  });

  // The first model knows the physical names but no lines, the second has the lines with hardly
  // any physical names, and the third shows parts of both. Whatever comes first, the names of one
  // must meet the lines of the other.
  test('a project makes the same tables in any order, with the names that one of its models knows', async () => {
    const models = [
      buildNamed({
        '등급:GRADE': ['#코드:GRADE_CD', '이름:NAME'],
        '회원:MEMBER': ['#번호:ID', '코드:STAT_CD', '등급코드:GRADE_CD', '전등급:OLD_CD'],
        '상담:TALK': ['#번호:ID', '회원번호:MEMBER_ID'],
        '쿠폰:COUPON': ['#번호:ID'],
        '반품:BACK': ['#순번:SEQ', '번호:ID'],
      }),
      buildNamed(
        {
          ...{ '등급:': ['#코드'], '회원:': ['#번호'], '상담:': ['#번호'], '메모:': ['#순번'] },
          ...{ '쿠폰:': [], '반품:': ['#순번'] },
        },
        [
          ['등급:', '회원:', 'NR', { 코드: '전등급' }],
          ['등급:', '회원:', 'NR'],
          ['회원:', '상담:', 'NR', { 번호: '회원번호' }],
          ['등급:', '메모:', 'NR'],
          ['회원:', '쿠폰:', 'NR'],
          ['회원:', '반품:', 'NR', { 번호: '회원번호' }],
        ],
      ),
      buildNamed({ '회원:MEMBER': ['#번호', '코드:STAT_CD'], '상담:': [], '새엔터티명:GRADE': ['#코드'] }),
    ].map((model, i) => ({ ...model, projectNm: '판매', key: `${i}` }));
    // Each of the three models comes first once with the other two in either order, which makes
    // all six orders.
    const orders = models.flatMap((first) => {
      const [second, third] = models.filter((model) => model !== first);
      return [
        [first, second, third],
        [first, third, second],
      ];
    });
    for (const order of orders) {
      // `beforeEach` empties the database once for the whole test, but here six scripts run one
      // after the other. Without this, columns could be left over from the order before.
      await server.empty();
      // The first of the order is also the model on show, so the test covers a change of that
      // role, too.
      const { ddl, remarks } = generateProjectDDL(order[0], order, optionsFor(kind));
      await server.run(ddl);
      // Upper case makes the answers of both databases alike, as PostgreSQL keeps names without
      // quotes in lower case. Sorting takes out the order in which the tables were made.
      const columns = await server.run(
        `SELECT upper(table_name), upper(column_name) FROM information_schema.columns
          WHERE table_schema = '${schema}' ORDER BY 1, 2;`,
      );
      expect(columns).toEqual([
        ...[
          'BACK|ID',
          'BACK|SEQ',
          'COUPON|ID',
          'GRADE|GRADE_CD',
          'GRADE|NAME',
          'MEMBER|GRADE_CD',
          'MEMBER|ID',
          'MEMBER|OLD_CD',
          'MEMBER|STAT_CD',
        ],
        ...['TALK|ID', 'TALK|MEMBER_ID', '메모|순번', '메모|코드'],
      ]);
      // Takes the table and what follows "KEY", and leaves out the name of the constraint.
      // "MEMBER" and "(GRADE_CD) REFERENCES GRADE (GRADE_CD)" are joined to one text.
      const keys = [...ddl.matchAll(/ALTER TABLE (.*) ADD .* KEY (.*);/g)].map(([, ...key]) => key.join(''));
      expect(keys.sort()).toEqual([
        'MEMBER(GRADE_CD) REFERENCES GRADE (GRADE_CD)',
        'MEMBER(OLD_CD) REFERENCES GRADE (GRADE_CD)',
        'TALK(MEMBER_ID) REFERENCES MEMBER (ID)',
        '메모(코드) REFERENCES GRADE (GRADE_CD)',
      ]);
      // Their own numbers are not that of the member.
      expect(remarks.filter(isNotOnTypes)).toEqual([
        'COUPON → MEMBER: 키가 없는 관계',
        'BACK → MEMBER: 키가 없는 관계',
        'COUPON.번호: 먼저 만든 테이블에 없는 컬럼',
        'BACK.회원번호: 먼저 만든 테이블에 없는 컬럼',
      ]);
    }
  });

  // Both models have 주문. The table of the first stands, and what the second says otherwise of its
  // key, types and columns becomes a remark. Its line from 창고 still becomes a foreign key, because
  // the first model has the column 창고코드 as well.
  test('what only a later model of a project shows of a table is there, or named', async () => {
    const orders = modelOf(
      { 고객: ['#번호'], 주문: ['#주문번호', '창고코드', '지점', '일자', '금액'] },
      [['고객', '주문', 'NR']],
      { '주문.주문번호': { dataType: 'INT' } },
    );
    const stock = modelOf(
      { 창고: ['#창고코드'], 주문: ['#주문번호', '#지점', '메모'] },
      [['창고', '주문', 'NR']],
      { '주문.주문번호': { dataType: 'INTEGER' }, '주문.지점': { dataType: 'BIGINT' } },
    );
    const models = [orders, stock].map((model, i) => ({ ...model, projectNm: '판매', key: `${i}` }));
    const { ddl, fkCount, remarks } = generateProjectDDL(models[0], models, optionsFor(kind));
    await server.run(ddl);
    await server.run(ddl);
    expect([fkCount, await count('REFERENTIAL_CONSTRAINTS')]).toEqual([2, 2]);
    // INT against INTEGER for 주문번호 is no difference and has no line here.
    expect(remarks.filter(isNotOnTypes)).toEqual([
      '주문(주문번호, 지점): 먼저 만든 테이블과 다른 기본 키',
      '주문.지점: 먼저 만든 테이블과 다른 타입 BIGINT',
      '주문.메모: 먼저 만든 테이블에 없는 컬럼',
    ]);
  });

  test('a row needs only one of the parents that exclude each other', async () => {
    // Gives the keys of both parents one column, 고객번호. The object is also used as a mark further
    // down, so arcs that are meant to merge have to share this very one.
    const keys = { 주민번호: '고객번호', 법인번호: '고객번호' };
    const people = ['개인', '법인'];
    // Each entry is a child, its parents that exclude each other, the type of the lines and the
    // new names of their keys. 거래 stands here twice, as it has two arcs.
    const arcs: [string, string[], RelType?, Record<string, string>?][] = [
      ['계약', people, 'NR'],
      ['상담', people, 'NR', keys],
      ['연락처', people, 'IR', keys],
      ['동의', people],
      // One column for a choice in each of two arcs.
      ['거래', people, 'NR', { 주민번호: '상대번호' }],
      ['거래', ['지점', '본부'], 'NR', { 지점번호: '상대번호' }],
    ];
    const model = modelOf(
      {
        개인: ['#주민번호'],
        법인: ['#법인번호'],
        계약: ['#번호'],
        상담: ['#번호'],
        연락처: ['#번호'],
        동의: [],
        지점: ['#지점번호'],
        본부: ['#본부번호'],
        거래: ['#번호'],
      },
      arcs.flatMap(([child, parents, ...arc]) => parents.map((parent): Relation => [parent, child, ...arc])),
    );
    // `merged === keys` compares the objects, not their contents: only 상담 and 연락처 count as merged.
    // The arcs of 거래 rename keys, too, but each with an object of its own, and so stay unmerged.
    model.exclusiveGroups = arcs.map(([targetEntityId, parents, , merged]) => ({
      id: targetEntityId,
      edgeIds: parents.map((parent) => lineOf(model, parent, targetEntityId).id),
      targetEntityId,
      notation: 'BARKER',
      mergeAttributes: merged === keys,
      mergedAttributeName: '',
      createdAt: '',
    }));
    const { remarks, fkCount } = await runTwice(model);
    // A value in the shared column would have to be found in both parents at once, which
    // contradicts the choice between them. That is why neither foreign key is made.
    const reason = '배타적 관계가 함께 쓰는 컬럼이라 만들 수 없는 외래 키';
    const lost = ['상담', '연락처'].flatMap((child) =>
      ['개인', '법인'].map((parent) => `${child} → ${parent}`),
    );
    // Four lines for the two merged arcs with two parents each, then 동의: its lines are
    // identifying, so both columns are part of the primary key and neither can be left empty.
    expect(remarks).toEqual([
      ...lost.map((line) => `${line}: ${reason}`),
      '동의: 배타적 관계이지만 기본 키라서 비워 둘 수 없는 컬럼 법인번호, 주민번호',
    ]);
    // The sketch for the assistant has to leave out the same foreign keys as the full script.
    expect(sketchDDL(model).match(/ADD CONSTRAINT/g)).toHaveLength(fkCount);
    // The order of the rows matters. 상담 and 연락처 get the number 1 while 법인 is still empty, so a
    // foreign key to 법인 on the shared column would refuse them. 계약 names one parent of its arc and
    // 거래 one of each arc, so the other columns, 상대번호 among them, must take NULL.
    await server.run(`INSERT INTO 개인 VALUES ('1'); INSERT INTO 계약 (번호, 주민번호) VALUES ('가', '1');
      INSERT INTO 상담 VALUES ('가', '1'); INSERT INTO 연락처 (번호, 고객번호) VALUES ('가', '1');
      INSERT INTO 법인 VALUES ('1'); INSERT INTO 본부 VALUES ('1');
      INSERT INTO 거래 (번호, 법인번호, 본부번호) VALUES ('가', '1', '1');`);
  });

  // There is no emptying between the two models. PostgreSQL keeps the indexes of primary keys by
  // name within a schema, and MySQL the foreign keys within a database, so constraint names that
  // lost their Korean letters would collide at the second model.
  test('models with Korean names fit into one database one after the other', async () => {
    for (const name of ['고객', '주문']) {
      const model = buildModel({ [name]: ['#번호'], [`${name}상세`]: ['#순번'] }, [[name, `${name}상세`]]);
      await server.run(generateDDL(model, optionsFor(kind)).ddl);
    }
    expect([await count('TABLES'), await count('REFERENTIAL_CONSTRAINTS')]).toEqual([4, 2]);
  });

  // Matters for MySQL, where `DATABASES` lets the columns of a key hold 768 letters together: the
  // four have to share these, and the columns they become in the child need types that still
  // match.
  test('a key of several long texts fits', async () => {
    const keys = ['#가', '#나', '#다', '#라'];
    await runTwice(
      modelOf({ 부모: keys, 자식: ['#마'] }, [['부모', '자식', 'NR']], {
        '부모.라': { dataType: 'TEXT' },
        '자식.라': { dataType: 'TEXT' },
      }),
    );
  });

  // 경로 takes 750 of the 768 letters that MySQL has for a key, which leaves 18 for UUID. Its length
  // is given and can't be cut without losing data, so the key is left out, and the foreign key
  // that needs it goes, too.
  test('a key that is too long for the database is named and left out', async () => {
    const name = { dataType: 'VARCHAR', dataLength: 750 };
    const { remarks } = await runTwice(
      modelOf({ 파일: ['#경로', '#UUID'], 로그: ['#번호'] }, [['파일', '로그', 'NR']], {
        '파일.경로': name,
        '로그.경로': name,
      }),
    );
    const expected = [
      '로그 → 파일: 너무 길어 만들 수 없는 외래 키',
      '파일(경로, UUID): 너무 길어 만들 수 없는 기본 키',
    ];
    expect(remarks).toEqual(kind === 'mysql' ? expected : []);
  });

  // For MySQL, 항목0 with 20,000 letters is past the 16,000 for a text with a limit, and the other
  // columns have to share the 16,000 of the row. 항목99 must keep its default all the same, since
  // the test expects no remark.
  test('a wide table fits, and its long texts, too', async () => {
    const names = Array.from({ length: 100 }, (_, i) => `항목${i}`);
    const { remarks } = await runTwice(
      modelOf({ 설문: ['#번호', ...names] }, [], {
        '설문.항목0': { dataType: 'VARCHAR2', dataLength: 20_000 },
        '설문.항목99': { defaultValue: '없음' },
      }),
    );
    expect(remarks).toEqual([]);
  });

  test('unique keys hold, unless an attribute of theirs is gone or they are the identifier', async () => {
    const model = modelOf({ 고객: ['#번호:NO', '메일:EMAIL', '국가:NATION', '전화:PHONE'] }, [], {
      '고객.메일': { dataType: 'TEXT' },
    });
    const idsOf = (...names: string[]) => names.map((name) => `고객.${name}`);
    // Six keys of which two are left. 국가 with 전화 stands here in both orders and counts once, 번호 is
    // the primary key already, and no attribute is called 팩스, so both keys with it go.
    model.attrs[0].uniqueKeys = [
      ...[idsOf('메일'), idsOf('전화', '국가'), idsOf('국가', '전화')],
      ...[idsOf('번호'), idsOf('국가', '팩스'), idsOf('팩스')],
    ];
    const { ddl } = await runTwice(model);
    // The columns stand in the order of the table, NATION before PHONE. EMAIL is a TEXT, which
    // MySQL takes into a key only with a limited length.
    expect(ddl.match(/UNIQUE \(.*\)/g)).toEqual(['UNIQUE (EMAIL)', 'UNIQUE (NATION, PHONE)']);
    // Both rows have KR, which must pass: only NATION and PHONE together are unique.
    await server.run("INSERT INTO 고객 VALUES ('1', 'a', 'KR', '1'), ('2', 'b', 'KR', '2');");
    // The number 3 is new as an identifier and as a phone, so the repeated mail "a" alone can be
    // refused.
    await expect(server.run("INSERT INTO 고객 VALUES ('3', 'a', 'KR', '3');")).rejects.toThrow();
  });

  // The type stands only at 부서.번호. The column goes to 사원 and from there to 급여, so the generator
  // has to follow two references to find NUMERIC(10).
  test('a key without a type has that of the identifier it comes from', async () => {
    const model = modelOf(
      { 부서: ['#번호'], 사원: ['#사번'], 급여: ['#월'] },
      [
        ['부서', '사원'],
        ['사원', '급여'],
      ],
      { '부서.번호': { dataType: 'NUMERIC', dataLength: 10 } },
    );
    // No remarks means that both foreign keys were made: one whose types don't match would be
    // named here and left out.
    const { remarks } = await runTwice(model);
    expect(remarks).toEqual([]);
    await expect(server.run("INSERT INTO 급여 VALUES ('가', '나', '다');")).rejects.toThrow();
  });

  // The first line has no key in the child, and the second joins VARCHAR(9) to NUMERIC(10), which
  // both databases refuse. Only the third is left, hence the count of one.
  test('what can be no foreign key is named and left out', async () => {
    const model = modelOf(
      { 고객: ['#번호'], 주문: ['#번호'], 배송: ['#번호'], 반품: ['#순번'] },
      [
        ['고객', '주문', 'UR'],
        ['고객', '배송', 'NR', { 번호: '고객번호' }],
        ['주문', '반품', 'NR'],
      ],
      {
        '고객.번호': { dataType: 'NUMERIC', dataLength: 10 },
        '배송.고객번호': { dataType: 'VARCHAR', dataLength: 9 },
      },
    );
    const { remarks, fkCount } = await runTwice(model);
    expect(fkCount).toBe(1);
    expect(remarks).toEqual([
      '주문 → 고객: 키가 없는 관계',
      `배송(고객번호 VARCHAR(9)) → 고객(번호 NUMERIC(10)): 타입이 달라 만들 수 없는 외래 키`,
    ]);
  });

  // 부서 and 직원 need each other, and 과제 needs itself. 급여 hangs on such a ring without being part of
  // it, so it isn't named. 팀 and 팀원 form a circle as well, but 팀장순번 may be empty, which opens it.
  test('tables that need each other take no first row, and are named', async () => {
    const model = modelOf(
      {
        부서: ['#부서번호'],
        직원: ['#사번'],
        급여: ['#월'],
        과제: ['#번호'],
        팀: ['#팀번호'],
        팀원: ['#순번'],
      },
      [
        ['부서', '직원', 'NR'],
        ['직원', '부서', 'NR', { 사번: '부서장' }],
        ['직원', '급여', 'IR'],
        ['과제', '과제', 'NR', { 번호: '상위번호' }],
        ['팀', '팀원', 'IR'],
        ['팀원', '팀', 'NR', { 순번: '팀장순번', 팀번호: '팀장팀번호' }],
      ],
      { '팀.팀장순번': { isNotNull: false } },
    );
    const { remarks } = await runTwice(model);
    const reason = '하나는 널허용이어야 첫 행을 넣을 수 있는 외래 키';
    expect(remarks).toEqual([`부서 → 직원 → 부서: ${reason}`, `과제 → 과제: ${reason}`]);
    // 팀장순번 is left out and so is NULL. A foreign key of several columns isn't checked once one of
    // them is NULL, although 팀장팀번호 has a value, and the first row goes in.
    await server.run("INSERT INTO 팀 (팀번호, 팀장팀번호) VALUES ('1', '1');");
    // Refused since 부서장 names an employee and 직원 can't have a row before 부서 has one.
    await expect(server.run("INSERT INTO 부서 VALUES ('1', '1');")).rejects.toThrow();
  });

  // The same kind of line without the confirmation is a relation without a key in the test on what
  // can be no foreign key. Here 번호 of 주문 is taken for that of 고객, as both have the same name.
  test('a confirmed identifying line without keys goes by the names', async () => {
    const model = modelOf({ 고객: ['#번호'], 주문: ['#번호'] }, [['고객', '주문', 'UR']]);
    Object.assign(model.edges[0].data ?? {}, { isConfirmed: true, isIdenRel: true });
    expect((await runTwice(model)).fkCount).toBe(1);
  });

  test.each([
    ['INTEGER', 'BIGINT'],
    ['BIGINT', 'DECIMAL(10)'],
    ['DECIMAL(10)', 'BIGINT'],
    ['DECIMAL(9,2)', 'DECIMAL(10)'],
    ['CHAR(10)', 'VARCHAR(20)'],
    ['VARCHAR(10)', 'INTEGER'],
  ])('whether %s can refer to %s is known', async (key, target) => {
    // Not awaited yet: the promise is either awaited below or expected to fail. `key` is the type
    // of the child's column and `target` that of the parent's.
    const made = server.run(
      `CREATE TABLE p (a ${target} NOT NULL PRIMARY KEY);
       CREATE TABLE c (a ${key}, FOREIGN KEY (a) REFERENCES p (a));`,
    );
    // The server decides what is right, so the table above holds no expected answers. `canRefer`
    // is checked both ways: a yes must work, and a no must really be refused.
    if (canRefer(key, target, kind)) await made;
    else await expect(made).rejects.toThrow();
  });

  // Three entities are called CUSTOMER in the schemas "sales", "Old one" and "SALES". The first
  // and the last are one schema, as capitals don't count, so with ORDERS there are three tables
  // and one remark. The name with a space needs quotes wherever it is used.
  test('tables of one name stand in the schemas of their entities', async () => {
    const model = modelOf({ 고객: ['#번호'], 고객2: ['#코드'], 주문: ['#주문번호'], 고객3: ['#번호'] }, [
      ['고객', '주문', 'NR'],
      ['고객2', '주문', 'NR'],
    ]);
    for (const [index, schemaName] of ['sales', 'Old one', '', 'SALES'].entries()) {
      const { data } = model.nodes[index];
      Object.assign(data, { schemaName, physicalName: index === 2 ? 'ORDERS' : 'CUSTOMER' });
    }
    await server.run('DROP SCHEMA IF EXISTS sales;');
    const { ddl, remarks, tableCount } = generateDDL(model, optionsFor(kind));
    const quote = kind === 'mysql' ? '`' : '"';
    try {
      await server.run(ddl);
      await server.run(ddl);
      // The optional part lets the target go on past the space in "Old one", where `\S+` alone
      // would stop.
      const targets = [...ddl.matchAll(/REFERENCES (\S+( one.)?\.\S+)/g)].map(([, target]) => target);
      expect(targets).toEqual(['sales.CUSTOMER', `${quote}Old one${quote}.CUSTOMER`]);
      expect(tableCount).toBe(3);
      expect(remarks.filter(isNotOnTypes)).toEqual([
        'sales.CUSTOMER: 물리명이 같은 엔터티 중 첫 번째만 만든 테이블',
      ]);
    } finally {
      // ORDERS refers to tables in both schemas, so the tables go first. MySQL would refuse to
      // drop a schema that is still referred to from another one.
      await server.empty();
      // MySQL knows no CASCADE here and drops the tables of a schema without it.
      const all = kind === 'mysql' ? '' : ' CASCADE';
      await server.run(`DROP SCHEMA sales${all}; DROP SCHEMA ${quote}Old one${quote}${all};`);
    }
    // One schema for all makes the three CUSTOMER tables the same one, which leaves two with
    // ORDERS. The script is only read, not run.
    const inOne = generateDDL(model, optionsFor(kind, { schemaName: 'one' }));
    expect(inOne.tableCount).toBe(2);
    expect(inOne.ddl).not.toContain('CREATE SCHEMA');
  });

  // CUSTOMER stands in "crm", beside ORDERS, and in the usual schema. An unqualified name in the
  // foreign key could lead to the one beside, above all in MySQL, which looks next to the child.
  test.each(['dbo', ''])(
    'a key leads to a table in "%s", not to its namesake beside the own',
    async (usual) => {
      const model = modelOf(
        { 거래처: ['#번호'], 고객: ['#번호'], '고객 (사본)': ['#번호'], 주문: ['#주문번호'] },
        [['고객', '주문', 'NR']],
      );
      for (const [index, schemaName] of ['crm', usual, '', 'crm'].entries()) {
        Object.assign(model.nodes[index].data, {
          schemaName,
          physicalName: index < 3 ? 'CUSTOMER' : 'ORDERS',
        });
      }
      const { ddl, tableCount } = generateDDL(model, optionsFor(kind));
      // 고객 and its copy are one table, whether the schema is "dbo" or left empty; with the two
      // tables in "crm" that makes three.
      expect(tableCount).toBe(3);
      try {
        await server.run(ddl);
        await server.run(ddl);
        // Only the usual CUSTOMER gets a row, while the one in "crm" stays empty. So the row of
        // ORDERS goes in only if its foreign key leads to the right table.
        await server.run(
          `INSERT INTO public.CUSTOMER VALUES ('1'); INSERT INTO crm.ORDERS VALUES ('가', '1');`,
        );
      } finally {
        // In MySQL the script has made "public" as a database of its own, which has to go again;
        // in PostgreSQL it is the usual schema and must stay. "crm" goes first, because its ORDERS
        // refers to the other.
        const rest = kind === 'mysql' ? '; DROP SCHEMA IF EXISTS public;' : ' CASCADE;';
        await server.run(`DROP SCHEMA IF EXISTS crm${rest}`);
      }
    },
  );

  test('the copy of a table takes the same data', async () => {
    const { script, row } = ORIGINALS[kind];
    await server.run(script);
    // What the original tables answer is the yardstick. The same statements run again on the copy,
    // and a type that became too narrow or lost its fractions would refuse the row or change the
    // answer.
    const expected = await server.run(row);
    await server.empty();
    const { parsed } = analyzeDDL(script, kind);
    const model = buildModelFromDDL(parsed, { modelName: '', commentMapping: 'both' });
    const { ddl, remarks } = generateDDL(model, optionsFor(kind));
    await server.run(ddl);
    expect(await server.run(row)).toEqual(expected);
    expect(remarks).toEqual([]);
  });

  test.each([
    ['date', "(CURRENT_DATE + '14 days'::interval)"],
    ['timestamptz', "(CURRENT_TIMESTAMP - '1 day'::interval)"],
    ['timestamptz', "now() - '1 day'::interval"],
    ['varchar(8)', "to_char(now(), 'YYYYMMDD'::text)"],
    ['integer', "(to_char(now(), 'YYYY'::text))::integer"],
    ['varchar(8)', '"left"(md5(\'a\'::text), 8)'],
    ['timestamptz', "date_trunc ('day', now())"],
  ])('the %s default %s of a dump works in PostgreSQL, and is named elsewhere', async (type, value) => {
    // Read as PostgreSQL's on both servers, since the question is what becomes of its defaults
    // elsewhere.
    const { parsed } = analyzeDDL(`CREATE TABLE a (id int, due ${type} DEFAULT ${value});`, 'postgresql');
    const { remarks } = await runTwice(buildModelFromDDL(parsed, { modelName: '', commentMapping: 'both' }));
    // MySQL has no such expressions, so a remark on the default is all that is asked; comparing
    // values below would make no sense there.
    if (kind === 'mysql') return expect(remarks).toContainEqual(expect.stringContaining('기본값'));
    expect(remarks).toEqual([]);
    // Both sides are worked out in one statement, during which `now()` stands still, so even a
    // default that depends on the time can be compared exactly.
    const row = `INSERT INTO a (id) VALUES (1) RETURNING (due = (${value}))::int;`;
    expect(await server.run(row)).toEqual(['1']);
  });

  test('types of other databases become the nearest ones, and are named', async () => {
    const types =
      'ROWVERSION CITEXT HSTORE LTREE SERIAL8 SDO_GEOMETRY GEOGRAPHY SQL_VARIANT OID BPCHAR INT4RANGE NAME'.split(
        ' ',
      );
    // Each attribute is named after its type, so a remark tells by itself which type it is about.
    const fields = types.map((dataType) => [`표.${dataType}`, { dataType }]);
    const { remarks } = await runTwice(modelOf({ 표: types }, [], Object.fromEntries(fields)));
    // The last four, from OID on, are PostgreSQL's own and stay without a remark there, while
    // MySQL replaces all twelve.
    const foreign = kind === 'mysql' ? types : types.slice(0, 8);
    // Cuts each remark before the type that was chosen instead: the test fixes which types are
    // named, not what they become.
    expect(remarks.map((remark) => remark.split(' 대신')[0])).toEqual(
      foreign.map((type) => `표.${type}: ${type}`),
    );
  });

  test('defaults of every kind', async () => {
    const defaults: [string, string][] = [
      ['VARCHAR2', 'abc'],
      ['', 'abc'],
      ['CHAR', 'N'],
      ['CLOB', '없음'],
      ['NUMBER', '-1.5'],
      ['BOOLEAN', 'N'],
      ['DATE', '2024-01-01'],
      ['DATE', 'SYSDATE'],
      ['TIMESTAMP', 'SYSDATE'],
      ['DATETIME', 'now()'],
      ['DECIMAL', 'abs(-1)'],
      ['VARCHAR', 'C:\\new'],
      ['CHAR(1)', "'N'"],
      ['BOOLEAN', "'N'"],
      ['DATE', 'CAST(GETDATE() AS DATE)'],
      ['DATE', '0000-00-00'],
      ['TEXT', "'{}'"],
      ['BIGINT', "nextval('seq')"],
      ['VARCHAR', 'CURRENT_USER'],
      ['VARCHAR(20)', 'CURRENT_DATE'],
      ['VARCHAR', kind === 'mysql' ? 'uuid()' : 'gen_random_uuid()'],
      ['TIME', '10:00+09'],
      ['TIMESTAMP WITH TIME ZONE', '2024-01-05 10:00:00+09'],
      ['DATETIME(3)', 'now()'],
      ['BIT(8)', '5'],
      ['VARCHAR', "'a' || 'b'"],
      ['TIMESTAMP', "now() + '1 day'"],
      ['TIMESTAMP', "now() AT TIME ZONE 'utc'"],
      ['BIGINT', 'extract(epoch from now())'],
      ['TEXT', 'jsonb_build_object()'],
      ['VARCHAR', "coalesce(NULL, 'a')"],
      ['DATETIME(0)', 'CURRENT_DATE'],
      ['BLOB', '0x0A'],
    ];
    // The columns are numbered by their place in the list, and the queries below use 열11, 열12 and
    // 열20. New entries belong at the end, or these numbers shift.
    const fields = defaults.map(([dataType, defaultValue], index) => [
      `표.열${index}`,
      { dataType, defaultValue },
    ]);
    await runTwice(modelOf({ 표: defaults.map((_, index) => `열${index}`) }, [], Object.fromEntries(fields)));
    // Naming one column makes the server work out the defaults of all the others, so each must
    // give a value that its type takes. 열11 shows that the backslash in C:\new stays one, and 열12
    // that a default written with quotes doesn't keep them as part of the text.
    expect(await server.run('INSERT INTO 표 (열0) VALUES (DEFAULT); SELECT 열11, 열12 FROM 표;')).toEqual([
      // The client shows one backslash as two.
      kind === 'mysql' ? 'C:\\\\new|N' : 'C:\\new|N',
    ]);
    await server.run('INSERT INTO 표 (열0) VALUES (DEFAULT);');
    // 열20 has the function for a UUID. Two rows must have two values: a default that was stored as
    // text, or worked out once, would give one.
    expect(await server.run('SELECT count(DISTINCT 열20) FROM 표;')).toEqual(['2']);
  });
});

/**
 * Small enough for whole scripts to be compared. The line brings ID into 주문 without a type, which
 * it takes from 고객.
 */
const shop = modelOf({ 고객: ['#ID', '등급:GRADE'], 주문: ['#번호:NO'] }, [['고객', '주문', 'NR']], {
  '고객.ID': { dataType: 'VARCHAR' },
  '고객.등급': { dataType: 'CHAR', dataLength: 1, defaultValue: 'N', description: "고객's 등급" },
  '주문.번호': { dataType: 'VARCHAR' },
});

// Both tables are called 이력, and only their schemas tell them apart. Without these the second
// would be taken for HIST, as 고객 is for CUSTOMER in the test on shared tables above.
test('a table without a physical name is not its namesake in another schema', () => {
  const models = ['이력:HIST', '이력:'].map((entity, i) => {
    const model = buildNamed({ [entity]: ['#번호'] });
    Object.assign(model.nodes[0].data, { schemaName: ['crm', 'hr'][i] });
    return { ...model, projectNm: '판매', key: `${i}` };
  });
  const { ddl } = generateProjectDDL(models[0], models, optionsFor('postgresql'));
  expect(ddl.match(/CREATE TABLE \S+/g)).toEqual(['CREATE TABLE HIST', 'CREATE TABLE 이력']);
});

// The first and the last case have the same rows but opposite results for FAX. In the last one
// each model also has a table of its own, so they are different parts of the project and not two
// states of one model.
test.each<[string, rows: string[], older: string[], script: RegExp, others?: Record<string, string[]>[]]>([
  [
    'what was taken out stays out',
    ['#번호:ID', '이름:NAME'],
    ['#번호:ID', '이름:NAME', '팩스:FAX'],
    /NAME [^,]*,\n {2}CONS/,
  ],
  ['a changed column is as it is now', ['#번호:ID', '등급:RANK_CD'], ['#번호:ID', '등급:GRADE'], /RANK_CD/],
  [
    'a part of the table is not all of it',
    ['#번호:ID'],
    ['#번호:ID', '이름:NAME', '팩스:FAX'],
    /FAX VARCHAR/,
  ],
  [
    'what another part of the project has added is there',
    ['#번호:ID', '이름:NAME'],
    ['#번호:ID', '이름:NAME', '팩스:FAX'],
    /FAX VARCHAR/,
    [{ '주문:ORDERS': ['#번호:ID'] }, { '상담:TALK': ['#번호:ID'] }],
  ],
])('beside an older state of the model on show, %s', (_, rows, older, script, others = []) => {
  // The older state comes first and the model on show second. `others[i]` is undefined in most
  // cases, and spreading that adds nothing.
  const models = [older, rows].map((each, i) => {
    const model = buildNamed({ '회원:MEMBER': each, ...others[i] });
    return { ...model, projectNm: '판매', key: `${i}` };
  });
  // The order of the list must not decide which state is the present one; `models[1]` stays the
  // model on show both times.
  for (const order of [models, models.toReversed()]) {
    expect(generateProjectDDL(models[1], order, optionsFor('postgresql')).ddl).toMatch(script);
  }
});

// 회원 and 고객 both claim MEMBER with the same columns, and the model on show has neither, so it
// can't settle the matter. The comment of the table carries the logical name and so gives away
// which model made it.
test('of models that show a table alike, the same one makes it in any order', () => {
  const models = ['주문:ORDERS', '회원:MEMBER', '고객:MEMBER'].map((entity, i) => {
    return { ...buildNamed({ [entity]: ['#번호:ID'] }), projectNm: '판매', key: `${i}` };
  });
  const [comment, other] = [models, models.toReversed()].map((order) => {
    const { ddl } = generateProjectDDL(models[0], order, optionsFor('postgresql'));
    return ddl.match(/TABLE MEMBER IS .*/)?.[0];
  });
  expect(other).toBe(comment);
});

test('columns without a type are named, and functions that the database must have', () => {
  const model = modelOf({ 고객: ['#번호', '등급'], 주문: ['순번'] }, [['고객', '주문', 'NR']], {
    '고객.번호': { dataType: 'INTEGER', defaultValue: 'public.next_id()' },
    '주문.순번': { dataType: 'INTEGER' },
  });
  // The column that the line brings into 주문 has no type of its own, yet it isn't named: it takes
  // INTEGER from 고객.번호. The function is named once, for the column that has the default.
  expect(generateDDL(model, optionsFor('postgresql')).remarks).toEqual([
    '고객: 타입이 없어 문자열로 만든 컬럼 등급',
    '고객.번호: 데이터베이스에 있어야 하는 함수 public.next_id',
  ]);
});

test.each<[DatabaseKind, string[]]>([
  ['postgresql', ['63바이트 뒤가 잘리는 이름']],
  ['mssql', ['38자리를 넘어 만들 수 없는 타입 DECIMAL(65,30)']],
])('names and numbers that are too long for %s are named', (kind, expected) => {
  // Each of the 22 letters takes three bytes in UTF-8, so the name has 66 against the 63 of
  // PostgreSQL, while it stays within the 128 of SQL Server. The 65 digits of the number are too
  // many for SQL Server's 38 but not for PostgreSQL.
  const column = '가'.repeat(22);
  const model = modelOf({ 표: [column] }, [], { [`표.${column}`]: { dataType: 'DECIMAL(65,30)' } });
  expect(generateDDL(model, optionsFor(kind)).remarks).toEqual(
    expected.map((text) => `표.${column}: ${text}`),
  );
});

test('a file for the clients of Oracle has no empty lines in its comments, and a "&" that is meant', () => {
  // Puts the opening line before the script as a file has it. `beginFile` gets the finished
  // script, because whether the line is needed depends on a "&" in it.
  const fileOf = (description: string) => {
    const model = modelOf({ 과제: ['#번호'] }, [], { '과제.번호': { dataType: 'VARCHAR', description } });
    const { ddl } = generateDDL(model, optionsFor('oracle'));
    return `${DATABASES.oracle.beginFile?.(ddl)}\n${ddl}`;
  };
  const file = fileOf('R&D\n\n \n과제');
  expect(file).toMatch(/^SET DEFINE OFF;\n/);
  // The two line breaks, the space and the third break shrink to a single break, as an empty line
  // would end the statement for Oracle's clients.
  expect(file).toContain("'R&D\n과제'");
  // The file is read back with the dialect left open. SET DEFINE OFF must not turn up among the
  // skipped statements; arrays are compared at full length here, so the DROP is the only one.
  expect(analyzeDDL(file, 'auto').parsed).toMatchObject({
    detectedDialect: 'oracle',
    skippedStatements: ['DROP TABLE 과제 CASCADE CONSTRAINTS'],
  });
  // Without a "&" the opening line stays empty.
  expect(fileOf('연구')).not.toContain('SET');
});

test('Oracle gets defaults before NOT NULL, SQL Server comments for the names it keeps', () => {
  // 주문 is dropped before 고객, to which it refers, and created after it. GRADE has its default
  // before NULL, as `hasDefaultFirst` asks for Oracle, and the quote in its comment is doubled.
  expect(generateDDL(shop, optionsFor('oracle')).ddl).toMatchInlineSnapshot(`
    "-- Drop Tables

    DROP TABLE 주문 CASCADE CONSTRAINTS;

    DROP TABLE 고객 CASCADE CONSTRAINTS;



    -- Create Tables

    CREATE TABLE 고객 (
      ID VARCHAR2(255) NOT NULL,
      GRADE CHAR(1) DEFAULT 'N' NULL,
      CONSTRAINT PK_고객 PRIMARY KEY (ID)
    );

    CREATE TABLE 주문 (
      NO VARCHAR2(255) NOT NULL,
      ID VARCHAR2(255) NOT NULL,
      CONSTRAINT PK_주문 PRIMARY KEY (NO)
    );



    -- Table and Column Comments

    COMMENT ON TABLE 고객 IS '고객';

    COMMENT ON COLUMN 고객.ID IS 'ID';

    COMMENT ON COLUMN 고객.GRADE IS '고객''s 등급';

    COMMENT ON TABLE 주문 IS '주문';

    COMMENT ON COLUMN 주문.NO IS '번호';

    COMMENT ON COLUMN 주문.ID IS 'ID';



    -- Foreign Key Constraints

    ALTER TABLE 주문 ADD CONSTRAINT FK_주문_고객 FOREIGN KEY (ID) REFERENCES 고객 (ID);"
  `);
  // With a schema given, it stands before each table and in the names of the primary keys. In the
  // descriptions, schema and table are values of their own and therefore without quotes for names.
  // Texts get the N only when they hold letters beyond ASCII: N'고객', but 'ID'.
  expect(generateDDL(shop, optionsFor('mssql', { schemaName: 'sales' })).ddl).toMatchInlineSnapshot(`
    "-- Drop Tables

    IF OBJECT_ID(N'sales.주문', 'U') IS NOT NULL DROP TABLE sales.주문;

    IF OBJECT_ID(N'sales.고객', 'U') IS NOT NULL DROP TABLE sales.고객;



    -- Create Tables

    CREATE TABLE sales.고객 (
      ID NVARCHAR(255) NOT NULL,
      GRADE CHAR(1) NULL DEFAULT 'N',
      CONSTRAINT PK_sales_고객 PRIMARY KEY (ID)
    );

    CREATE TABLE sales.주문 (
      NO NVARCHAR(255) NOT NULL,
      ID NVARCHAR(255) NOT NULL,
      CONSTRAINT PK_sales_주문 PRIMARY KEY (NO)
    );



    -- Table & Column Comments

    EXEC sp_addextendedproperty 'MS_Description', N'고객', 'SCHEMA', 'sales', 'TABLE', N'고객';

    EXEC sp_addextendedproperty 'MS_Description', 'ID', 'SCHEMA', 'sales', 'TABLE', N'고객', 'COLUMN', 'ID';

    EXEC sp_addextendedproperty 'MS_Description', N'고객''s 등급', 'SCHEMA', 'sales', 'TABLE', N'고객', 'COLUMN', 'GRADE';

    EXEC sp_addextendedproperty 'MS_Description', N'주문', 'SCHEMA', 'sales', 'TABLE', N'주문';

    EXEC sp_addextendedproperty 'MS_Description', N'번호', 'SCHEMA', 'sales', 'TABLE', N'주문', 'COLUMN', 'NO';

    EXEC sp_addextendedproperty 'MS_Description', 'ID', 'SCHEMA', 'sales', 'TABLE', N'주문', 'COLUMN', 'ID';



    -- Foreign Key Constraints

    ALTER TABLE sales.주문 ADD CONSTRAINT FK_주문_고객 FOREIGN KEY (ID) REFERENCES sales.고객 (ID);"
  `);
});
