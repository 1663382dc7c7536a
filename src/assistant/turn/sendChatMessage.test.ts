/*
 * Runs whole chat turns against a scripted gateway: each test lays down the answers to one
 * message, sends it, and then looks at the reply, the tool results, the requests made and the
 * model in the store. The store is shared by the tests, so every test starts from a reset and from
 * the same small model, which many replace with one of their own. Where a turn stops to ask the
 * user, the test either passes callbacks or answers the open question while the turn is still
 * pending.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { apiKeyStore } from '@/assistant/keys/ApiKeyStore';
import { isSameWork } from '@/core/history/isSameWork';
import { newestStep, undo } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, listModels, store } from '@/core/state/store';
import { updateEntity } from '@/editing/entities';
import { answerQuestion, cancelQuestion, forgetQuestions, openQuestion } from '@/editing/questions';
import { isEntity } from '@/model/records/nodes';
import { answerPropagation } from '@/model/relationships/followIdentifierChange';
import { keepBoth } from '@/model/relationships/keepBoth';
import { mergeAttributes } from '@/model/relationships/mergeAttributes';
import { resolveAttributeConflicts } from '@/model/relationships/resolveAttributeConflicts';
import { buildModel, type Relation, rowsOf } from '../../../test/buildModel';
import { faultsOf } from '../../../test/checkModel';
import { scriptedGateway } from '../../../test/gateway/answerFetch';
import { asks, fails } from '../../../test/gateway/ScriptedGateway.mjs';
import type { ChatCallbacks, StepApprovalDecision } from './records';
import { sendChatMessage } from './sendChatMessage';

/**
 * Fixes the arguments that these tests don't vary: no history, no files, a minute of timeout.
 * Without callbacks nobody is asked, and the calls of an answer run straight away.
 */
const send = (message: string, callbacks: ChatCallbacks = {}, signal?: AbortSignal) =>
  sendChatMessage(message, [], 'deepseek', 60_000, {}, signal, [], callbacks);

/**
 * Follows the order of the nodes in the model, so the expectations below also pin the order in
 * which entities were added.
 */
const names = () =>
  activeModel()
    .nodes.filter(isEntity)
    .map(({ data }) => data.entityName);

/**
 * A call is a pair of tool name and input. This one spells its field `entity_name`, while the
 * approval in the first test sees it as `entityName`, so the turn has to accept both spellings.
 */
const entity = (entityName: string): [string, object] => ['add_entity', { entity_name: entityName }];
/**
 * The attribute goes to 고객, which the model set before each test contains.
 */
const attribute = (attributeName: string): [string, object] => [
  'add_attribute',
  { entityName: '고객', attributeName },
];

/** Whoever is asked about keys takes a moment, and wants the old ones replaced, unless he cancels. */
function answerKeys(isCancelling = false): void {
  // The question only opens while `send` is pending, so it can't be answered in a line after the
  // call; a timer looks for it every 5 ms instead.
  const timer = setInterval(() => {
    const question = openQuestion();
    if (question?.kind !== 'conflict') return;
    // Cancelling closes the question without a change to the keys, while the answer hands over a
    // function that works on the model as it is at that moment.
    if (isCancelling) cancelQuestion(question);
    else answerQuestion(question, (model) => resolveAttributeConflicts(model, question, 'replace'));
  }, 5);
  // A timer left running would go on answering the questions of later tests.
  onTestFinished(() => clearInterval(timer));
}

// A question or a model left by the test before would be found by the next one, so both are
// cleared before the new model is set.
beforeEach(() => {
  forgetQuestions();
  store.dispatch(commonActions.resetState());
  // Two entities, each with a key attribute of its own (marked by #), and one line from 고객 to 주문.
  store.dispatch(
    commonActions.setModelInfo(buildModel({ 고객: ['#고객번호'], 주문: ['#주문번호'] }, [['고객', '주문']])),
  );
});

test('after one question three entities stand side by side, and nothing more is asked', async () => {
  // The answer carries text beside its calls. That text must reach `onAnalysisText`, not the final
  // reply.
  const gateway = scriptedGateway().when('쇼핑몰', {
    ...asks(entity('상품'), entity('배송'), entity('결제')),
    reply: '세 개를 만들겠습니다.',
  });
  const onToolApprovalNeeded = vi.fn(async () => ({ mode: 'batch' as const }));
  const onAnalysisText = vi.fn();
  const { reply, toolResults } = await send('쇼핑몰', { onToolApprovalNeeded, onAnalysisText });

  expect(onAnalysisText).toHaveBeenCalledWith('세 개를 만들겠습니다.');
  // One call of the callback with three entries: the batch is put to the user as a whole. The
  // empty objects pin the number of entries without saying what is in them.
  expect(onToolApprovalNeeded.mock.calls).toMatchObject([
    [[{ displayLabel: '엔터티 추가: 상품', input: { entityName: '상품' } }, {}, {}]],
  ]);
  // One paragraph for each of the three results. The text that came with the calls would make a
  // fourth.
  expect(reply.split('\n\n')).toHaveLength(3);
  expect(toolResults.map(({ success }) => success)).toEqual([true, true, true]);
  // A single request means that the turn ended without sending the results back for another round.
  expect(gateway.requests).toHaveLength(1);
  const places = activeModel().nodes.map(({ position }) => `${position.x},${position.y}`);
  // Two entities from the start and three new ones. Equal positions would collapse in the set, so
  // a size below five means that two boxes lie on each other.
  expect(new Set(places).size).toBe(5);
});

test('what a message does is one undo step, but for what the user does in between', async () => {
  // The loop below undoes until no step is left, so the model gets a key that no other test here
  // uses.
  store.dispatch(commonActions.setModelInfo({ ...activeModel(), key: 'steps' }));
  const renameByHand = (entityName: string) => updateEntity('고객', { entityName });
  renameByHand('회원');
  // Three rounds of calls and a closing text. The function in the third place runs when that round
  // is requested, so its rename falls in the middle of the turn.
  scriptedGateway().when(
    '쇼핑몰',
    asks(entity('상품'), ['list_entities', {}]),
    asks(entity('배송'), ['list_entities', {}]),
    () => {
      // This change by hand splits the work of the turn: what came before it and what comes after
      // can't share a step without swallowing the rename.
      renameByHand('손님');
      // 쿠폰 is made and deleted within the round, so neither the label of the step nor the names
      // may show it.
      return asks(entity('쿠폰'), ['delete_entity', { entityName: '쿠폰' }], entity('결제'), entity('환불'));
    },
    '다 만들었습니다.',
  );
  await send('쇼핑몰');
  const steps: string[] = [];
  // Each entry is noted before its undo, so it pairs the label of a step with the model as that
  // step left it.
  for (let step = newestStep(activeModel()); step; step = newestStep(activeModel())) {
    steps.push(`${step.action} | ${names().join(' ')}`);
    undo();
    await new Promise((resolve) => setTimeout(resolve, 110));
  }
  // Newest first. 상품 and 배송 come from two rounds but share a step; 결제 and 환불 form another because
  // the rename to 손님 stands between them.
  expect(steps).toEqual([
    '엔터티 추가: 결제, 환불 | 손님 주문 상품 배송 결제 환불',
    '엔터티명 변경: 손님 | 손님 주문 상품 배송',
    '엔터티 추가: 상품, 배송 | 회원 주문 상품 배송',
    '엔터티명 변경: 회원 | 회원 주문',
  ]);
});

test('the next relationship waits until the question about the keys of the one before is answered', async () => {
  // 발주상세 and 입고 already have a plain 발주번호, so a key of that name arriving over a line raises a
  // question about the conflict.
  const entities = { 발주: ['#발주번호'], 발주상세: ['발주번호', '#순번'], 입고: ['발주번호', '#입고번호'] };
  store.dispatch(commonActions.setModelInfo(buildModel(entities, [], { key: 'orders' })));
  answerKeys();
  const connect = (sourceEntityName: string, targetEntityName: string): [string, object] => [
    'add_relationship',
    { sourceEntityName, targetEntityName },
  ];
  // The second line starts where the first one ends, so the keys it hands on depend on the answer
  // to the first question.
  scriptedGateway().when('연결', asks(connect('발주', '발주상세'), connect('발주상세', '입고')));
  await send('연결');
  await expect.poll(() => openQuestion()).toBeUndefined();
  // 발주번호 has come through 발주상세 together with 순번. Had the second line been drawn before the first
  // answer, 발주상세 would not yet have had 발주번호 in its key to pass on.
  expect(rowsOf(activeModel(), '입고')).toEqual(['#발주번호', '#순번', '#입고번호']);
  expect(faultsOf(activeModel())).toEqual([]);
});

test('what the user cancels with a question about its keys is told as not done', async () => {
  store.dispatch(commonActions.setModelInfo(buildModel({ 발주: ['#발주번호'], 입고: ['발주번호'] })));
  // The plain 발주번호 of 입고 clashes with the incoming key, and this time the question is cancelled.
  answerKeys(true);
  const line = { sourceEntityName: '발주', targetEntityName: '입고' };
  scriptedGateway().when('연결', asks(['add_relationship', line]), '연결했습니다.');
  // The language model claims success all the same, so the turn adds a line that says the
  // relationship was not made.
  expect((await send('연결')).reply).toBe(
    '연결했습니다.\n\n관계 추가: 발주 → 입고 - 질문의 답에 따라 반영하지 않았습니다.',
  );
});

// In both cases 고객 has 이메일 and 메일. Without relations they are its own attributes; with them they
// are tied to two parents over NR lines.
test.each<[what: string, relations: Relation[]]>([
  ['attributes', []],
  [
    'keys of two lines',
    [
      ['이메일', '고객', 'NR'],
      ['메일', '고객', 'NR'],
    ],
  ],
])('of %s that the user makes one only the name is told as done', async (_, relations) => {
  const parents = { 이메일: ['#이메일'], 메일: ['#메일'] };
  const model = buildModel({ 고객: ['#고객번호', '*이메일', '*메일'], ...parents }, relations);
  store.dispatch(commonActions.setModelInfo(model));
  // The new name is already taken by another attribute, which leads to the question about merging.
  // The changed data type rides along to show that it is dropped.
  const rename = { entityName: '고객', attributeName: '이메일', newAttributeName: '메일', dataType: 'DATE' };
  // The reading call beside the rename brings a second request, and its `toolResults` show what
  // the language model is told.
  const gateway = scriptedGateway().when(
    '메일',
    asks(['update_attribute', rename], ['list_entities', {}]),
    '',
  );
  // Not awaited here: the turn can't finish before the question is answered, which happens further
  // down.
  const turn = send('메일');
  await expect.poll(() => openQuestion()?.kind).toBe('merge');
  const question = openQuestion();
  // Narrows the type, so that `mergeInfo` can be read, and stops the test if the question is of
  // another kind.
  if (question?.kind !== 'merge') throw new Error('No question about the two');
  answerQuestion(question, (model) => mergeAttributes(model, question.mergeInfo));
  await turn;
  expect(rowsOf(activeModel(), '고객')).toEqual(['#고객번호', '*메일']);
  const result = expect.stringContaining('이름만 반영하고 다른 내용은 바꾸지 않았습니다.');
  // The call counts as successful, but its text says that only the name was taken over.
  expect(gateway.requests[1].fields.toolResults).toMatchObject([{ success: true, result }, {}]);
});

test('of a name that the user keeps apart from its namesake the assistant hears what it has become', async () => {
  // 번호 reaches 고객 over the NR line from 등급, so renaming 고객번호 to 번호 gives two attributes of one
  // name.
  const model = buildModel({ 등급: ['#번호'], 고객: ['#고객번호'] }, [['등급', '고객', 'NR']]);
  store.dispatch(commonActions.setModelInfo(model));
  const rename = { entityName: '고객', attributeName: '고객번호', newAttributeName: '번호' };
  const gateway = scriptedGateway().when(
    '번호',
    asks(['update_attribute', rename], ['list_entities', {}]),
    '',
  );
  const turn = send('번호');
  await expect.poll(() => openQuestion()?.kind).toBe('merge');
  const question = openQuestion();
  // Keeping both means that one of them gets a suffix, so the name that was asked for is not the
  // name that results.
  if (question?.kind === 'merge') answerQuestion(question, (now) => keepBoth(now, question.mergeInfo));
  await turn;
  // The language model has to learn the name with its suffix, or its next call would address the
  // wrong attribute.
  const result = expect.stringContaining('번호_dup1');
  expect(gateway.requests[1].fields.toolResults).toMatchObject([{ success: true, result }, {}]);
});

test('entities of one name change one after the other, each with its question, in one step', async () => {
  const entities = { 고객: ['#고객번호', '이름'], 회원: ['#회원번호', '이름'], 주문: [], 예약: [] };
  const { nodes, ...model } = buildModel(entities, [
    ['고객', '주문'],
    ['회원', '예약'],
  ]);
  // Only the name changes. The id stays 회원, by which the test can still tell the two apart.
  const twins = nodes.map((node) =>
    node.id === '회원' ? { ...node, data: { ...node.data, entityName: '고객' } } : node,
  ) as typeof nodes;
  store.dispatch(commonActions.setModelInfo({ ...model, nodes: twins, key: 'twins' }));
  const before = activeModel();
  const identify = { entityName: '고객', attributeName: '이름', isIdentifier: true };
  scriptedGateway().when('식별자', asks(['update_attribute', identify]));
  // `selectAll` turns one call into a change of both entities called 고객.
  const turn = send('식별자', { onAmbiguityDetected: async () => ({ action: 'selectAll' }) });
  // Each pair holds the entity now being asked about and the rows that 회원 must have at that
  // moment. During the first question it is untouched; by the second its 이름 is already a key,
  // though the question is still open.
  for (const [id, others] of [
    ['고객', ['#회원번호', '이름']],
    ['회원', ['#회원번호', '#이름']],
  ] as const) {
    await expect.poll(() => openQuestion()).toMatchObject({ kind: 'propagation', entityId: id });
    expect(rowsOf(activeModel(), '회원')).toEqual(others);
    const question = openQuestion();
    if (question?.kind !== 'propagation') throw new Error('No question about the keys');
    // Each of the two has one child, so the first change holds all keys that are to be passed on.
    const keys = question.changes[0].tree.map((key) => key.id);
    answerQuestion(question, (now) => answerPropagation(now, question, keys));
  }
  await turn;
  // A single undo must take back both changes and what they passed on to 주문 and 예약.
  undo();
  expect(isSameWork(activeModel(), before)).toBe(true);
});

test('what belongs to a new model goes there, though the old one has entities of the same names', async () => {
  // Kept to compare with later, since the turn puts another model on show.
  const old = activeModel();
  // The calls after `create_model` use names that also exist in the old model. They must neither
  // be refused as duplicates nor connect the old entities.
  scriptedGateway().when(
    '새 모델',
    asks(['create_model', { modelName: '쇼핑몰' }], entity('고객'), entity('주문'), [
      'add_relationship',
      { sourceEntityName: '고객', targetEntityName: '주문' },
    ]),
  );
  await send('새 모델');
  expect(activeModel()).toMatchObject({ modelName: '쇼핑몰', edges: [{}] });
  expect(names()).toEqual(['고객', '주문']);
  // The old model is still in the list, found by its key, with its nodes and edges as they were.
  expect(listModels().find(({ key }) => key === old.key)).toMatchObject({
    nodes: old.nodes,
    edges: old.edges,
  });
});

// The same change in both forms an answer can take: as a proper tool call and written into the
// text.
test.each([
  ['asked for', asks(entity('상품'))],
  ['written', 'TOOL_START add_entity {"entityName":"상품"} TOOL_END'],
])('what is %s for one model never reaches another that the user has opened meanwhile', async (_, answer) => {
  const other = buildModel({ 재고: [] }, [], { key: 'other' });
  // Runs when the gateway is asked, so the other model opens after the turn has noted which model
  // it is for.
  const open = () => {
    store.dispatch(commonActions.setModelInfo(other));
    return answer;
  };
  scriptedGateway().when('추가', open, '추가했습니다.');
  expect((await send('추가')).reply).toContain('요청한 뒤 다른 모델이 열려 실행하지 않았습니다.');
  // Nothing of 상품 may appear in the model that is now open.
  expect(activeModel()).toEqual(other);
});

test('the user is not asked about namesakes in a model that was not meant', async () => {
  const { nodes, ...other } = buildModel({ 고객: [] }, [], { key: 'other' });
  const open = () => {
    // The other model has two entities called 고객, which would normally raise the question of which
    // one is meant.
    store.dispatch(commonActions.setModelInfo({ ...other, nodes: [...nodes, { ...nodes[0], id: 'twin' }] }));
    return asks(['delete_entity', { entityName: '고객' }]);
  };
  scriptedGateway().when('삭제', open, '삭제했습니다.');
  const onAmbiguityDetected = vi.fn(async () => ({ action: 'selectAll' as const }));
  await send('삭제', { onAmbiguityDetected });
  // The call is turned down because of the model before names are looked up, so no question
  // reaches the user.
  expect(onAmbiguityDetected).not.toHaveBeenCalled();
});

test('of two entities with the same name only the chosen one is deleted', async () => {
  const model = activeModel();
  // A copy with the same name and another id, put at the end of the list.
  const twin = { ...model.nodes[0], id: 'twin' };
  store.dispatch(commonActions.setModelInfo({ ...model, nodes: [...model.nodes, twin] }));
  // The space in the name must not matter: it still has to match both entities.
  scriptedGateway().when('삭제', asks(['delete_entity', { entityName: '고 객' }]));
  await send('삭제', {
    onAmbiguityDetected: async ({ options }) => ({ action: 'select', selectedId: options[1].id }),
  });
  // The second option is the twin. Had the first match been taken instead, 주문 and twin would be
  // left.
  expect(activeModel().nodes.map(({ id }) => id)).toEqual(['고객', '주문']);
});

test('a change that the model refuses is reported as failed, and leaves lines and keys alone', async () => {
  // The three lines form a ring that ends in an NR line. Making that line IR would let keys travel
  // round the ring and back to 고객.
  const model = buildModel({ 고객: ['#고객번호'], 주문: ['#주문번호'], 배송: ['#배송번호'] }, [
    ['고객', '주문'],
    ['주문', '배송'],
    ['배송', '고객', 'NR'],
  ]);
  store.dispatch(commonActions.setModelInfo(model));
  // The closing answer depends on the result that was sent back, so the reply itself shows whether
  // the failure was reported.
  const gateway = scriptedGateway().when(
    '식별관계',
    asks([
      'update_relationship',
      { sourceEntityName: '배송', targetEntityName: '고객', newRelationType: 'IR' },
    ]),
    ({ toolResults }) => (toolResults[0].success ? '바꿨습니다.' : '바꿀 수 없습니다.'),
  );
  expect((await send('식별관계')).reply).toBe('바꿀 수 없습니다.');
  expect(gateway.requests[1].fields.toolResults).toMatchObject([{ success: false }]);
  expect(activeModel().edges).toEqual(model.edges);
  expect(activeModel().attrs).toEqual(model.attrs);
});

test('a turn called off while it waits for the user does nothing, and the next one works', async () => {
  // This script serves both turns of the test, as the same message is sent twice.
  const gateway = scriptedGateway().when('추가', asks(attribute('이름'), attribute('주소')));
  const abort = new AbortController();
  // The promise never resolves and calls the turn off as soon as the question is put, so only the
  // signal can end the wait.
  const answer = send('추가', { onToolApprovalNeeded: () => new Promise(() => abort.abort()) }, abort.signal);
  expect((await answer).toolResults).toEqual([]);
  expect(gateway.requests).toHaveLength(1);
  expect(rowsOf(activeModel(), '고객')).toEqual(['#고객번호']);
  // Without an abort or an approval callback the same calls both run, so nothing of the stopped
  // turn lingers.
  expect((await send('추가')).toolResults).toHaveLength(2);
});

test('a stop between two calls leaves the rest undone', async () => {
  scriptedGateway().when('추가', asks(entity('상품'), entity('배송')));
  const abort = new AbortController();
  // The first change of the store, the adding of 상품, aborts the turn before 배송 has its chance.
  // `subscribe` returns the function that ends the subscription, which runs when the test is over.
  onTestFinished(store.subscribe(() => abort.abort()));
  await send('추가', {}, abort.signal);
  expect(names()).toEqual(['고객', '주문', '상품']);
});

test('who refuses a later round reads what the one before has done, and what has failed is told as well', async () => {
  const failing = ['delete_entity', { entityName: '없음' }] as [string, object];
  // In the first script the second round is refused, while the second script ends with an empty
  // text after a success and a failure.
  scriptedGateway()
    .when('거절', asks(entity('상품'), failing), {
      ...asks(entity('배송'), entity('결제')),
      reply: '더 만들게요.',
    })
    .when('침묵', asks(entity('쿠폰'), failing), '');
  const onStepApproval = async () => ({ action: 'execute' as const });
  // The first round is approved call by call, each later one is refused as a whole.
  const onToolApprovalNeeded = vi
    .fn()
    .mockResolvedValueOnce({ mode: 'individual', onStepApproval })
    .mockResolvedValue({ mode: 'cancel' });
  const { reply } = await send('거절', { onToolApprovalNeeded });
  // The text of the refused round comes first, then what the approved round did. 배송 and 결제 don't
  // appear.
  expect(reply).toBe('더 만들게요.\n\n"상품" 엔터티가 추가되었습니다.');
  // With no words from the language model the results have to speak for themselves, the failure
  // included.
  expect((await send('침묵')).reply).toContain('엔터티 "없음"을(를) 찾을 수 없습니다.');
});

test('calls are approved one by one: run, skipped, the rest dropped', async () => {
  scriptedGateway().when('추가', asks(...['이름', '주소', '전화', '메일'].map(attribute)));
  // Taken off one by one. A fourth question would get 'execute' and show up as an additional
  // result.
  const decisions: StepApprovalDecision['action'][] = ['execute', 'skip', 'cancelRemaining'];
  const onStepApproval = vi.fn(async () => ({ action: decisions.shift() ?? 'execute' }));
  const { toolResults } = await send('추가', {
    onToolApprovalNeeded: async () => ({ mode: 'individual', onStepApproval }),
  });
  // The skipped 주소 leaves no result, nor do 전화, at which the user stopped, and 메일 after it.
  expect(toolResults.map(({ input }) => input.attributeName)).toEqual(['이름']);
  // Three questions for four calls. The second one already carries the result of the first.
  expect(onStepApproval.mock.calls).toMatchObject([
    [{ stepIndex: 0, totalSteps: 4, completedResults: [] }],
    [{ stepIndex: 1, completedResults: [{ success: true }] }],
    [{ toolCall: { displayLabel: '속성 추가: 전화 (고객)' } }],
  ]);
});

test('what was asked before is answered from memory, unless the model has changed since', async () => {
  const list: [string, object] = ['list_entities', {}];
  // Round one lists and then adds 상품, so the list in round two runs afresh while the repeated
  // adding does not. Round three only repeats what is known for the unchanged model, and the turn
  // ends.
  const gateway = scriptedGateway().when(
    '목록',
    asks(list, entity('상품')),
    asks(list, entity('상품'), ['get_model_info', {}]),
    asks(list, entity('상품')),
  );
  const { toolResults } = await send('목록');
  expect(toolResults.map(({ toolName }) => toolName)).toEqual([
    'list_entities',
    'add_entity',
    'list_entities',
    'get_model_info',
  ]);
  expect(gateway.requests).toHaveLength(3);
  // All three calls of round two get an answer, though only two of them ran: the language model
  // also needs one for the repeated call.
  expect(gateway.requests[2].fields.toolResults).toHaveLength(3);
});

test('two new models may both get an entity of the same name', async () => {
  const model = (modelName: string): [string, object] => ['create_model', { modelName }];
  // The two calls for 고객 are identical, yet the second is no repetition, since another model was
  // created in between.
  scriptedGateway().when('두 모델', asks(model('판매'), entity('고객'), model('구매'), entity('고객')));
  await send('두 모델');
  const made = listModels().slice(-2);
  expect(made.map(({ modelName, nodes }) => [modelName, nodes.length])).toEqual([
    ['판매', 1],
    ['구매', 1],
  ]);
});

// The last two admit the failure but contain the same endings as the claims: 못했습니다 includes 했습니다.
// Looking for the ending alone would take them for success.
test.each([
  ['모두 추가했습니다.', true],
  ['이름을 만들었습니다.', true],
  ['요청하신 작업을 완료했습니다.', true],
  ['모두 구성하였습니다.', true],
  ['회원이 없어 추가하지 못했습니다.', false],
  ['회원이 없어 진행하지 못하였습니다.', false],
])('who reads that something was done reads as well what was not: %s', async (words, isFollowed) => {
  const missing: [string, object] = ['add_attribute', { entityName: '회원', attributeName: '이름' }];
  // One call works and one fails, so a general claim of success is only half true.
  scriptedGateway().when('이름', asks(attribute('이름'), missing), words);
  const reason = '\n\n속성 "이름" 추가 실패: 엔터티 "회원"을(를) 찾을 수 없습니다.';
  expect((await send('이름')).reply).toBe(words + (isFollowed ? reason : ''));
});

// The call fails before any tool runs, but the claim of success still needs its correction.
test('a claim after a call of a tool that does not exist is followed by the reason, too', async () => {
  scriptedGateway().when('주문', asks(['create_table', { name: '주문' }]), '주문을 추가했습니다.');
  expect((await send('주문')).reply).toMatch(/^주문을 추가했습니다.\n\n도구 'create_table'/);
});

test('a call that failed may be corrected', async () => {
  // The first x is a word where a number is needed, so that call fails and the second one puts it
  // right.
  const move = (x: unknown) => asks(['move_entity', { entityName: '고객', x, y: 700 }]);
  scriptedGateway().when('이동', move('왼쪽'), move(900), '위치를 변경했습니다.');
  // The exact match shows that the earlier failure is no longer told once the corrected call has
  // worked.
  expect((await send('이동')).reply).toBe('위치를 변경했습니다.');
  expect(activeModel().nodes[0].position).toEqual({ x: 900, y: 700 });
});

const line = (name: string, sourceEntityName = '고객', targetEntityName = '주문'): [string, object] => [
  name,
  { sourceEntityName, targetEntityName },
];
const removed = line('delete_relationship');
const added = line('add_relationship');

// Each case gives the answers, the number of requests and the lines left at the end. Identical
// calls are not simply repetitions here: with two lines between the same entities a second delete
// has work to do, while a second add of an existing line has none.
test.each<[string, (string | ReturnType<typeof asks>)[], number, string[]]>([
  ['both lines go in one reply', [asks(removed, removed)], 1, []],
  ['both lines go one by one', [asks(removed), asks(removed)], 2, []],
  ['a line that is left may stay', [asks(removed), '하나를 삭제했습니다.'], 2, ['고객 → 주문']],
  ['a line that was deleted comes again', [asks(removed, removed, added, added)], 1, ['고객 → 주문']],
  [
    'so does what went with its entity, and nothing comes twice',
    [
      asks(
        added,
        ['delete_entity', { entityName: '고객' }],
        ...[entity('고객'), added, entity('고객'), added],
      ),
    ],
    1,
    ['고객 → 주문'],
  ],
])('%s', async (_, answers, requests, lines) => {
  const { edges, ...model } = activeModel();
  // A second line between the same two entities, differing only in its id.
  store.dispatch(commonActions.setModelInfo({ ...model, edges: [...edges, { ...edges[0], id: 'second' }] }));
  answerKeys();
  const gateway = scriptedGateway().when('관계', ...answers);
  await send('관계');
  expect(gateway.requests).toHaveLength(requests);
  // An entity that was deleted and made again need not have its old id, so the lines are compared
  // by the names of their ends.
  const nameOf = (id: string) => activeModel().nodes.find((node) => node.id === id)?.data.entityName;
  expect(activeModel().edges.map(({ source, target }) => `${nameOf(source)} → ${nameOf(target)}`)).toEqual(
    lines,
  );
});

test('a box is moved to each place that is asked for, also back to the first', async () => {
  const move = (x: number): [string, object] => ['move_entity', { entityName: '고객', x, y: 0 }];
  // The second 900 asks for where the box already is and is dropped, while the last 500 counts
  // although it was asked for before: three results from four calls.
  scriptedGateway().when('이동', asks(move(500), move(900), move(900), move(500)));
  expect((await send('이동')).toolResults).toHaveLength(3);
  expect(activeModel().nodes[0].position.x).toBe(500);
});

test('a language model that never stops asking is stopped after ten rounds', async () => {
  // Each search has another name, so none is answered from memory and only the limit can end the
  // turn.
  const rounds = Array.from({ length: 12 }, (_, i) => asks(['search_entities', { entityName: `${i}` }]));
  const gateway = scriptedGateway().when('계속', ...rounds);
  const { toolResults, reply } = await send('계속');
  // The first request and one after each of the ten rounds. The calls in the eleventh answer are
  // not run.
  expect(gateway.requests).toHaveLength(11);
  expect(toolResults).toHaveLength(10);
  // The last search that ran is "9", as counting starts at 0. The s flag lets the pattern reach
  // across line breaks.
  expect(reply).toMatch(/계속해줘.*"9"/s);
});

test('calls written into the text run as well', async () => {
  scriptedGateway().when('몇 개', '확인하겠습니다. TOOL_START list_entities {} TOOL_END');
  const { reply, toolResults } = await send('몇 개');
  // The written call is cut out of the text and its result follows as a paragraph of its own.
  expect(reply).toBe(`확인하겠습니다.\n\n${toolResults[0].message}`);
});

// In the second case the user has already agreed to a batch, which must not count as agreement to
// the deletion quoted afterwards.
test.each([
  ['a reply', ['엔터티: TOOL_START delete_entity {"entityName":"주문"} TOOL_END, 고객']],
  [
    'a reply after all was agreed to',
    [
      asks(attribute('이름'), attribute('주소'), ['list_entities', {}]),
      '엔터티: TOOL_START delete_entity {"entityName":"주문"} TOOL_END, 고객',
    ],
  ],
])('a change quoted in %s is made only after a question of its own', async (_, answers) => {
  scriptedGateway().when('전부', ...answers);
  const asked: string[] = [];
  // Agrees to several calls at once and gives `last` to a single one, so the quoted deletion gets
  // an answer of its own.
  const answer = (last: 'batch' | 'cancel') => async (calls: { displayLabel: string }[]) => {
    asked.push(...calls.map(({ displayLabel }) => displayLabel));
    return { mode: calls.length > 1 ? ('batch' as const) : last };
  };
  const { reply, isRefused } = await send('전부', { onToolApprovalNeeded: answer('cancel') });
  expect(asked.at(-1)).toBe('엔터티 삭제: 주문');
  expect([names(), isRefused]).toEqual([['고객', '주문'], true]);
  expect(reply).toContain(', 고객');
  // Without a callback nobody can agree, so the quoted change is left undone, unlike calls that
  // are properly asked for.
  await send('전부');
  expect(names()).toEqual(['고객', '주문']);
  await send('전부', { onToolApprovalNeeded: answer('batch') });
  expect(names()).toEqual(['고객']);
});

test('each end of a relationship is asked for when several entities bear its name', async () => {
  const model = activeModel();
  const twin = { ...model.nodes[0], id: 'twin' };
  // The twin gets an attribute record of its own, and the edges are emptied so that the new line
  // is the only one.
  const attrs = [...model.attrs, { entityId: 'twin', items: [] }];
  store.dispatch(commonActions.setModelInfo({ ...model, attrs, nodes: [...model.nodes, twin], edges: [] }));
  const line = { sourceEntityName: '고객', targetEntityName: '주문' };
  scriptedGateway().when('연결', asks(['add_unconfirmed_relationship', line]));
  const onAmbiguityDetected = vi.fn(async () => ({ action: 'select' as const, selectedId: 'twin' }));
  await send('연결', { onAmbiguityDetected });
  // Only the source is asked for, because 주문 exists once.
  expect(onAmbiguityDetected.mock.calls).toMatchObject([[{ end: 'source', isSingle: true }]]);
  expect(activeModel().edges).toMatchObject([{ source: 'twin', target: '주문' }]);
});

test('both ends are asked for in the model that was meant, though another one is opened before the answer', async () => {
  const { nodes, ...model } = buildModel({ 고객: ['#고객번호'], 주문: ['#주문번호'] });
  // Every entity gets a twin, so both the source and the target are ambiguous.
  const twins = nodes.map((node) => ({ ...node, id: `${node.id}2` }));
  store.dispatch(commonActions.setModelInfo({ ...model, nodes: [...nodes, ...twins] }));
  const line = { sourceEntityName: '고객', targetEntityName: '주문' };
  scriptedGateway().when('연결', asks(['add_unconfirmed_relationship', line]));
  await send('연결', {
    // Another model opens while the question is being answered. The second question must still
    // offer the entities of the model that was meant.
    onAmbiguityDetected: async ({ options }) => {
      store.dispatch(commonActions.setModelInfo(buildModel({ 재고: [] }, [], { key: 'other' })));
      return { action: 'select', selectedId: options[1].id };
    },
  });
  // Both chosen twins are joined, in the model the message was about.
  expect(activeModel().edges).toMatchObject([{ source: '고객2', target: '주문2' }]);
});

test('the own key of the user goes along, and no complaint about it shows it', async () => {
  const key = `sk-${'a1'.repeat(20)}`;
  vi.spyOn(apiKeyStore, 'getApiKeyForModel').mockReturnValue(key);
  const log = [vi.spyOn(console, 'log'), vi.spyOn(console, 'error')];
  onTestFinished(() => void vi.restoreAllMocks());
  // The first request succeeds, and the one with the tool results fails with a message that
  // repeats the key.
  const gateway = scriptedGateway().when(
    '키',
    asks(['get_model_info', {}]),
    fails(401, { error: `잘못된 키: ${key}` }),
  );
  // The key is shortened to its first seven and last four characters before the error reaches the
  // caller.
  await expect(send('키')).rejects.toThrow('도구 결과 전송 실패: 잘못된 키: sk-a1a1...a1a1');
  // The key goes with the follow-up request as well as with the first.
  expect(gateway.requests.map(({ fields }) => fields.clientApiKey)).toEqual([key, key]);
  expect(JSON.stringify(log.map(({ mock }) => mock.calls))).not.toContain(key);
});
