/*
 * Covers the tools that only read the model, mostly through `executeTool`, the way a language
 * model calls them: by name and with unchecked input. Those calls answer from the model in the
 * shared store, so a shop of two entities is put there before each test, and a test about another
 * model has to show that one before it runs a tool. The context prompt, the position suggestion
 * and the script take their model as an argument and are called directly. Expected texts are
 * mostly written out in full, so a change of wording or spacing fails here.
 */
import { beforeEach, expect, test } from 'vitest';
import { commonActions } from '@/core/state/commonSlice';
import { store } from '@/core/state/store';
import type { ModelRecord } from '@/model/records/model';
import { createNewMemoNode } from '@/model/records/nodes';
import { buildModel } from '../../../test/buildModel';
import { buildModelContextPrompt } from './buildModelContextPrompt';
import { executeTool } from './executeTool';
import { suggestEntityPosition } from './queries';
import { sketchDDL } from './sketchDDL';

const show = (model: ModelRecord) => store.dispatch(commonActions.setModelInfo(model));
const run = (name: string, input = {}) => executeTool({ name, input });

/** 고객 and 주문 with a line between them, and a memo that is no entity. */
function buildShop(): ModelRecord {
  // 주문 lists two attributes here, but the line carries the key 고객번호 into it. That is why the tests
  // below count three, with the carried one last.
  const shop = buildModel(
    { 고객: ['#고객번호:CUST_NO', '*고객, 이름:CUST_NM'], 주문: ['#주문번호:ORDER_NO', '메모'] },
    [['고객', '주문', 'NR']],
  );
  // The memo makes three nodes, yet the expected texts still speak of two entities.
  const memo = createNewMemoNode({ title: '메모', position: { x: 0, y: 0 } });
  return { ...shop, modelName: '판매', nodes: [...shop.nodes, memo] };
}

beforeEach(() => {
  show(buildShop());
});

// A search without hits is a success, while a named thing that is missing is a failure. A missing
// name, or a list in place of a text, gets the same answer as an unknown tool. `constructor` is a
// name that plain objects inherit, so a careless lookup in a table of tools would find something.
// Of the list with 7 in it, only the text that matches no entity is reported.
test.each([
  ['get_entity_info', { entityName: '없음' }, false, '엔터티 "없음"을(를) 찾을 수 없습니다.'],
  [
    'get_attribute_info',
    { entityName: '고객', attributeName: '없음' },
    false,
    '엔터티 "고객"에서 속성 "없음"을(를) 찾을 수 없습니다.',
  ],
  ['search_entities', { entityName: '없음' }, true, '🔍 엔터티명 "없음"을(를) 포함한 엔터티가 없습니다.'],
  ['get_entity_info', {}, false, "도구 'get_entity_info'에 대한 처리가 구현되지 않았습니다."],
  [
    'get_entity_info',
    { entityName: ['고객'] },
    false,
    "도구 'get_entity_info'에 대한 처리가 구현되지 않았습니다.",
  ],
  ['constructor', {}, false, "도구 'constructor'에 대한 처리가 구현되지 않았습니다."],
  [
    'get_entity_positions',
    { entityNames: ['주문', '없음', 7] },
    false,
    '다음 엔터티를 찾을 수 없습니다: 없음',
  ],
])('%s of %o answers in words', async (name, input, success, message) => {
  expect(await run(name, input)).toMatchObject({ success, message });
});

test('an entity is described with its attributes and relationships, also as a table', async () => {
  // The spaces before and inside the name don't keep it from matching 주문, and the data returns the
  // term as it was typed.
  const { message, data } = await run('get_entity_info', { entityName: ' 주 문' });
  expect(message).toBe(`📋 **엔터티: 주문**
- 물리명: 
- 설명: 신규엔터티 설명...

**속성 목록 (3개):**
1. 🔑 주문번호 (ORDER_NO) - VARCHAR
2. 메모 () - VARCHAR
3. 고객번호 (CUST_NO) - VARCHAR

**관계 (1개):**
1. ← 고객 (NR)
`);
  expect(data).toMatchObject({ searchType: 'entity_info', searchTerm: ' 주 문' });
  // The text starts with a byte order mark, by which spreadsheet programs recognise UTF-8 and show
  // the Korean correctly.
  expect(data?.csvContent).toBe(
    `\uFEFF모델명,엔터티명,속성명,속성물리명,데이터타입,데이터길이,식별자여부,설명
판매,주문,주문번호,ORDER_NO,VARCHAR,,Y,
판매,주문,메모,,VARCHAR,,N,
판매,주문,고객번호,CUST_NO,VARCHAR,,N,
`,
  );
});

test('a suggestion is told as one, and no script makes a foreign key of it', async () => {
  const model = buildModel({ 고객: ['#번호'], 주문: ['#번호'] }, [['고객', '주문', 'UR']]);
  show(model);
  const { message } = await run('get_entity_info', { entityName: '주문' });
  expect(message).toContain('1. ← 고객 (NR, 미확정)');
  expect(sketchDDL(model)).not.toContain('FOREIGN KEY');
});

test('two columns of one name are told apart as in scripts', async () => {
  // Both attributes ask for ARPT_CD, so the second becomes ARPT_CD_2. The search has to look at
  // that derived name, since no attribute stores it.
  show(buildModel({ 항로: ['#출발:ARPT_CD', '#도착:ARPT_CD'] }));
  const { data } = await run('search_entities_by_attribute', { attributeName: 'arpt_cd_2' });
  expect(data?.csvContent).toContain('도착,ARPT_CD_2,');
  expect((await run('get_entity_info', { entityName: '항로' })).message).toContain('도착 (ARPT_CD_2)');
});

test('a search finds names in any case, and a name with a comma stays one field', async () => {
  const { data } = await run('search_entities_by_attribute', { attributeName: 'cust_nm' });
  expect(data?.csvContent).toContain('판매,고객,,"고객, 이름",CUST_NM,');
  // With both options the lower-case term no longer matches CUST_NM. The result then has an empty
  // list and no text for a file.
  const options = { caseSensitive: true, exactMatch: true };
  expect((await run('search_entities_by_attribute', { attributeName: 'cust_nm', ...options })).data).toEqual({
    results: [],
    searchType: 'attribute',
    searchTerm: 'cust_nm',
  });
});

test('each question tells of the model: in detail, by counts, or by names alone', () => {
  expect(buildModelContextPrompt(buildModel({}))).toBe('\n\n[현재 모델 상태]\n모델에 엔터티가 없습니다.');
  expect(buildModelContextPrompt(buildShop())).toBe(`

[현재 모델 상태]
모델명: 판매, 엔터티: 2개, 관계: 1개
- 고객 [속성2, 관계1]: 고객번호(PK), 고객, 이름
- 주문 [속성3, 관계1]: 주문번호(PK), 메모, 고객번호
`);
  expect(buildModelContextPrompt(buildModel({ 빈표: [] }))).toContain('- 빈표 [속성0, 관계0]\n');
  // Names are numbered from 0, so the last of 11 is 표10 and the last of 100 ends in 99.
  const entities = (count: number, name: string) =>
    buildModel(Object.fromEntries(Array.from({ length: count }, (_, i) => [name + i, ['#번호']])));
  expect(buildModelContextPrompt(entities(11, '표'))).toContain('- 표10 [속성1, 관계0]\n');
  const names = buildModelContextPrompt(entities(100, '이름이 긴 엔터티'));
  // A dot matches no line break, so this pattern also proves that all names stand on a single line
  // and that nothing follows them.
  expect(names).toMatch(/^\n\n.*\n모델명: 시험 모델, 엔터티: 100개\n엔터티: .*이름이 긴 엔터티99\n$/);
});

// The suggested place is at x 300. A child 60 away from it should move, one 40 away may stay.
test.each([
  [{ x: 360, y: 0 }, true],
  [{ x: 340, y: 0 }, false],
])('a child at %o: should it move beside its parent? %s', (position, needsMove) => {
  const { nodes } = buildShop();
  const placed = nodes.map((node) => (node.id === '주문' ? { ...node, position } : node));
  expect(suggestEntityPosition({ nodes: placed }, '고객', '주문')).toMatchObject({
    suggestedPosition: { x: 300, y: 0 },
    needsMove,
  });
});

test('a script has the columns that a line really carries, and names can do no harm in it', () => {
  const model = buildModel(
    { '고객"; DROP': ['#번호:CUST_NO', '이름'], 주문: ['구매자:buyer_no'], 배송: [] },
    [['고객"; DROP', '주문', 'NR', { 번호: '고객번호' }]],
    { modelName: '판매\nDROP' },
  );
  // The carried key follows the child's own attributes, so in 주문 it is the second item, after 구매자.
  const [{ items: customers }, { items: orders }] = model.attrs;
  // This type can't be read as one, and the script falls back to VARCHAR(255) instead of copying
  // the text.
  Object.assign(customers[1], { dataType: 'INT); DROP TABLE X; --' });
  const carried = orders[1];
  // BUYER_NO differs from buyer_no only in case, which counts as the same column name. It becomes
  // BUYER_NO_2, and the foreign key below must use that name too.
  Object.assign(carried, { dataType: 'NUMBER', dataLength: 10, dataPrecision: 2, physicalName: 'BUYER_NO' });
  expect(sketchDDL(model, 'PostgreSQL\nDROP', new Date(0))).toBe(`-- DDL Generated for PostgreSQL DROP
-- Model: 판매 DROP
-- Generated: 1970-01-01T00:00:00.000Z

CREATE TABLE "고객""; DROP" (
  CUST_NO VARCHAR(255) NOT NULL,
  이름 VARCHAR(255),
  PRIMARY KEY (CUST_NO)
);

CREATE TABLE 주문 (
  buyer_no VARCHAR(255),
  BUYER_NO_2 NUMBER(10,2)
);

CREATE TABLE 배송 (
  UNNAMED VARCHAR(255)
);

ALTER TABLE 주문
  ADD CONSTRAINT "FK_주문_고객""; DROP"
  FOREIGN KEY (BUYER_NO_2)
  REFERENCES "고객""; DROP" (CUST_NO);

`);
});
