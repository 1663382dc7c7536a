/*
 * Runs the tools that change a model through executeTool against the real store. Each test
 * compares the answer that goes back, then the resulting model, mostly as outline() puts it in
 * words, and several go on to undo the step. Before each test a model of three entities and one
 * line is put into the store; after each test faultsOf must find nothing wrong with whatever model
 * is active by then. The clock is faked throughout, so deferred work runs only when a test moves
 * the time on.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { runTool } from '@/assistant/turn/runTool';
import { redo } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, listModels, store } from '@/core/state/store';
import { cancelQuestion, forgetQuestions, openQuestion } from '@/editing/questions';
import { typeText } from '@/model/attributes/typeText';
import { randomId } from '@/model/records/ids';
import type { ModelRecord } from '@/model/records/model';
import { isEntity } from '@/model/records/nodes';
import { buildModel, rowsOf } from '../../../test/buildModel';
import { faultsOf } from '../../../test/checkModel';
import { emitUndoRedo } from './emitUndoRedo';
import { executeTool } from './executeTool';
import type { ToolCall, ToolInput } from './records';

const show = (model: ModelRecord) => store.dispatch(commonActions.setModelInfo(model));
/**
 * `call` adds what travels beside name and input, such as `batch` or `isAttributeBatch`. It is
 * spread last and would therefore win over both.
 */
const run = (name: string, input: ToolCall['input'] = {}, call: Partial<ToolCall> = {}) =>
  executeTool({ name, input, ...call });

/**
 * Undoes one step and answers with its description, or null when there was nothing to undo.
 * Calling it twice thus shows whether a tool made exactly one step.
 */
async function takeBack(): Promise<string | null> {
  const { actionDescription } = await emitUndoRedo('undo');
  // With fake timers, whatever is scheduled for the next 100 ms runs only if the clock is moved by
  // hand.
  vi.advanceTimersByTime(100);
  return actionDescription;
}

/** Entities, their attributes and lines in a few words. */
const outline = ({ nodes, edges, attrs } = activeModel()) => {
  // Edges hold ids, so names are looked up among the entities; an end that is no entity would read
  // "undefined".
  const nameOf = (id: string) => nodes.filter(isEntity).find((node) => node.id === id)?.data.entityName;
  return [
    ...nodes.filter(isEntity).map(({ id }) => `${nameOf(id)}: ${rowsOf({ attrs }, id).join(' ')}`),
    ...edges.map(({ source, target, data }) => {
      // The check for an unconfirmed line comes first, so a suggestion reads UR even when it is
      // identifying. A line without `isConfirmed` counts as confirmed.
      const kind = data?.isConfirmed === false ? 'UR' : data?.isIdenRel ? 'IR' : 'NR';
      return `${nameOf(source)} ${kind} ${nameOf(target)}`;
    }),
  ];
};

beforeEach(() => {
  // Timers are faked before the store is touched, so that those set while the model is built are
  // caught too.
  vi.useFakeTimers();
  store.dispatch(commonActions.resetState());
  forgetQuestions();
  // "#" marks an identifier and the text behind the colon is the physical name. The ids of the
  // nodes equal the names given here, which later tests rely on after renaming.
  const entities = { 고객: ['#고객번호:CUST_NO', '이름'], 주문: ['#주문번호'], 상품: ['#상품번호'] };
  // A fresh key for each test keeps anything remembered under an earlier model's key from applying
  // to this one.
  show(buildModel(entities, [['고객', '주문', 'NR']], { key: randomId(10) }));
});

afterEach(() => {
  // Checked after every test, so a tool that answers correctly but leaves an inconsistent model
  // still fails.
  expect(faultsOf(activeModel())).toEqual([]);
  // Pending timers must run while the clock is still fake; once the real one is back they can no
  // longer be advanced.
  vi.runOnlyPendingTimers();
  vi.useRealTimers();
});

/**
 * The outline of the starting model: entities at 0 to 2, the line at 3. The cases below replace or
 * cut by these positions, so the order matters. "*고객번호" is not in the setup's list; the line
 * brought it.
 */
const SHOP = ['고객: #고객번호 이름', '주문: #주문번호 *고객번호', '상품: #상품번호', '고객 NR 주문'];
/**
 * The pair that already has a line, whereas PRODUCT below is a pair without one.
 */
const ORDER = { sourceEntityName: '고객', targetEntityName: '주문' };
const PRODUCT = { sourceEntityName: '고객', targetEntityName: '상품' };

// Each row holds tool, input, message and the outline afterwards. Without a type a relationship is
// identifying: 고객번호 arrives as "#" ahead of the child's own identifier, while one-to-many appends
// it as "*". An unconfirmed line brings no key. Deleting a relationship also works with its ends
// swapped, and takes the inherited key along. Blanks in " 상 품" do not matter for finding the
// entity, but the message quotes the name as it was given.
test.each<[string, ToolInput, string, string[]]>([
  [
    'add_entity',
    { entityName: '배송' },
    '"배송" 엔터티가 추가되었습니다.',
    [...SHOP.slice(0, 3), '배송: ', SHOP[3]],
  ],
  ['delete_entity', { entityName: ' 상 품' }, '" 상 품" 엔터티가 삭제되었습니다.', SHOP.toSpliced(2, 1)],
  [
    'move_entity',
    { entityName: '고객', x: 5, y: 5 },
    "'고객' 엔터티가 (0, 0)에서 (5, 5)로 이동되었습니다.",
    SHOP,
  ],
  [
    'update_entity',
    { entityName: '상품', newEntityName: '물건' },
    '엔터티 "상품"이(가) 수정되었습니다.',
    SHOP.with(2, '물건: #상품번호'),
  ],
  [
    'add_attribute',
    { entityName: '상품', attributeName: '상품 ID' },
    '속성 "상품 ID"이(가) 엔터티 "상품"에 추가되었습니다.',
    SHOP.with(2, '상품: #상품번호 #상품 ID'),
  ],
  [
    'update_attribute',
    { entityName: '고객', attributeName: '이름', newAttributeName: '성명', dataLength: 50 },
    '엔터티 "고객"의 속성 "이름"이(가) 수정되었습니다.',
    SHOP.with(0, '고객: #고객번호 성명'),
  ],
  [
    'delete_attribute',
    { entityName: '고객', attributeName: '이름' },
    '엔터티 "고객"에서 속성 "이름"이(가) 삭제되었습니다.',
    SHOP.with(0, '고객: #고객번호'),
  ],
  [
    'add_relationship',
    PRODUCT,
    '"고객"와 "상품" 간의 관계가 추가되었습니다.',
    [...SHOP.with(2, '상품: #고객번호 #상품번호'), '고객 IR 상품'],
  ],
  [
    'add_relationship',
    { ...PRODUCT, relationType: 'one-to-many' },
    '"고객"와 "상품" 간의 관계가 추가되었습니다.',
    [...SHOP.with(2, '상품: #상품번호 *고객번호'), '고객 NR 상품'],
  ],
  [
    'add_unconfirmed_relationship',
    { ...PRODUCT, relationType: 'UIR' },
    '"고객"와 "상품" 간의 미확정 관계가 추가되었습니다. (점선으로 표시)',
    [...SHOP, '고객 UR 상품'],
  ],
  [
    'update_relationship',
    { ...ORDER, newRelationType: 'IR' },
    '"고객"와 "주문" 간의 관계가 수정되었습니다.',
    ['고객: #고객번호 이름', '주문: #주문번호 #고객번호', '상품: #상품번호', '고객 IR 주문'],
  ],
  [
    'delete_relationship',
    { sourceEntityName: '주문', targetEntityName: '고객' },
    '"주문"와 "고객" 간의 관계가 삭제되었습니다.',
    SHOP.with(1, '주문: #주문번호').slice(0, 3),
  ],
])('%s %o is done in one step and tells so', async (name, input, message, expected) => {
  expect(await run(name, input)).toMatchObject({ success: true, message });
  expect(outline()).toEqual(expected);
  // The first undo must lead back to the start and the second find nothing, which proves that the
  // tool recorded one step and the setup none.
  expect(await takeBack()).toBeTruthy();
  expect(outline()).toEqual(SHOP);
  expect(await takeBack()).toBeNull();
  // Redo must give the same result as the tool did, inherited keys included.
  redo();
  expect(outline()).toEqual(expected);
});

// A name that differs only by a leading blank counts as existing, as " 이름" shows. Unlike
// delete_entity, add_relationship does not find "주 문". Values of the wrong type are refused: x as
// '1' is treated like an unknown tool, and confirm as 'true' is not a confirmation.
test.each<[string, ToolInput, string]>([
  ['create_model', { modelName: ' ' }, '" " 모델 생성에 실패했습니다: 모델명을 입력해주세요.'],
  ['delete_entity', { entityName: '없음' }, '엔터티 "없음"을(를) 찾을 수 없습니다.'],
  ['move_entity', { entityName: '없음', x: 1, y: 1 }, "'없음' 엔터티를 찾을 수 없습니다."],
  [
    'move_entity',
    { entityName: '고객', x: '1', y: 1 },
    "도구 'move_entity'에 대한 처리가 구현되지 않았습니다.",
  ],
  [
    'add_attribute',
    { entityName: '고객', attributeName: ' 이름' },
    '속성 " 이름" 추가 실패: 추가할 유효한 속성이 없습니다. 속성명이 비어있거나 이미 존재하는 속성입니다.',
  ],
  [
    'add_attribute',
    { entityName: '고객' },
    '속성 추가 실패: entityName(고객)과 attributeName(없음)이 필요합니다. list_entities 도구로 엔터티 목록을 먼저 확인하세요.',
  ],
  [
    'update_attribute',
    { entityName: '고객', attributeName: '이름', newAttributeName: '고객번호' },
    '속성 "이름" 수정 실패: \'고객번호\' 속성이 이미 있습니다. 통합할지 사용자에게 확인하고 있습니다.',
  ],
  [
    'delete_attribute',
    { entityName: '주문', attributeName: '고객번호' },
    '속성 "고객번호" 삭제 실패: 관계선에 연결된 속성은 삭제할 수 없습니다.',
  ],
  [
    'add_relationship',
    { ...ORDER, targetEntityName: '주 문' },
    '엔터티를 찾을 수 없습니다. 소스: 고객, 타겟: 주 문',
  ],
  ['delete_relationship', PRODUCT, '"고객"와 "상품" 간의 관계를 찾을 수 없습니다.'],
  [
    'add_relationship',
    { sourceEntityName: '고객', targetEntityName: '고객' },
    '"고객"와 "고객" 간의 관계 추가 실패: 셀프 식별관계는 허용되지 않습니다',
  ],
  [
    'restore_before_delete',
    { confirm: 'true' },
    '⚠️ 복원을 실행하려면 confirm 파라미터를 true로 설정해야 합니다.',
  ],
])('%s %o fails, says why and changes nothing', async (name, input, message) => {
  const before = activeModel();
  expect(await run(name, input)).toEqual({ success: false, message });
  // Compares identity, not content: a refused call must not even store an equal copy, which would
  // count as a change.
  expect(activeModel()).toBe(before);
});

// The values either match what is there or cannot be read, such as 'perhaps' as a yes or no or an
// object as a length. Both must end in the same message.
test.each<[string, ToolInput]>([
  ['update_entity', { entityName: '고객', newEntityName: '고객' }],
  ['update_attribute', { newAttributeName: '이름', isIdentifier: 'false', dataLength: { most: 5 } }],
  ['update_attribute', { isIdentifier: 'perhaps' }],
])('%s %o changes nothing and claims nothing', async (name, input) => {
  const before = activeModel();
  // The row's input is spread last, so it can add to the names given here, which update_entity
  // receives as well.
  const { message } = await run(name, { entityName: '고객', attributeName: '이름', ...input });
  expect(message).toBe('이미 요청한 내용과 같아 수정할 내용이 없습니다.');
  expect(activeModel()).toBe(before);
});

test('without a model nothing is added', async () => {
  store.dispatch(commonActions.resetState());
  const message = '엔터티 추가에 실패했습니다: 먼저 새 모델을 작성해주세요.';
  expect(await run('add_entity', { entityName: '배송' })).toEqual({ success: false, message });
});

test('a circle of identifying relationships is refused; line and keys stay as they were', async () => {
  // Makes 고객 → 주문 identifying. The opposite line is accepted as NR below, and only turning it into
  // IR would close the circle 고객 → 주문 → 고객.
  await run('update_relationship', { ...ORDER, newRelationType: 'IR' });
  const back = { sourceEntityName: '주문', targetEntityName: '고객' };
  await run('add_relationship', { ...back, relationType: 'NR' });
  forgetQuestions();
  // Taken after the setup, so that the comparison covers the refused call alone.
  const before = activeModel();
  const { success, message } = await run('update_relationship', { ...back, newRelationType: 'IR' });
  expect([success, message]).toEqual([
    false,
    '"주문"와 "고객" 간의 관계 수정 실패: 순환 식별관계가 감지되었습니다',
  ]);
  expect(activeModel()).toBe(before);
});

test('cancelling the question about a new relationship also puts its child back', async () => {
  // The boxes stand 2000 apart, far enough that drawing a line moves the child next to its parent.
  // Without that there would be no position to put back.
  const far = activeModel().nodes.map((node, i) => ({ ...node, position: { x: i * 2000, y: 0 } }));
  show({ ...activeModel(), nodes: far });
  // Gives 상품 a 고객번호 of its own, so the key that the new line brings meets a namesake and a
  // question opens.
  await run('add_attribute', { entityName: '상품', attributeName: '고객번호' });
  const before = activeModel();
  await run('add_relationship', PRODUCT);
  const question = openQuestion();
  // Narrows the type for cancelQuestion and fails with a clear reason if no conflict was raised.
  if (question?.kind !== 'conflict') throw new Error('No question about the names');
  cancelQuestion(question);
  expect(activeModel().nodes).toEqual(before.nodes);
});

const boxOf = (name: string) => activeModel().nodes.find((node) => node.data.entityName === name);

test('entities of one round stand on one grid, though each comes alone', async () => {
  show(buildModel({}, [], { key: randomId(10) }));
  const names = ['가', '나', '다', '라'];
  for (const [index, entityName] of names.entries()) {
    // Each call adds one entity; `batch` tells the tool its place among all of them, which is what
    // makes a common grid possible.
    await run('add_entity', { entityName }, { batch: { index, total: names.length } });
  }
  const places = names.map((name) => boxOf(name)!.position);
  expect(new Set(places.slice(0, 3).map(({ y }) => y)).size).toBe(1);
  // Three distinct x for four boxes: 가, 나 and 다 share a row, and 라 starts over in the column of 가.
  expect(new Set(places.map(({ x }) => x)).size).toBe(3);
  expect(places[3].x).toBe(places[0].x);
});

test('children that stood too far away come beside their parent, one below the other', async () => {
  const children = ['주문', '상품', '배송'];
  const far = buildModel({ 고객: ['#고객번호'], 주문: [], 상품: [], 배송: [] }, [], { key: randomId(10) });
  // Puts 고객 at 0 and the children at 2000, 4000 and 6000.
  show({ ...far, nodes: far.nodes.map((node, i) => ({ ...node, position: { x: i * 2000, y: 0 } })) });
  for (const targetEntityName of children) {
    await run('add_relationship', { sourceEntityName: '고객', targetEntityName });
  }
  const places = children.map((name) => boxOf(name)!.position);
  expect(places[0]).toEqual({ x: 300, y: 0 });
  // `i` counts from the second child, so places[i] is the one before it: 상품 is compared with 주문,
  // then 배송 with 상품. Each must start more than 200 below the previous.
  for (const [i, { x, y }] of places.slice(1).entries())
    expect([x, y > places[i].y + 200]).toEqual([300, true]);
  // The line leaves the parent on the right and enters the child on the left, to match the new
  // places.
  expect(activeModel().edges[0]).toMatchObject({
    sourceHandle: 'source_right5',
    targetHandle: 'target_left5',
  });
});

test('of two entities of one name the chosen one is meant, or both', async () => {
  const { nodes } = activeModel();
  // All three nodes now bear the name 고객, and only their ids still tell them apart.
  const renamed = nodes.map(
    (node) => ({ ...node, data: { ...node.data, entityName: '고객' } }) as typeof node,
  );
  show({ ...activeModel(), nodes: renamed });
  await run('add_attribute', { entityName: '고객', attributeName: '비고', _resolvedEntityId: '상품' });
  expect(rowsOf(activeModel(), '상품')).toEqual(['#상품번호', '*비고']);
  const both = { entityName: '고객', _resolvedEntityIds: ['고객', '상품'] };
  const input = { ...both, attributeName: '등급' };
  // This goes through runTool, which applies a call with several ids to each entity and joins the
  // answers, hence two lines.
  const { success, message } = await runTool({ name: 'add_attribute', input });
  expect([success, message.split('\n').length]).toEqual([true, 2]);
  expect(rowsOf(activeModel(), '고객')).toContain('*등급');
  // One undo takes 등급 from both entities, while 비고 stays because it was a step of its own.
  await takeBack();
  expect([rowsOf(activeModel(), '고객'), rowsOf(activeModel(), '상품')]).toEqual([
    ['#고객번호', '이름'],
    ['#상품번호', '*비고'],
  ]);
  // Here executeTool gets the list of ids directly: delete_entity handles several entities in a
  // single call.
  expect((await run('delete_entity', both)).message).toBe('"고객" 엔터티 2개가 삭제되었습니다.');
  expect(activeModel().nodes.map((node) => node.id)).toEqual(['주문']);
});

test('attributes that come in one go are one step; those that are there already are not counted', async () => {
  // 이름 exists already and 등급 comes twice, so of four given attributes only two are added and
  // counted.
  const given = ['이름', '등급', '등급', '점수'].map((attributeName) => ({ attributeName }));
  const { message } = await run('add_attribute', given, { isAttributeBatch: true, entityName: '고객' });
  expect(message).toBe('엔터티 "고객"에 2개의 속성(등급, 점수)이 추가되었습니다.');
  await takeBack();
  expect(outline()).toEqual(SHOP);
});

test('only types that need a length get one, also when the type changes', async () => {
  const attribute = { entityName: '상품', attributeName: '값' };
  // Runs a tool on the attribute 값 and reads its type back from the model, so each call builds on
  // the type that the previous one left.
  const type = async (tool: string, input: ToolInput) => {
    await run(tool, { ...attribute, ...input });
    const item = activeModel()
      .attrs.find(({ entityId }) => entityId === '상품')
      ?.items.find(({ text }) => text === '값');
    return item && typeText(item);
  };
  expect(await type('add_attribute', {})).toBe('VARCHAR(255)');
  expect(await type('update_attribute', { dataType: 'DECIMAL' })).toBe('DECIMAL');
  expect(await type('update_attribute', { dataLength: '10,2' })).toBe('DECIMAL(10,2)');
  // NUMBER keeps the "10,2" that DECIMAL had, but VARCHAR on the next line cannot use it and falls
  // back to 255.
  expect(await type('update_attribute', { dataType: 'NUMBER' })).toBe('NUMBER(10,2)');
  expect(await type('update_attribute', { dataType: 'VARCHAR' })).toBe('VARCHAR(255)');
  // The name must be free again, since adding an existing attribute is refused.
  await run('delete_attribute', attribute);
  expect(await type('add_attribute', { dataType: 'VARCHAR(50)' })).toBe('VARCHAR(50)');
});

test('relationships are inferred and added as suggestions in one step', async () => {
  await run('add_attribute', { entityName: '상품', attributeName: '주문번호' });
  // Matches 고객번호 only through its physical name CUST_NO, and in another case; 주문번호 above matches
  // by name.
  await run('add_attribute', { entityName: '상품', attributeName: 'cust_no' });
  // Taken after the two attributes were added, so that one undo must remove both suggested lines
  // and nothing else.
  const before = outline();
  const { data } = await run('add_inferred_relationships');
  expect(data).toEqual({ added: ['주문 → 상품', '고객 → 상품'], failed: [] });
  expect(outline().slice(-2)).toEqual(['주문 UR 상품', '고객 UR 상품']);
  await takeBack();
  expect(outline()).toEqual(before);
});

test('a new model is the one that the next tools work on, and the models are listed', async () => {
  const old = activeModel();
  await run('create_model', { modelName: '판매' });
  await run('add_entity', { entityName: '고객' });
  await run('add_entity', { entityName: '주문' });
  await run('add_relationship', ORDER);
  // Both models have a 고객 and a 주문; the line must land in the new one, and the old one must stay
  // equal to what it was.
  expect(activeModel().edges).toHaveLength(1);
  expect(listModels().find((model) => model.key === old.key)).toEqual(old);
  expect((await run('list_models')).data?.models).toMatchObject([
    { modelName: '시험 모델', entityCount: 3, isActive: false },
    { modelName: '판매', entityCount: 2, isActive: true },
  ]);
});
