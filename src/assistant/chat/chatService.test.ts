/*
 * Drives the chat service against a scripted gateway, with the real store and the real edits of
 * the model, and compares what the user reads, what the model holds and what the gateway was sent.
 * The chat and the store are shared by the tests, so both are set up anew before each one. A turn
 * that asks something is started without `await`; the test waits for the card, answers it, and
 * only then awaits the turn. Awaiting it earlier would wait for an answer that the test has yet to
 * give.
 */
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { undo } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { forgetUser } from '@/core/storage/forgetUser';
import { addEntities, deleteNodes, updateEntity } from '@/editing/entities';
import { showModel } from '@/editing/models';
import { answerQuestion, cancelQuestion, forgetQuestions, openQuestion } from '@/editing/questions';
import { connect } from '@/editing/relationships';
import { isEntity } from '@/model/records/nodes';
import { resolveAttributeConflicts } from '@/model/relationships/resolveAttributeConflicts';
import { buildModel, rowsOf } from '../../../test/buildModel';
import { scriptedGateway } from '../../../test/gateway/answerFetch';
import { asks, drops, fails, html, late, silence } from '../../../test/gateway/ScriptedGateway.mjs';
import { chatService } from './chatService';
import { chatState } from './chatState';
import type { ChatAction } from './records';

const { sendMessage, cancelRequest, resetSession, answerCardByWords } = chatService;
/**
 * Reads the state at the moment of the call, so that a poll sees cards and messages that came
 * later.
 */
const chat = () => chatState.get();
/** What was said since the greeting, as "sender: text". */
const said = () =>
  chat()
    .messages.slice(1)
    .map(({ sender, text }) => `${sender}: ${text}`);
const names = () =>
  activeModel()
    .nodes.filter(isEntity)
    .map(({ data }) => data.entityName);
const open = (model: ReturnType<typeof buildModel>) => store.dispatch(commonActions.setModelInfo(model));
/**
 * Buttons stay in their messages after use, so the same one can be pressed twice. The latest with
 * this action counts, as each step of a review brings its own.
 */
const press = async (action: ChatAction) => {
  const buttons = chat().messages.flatMap(({ actionButtons }) => actionButtons ?? []);
  const button = buttons.findLast((each) => each.action === action);
  if (!button) throw new Error(`No button: ${action}`);
  await chatService.runActionButton(button);
};
/** The turn goes on by itself; waits until it asks something. */
const card = async () => {
  // The turn runs in the background, and its card appears some time after `sendMessage` was
  // called.
  await expect.poll(() => chat().card).toBeTruthy();
  return chat().card;
};
const threeEntities = asks(
  ...['상품', '배송', '결제'].map((entityName): [string, object] => ['add_entity', { entityName }]),
);
/**
 * Tells the request that asks what the user wants from the one that fetches an answer, by a phrase
 * in its common prompt.
 */
const isClassification = ({ promptSettings }: { promptSettings: { common?: string } }) =>
  !!promptSettings.common?.includes('분류하는 도우미');

// The order matters: `forgetUser` empties the session, and `openSession` does nothing while one
// exists. Without the first call the conversation of the previous test would go on.
beforeEach(async () => {
  await forgetUser();
  open(buildModel({ 고객: ['#고객번호'], 주문: ['#주문번호'] }));
  chatService.openSession();
});

test('a name that contains "취소" takes nothing back, the wish to take back does', async () => {
  const gateway = scriptedGateway()
    .when('주문취소', '무엇을 도와드릴까요?')
    .when(isClassification, '{"workflow": "none", "confidence": 0.9}');
  // Makes a change that could be undone, so that a misread "취소" would show as the old name 주문.
  updateEntity('주문', { entityName: '주문서' });
  await sendMessage('주문취소 엔터티 추가해줘');
  expect(names()).toEqual(['고객', '주문서']);
  // The word alone decides nothing here: one request finds out what is meant, the second gets the
  // answer.
  expect(gateway.requests).toHaveLength(2);
  await sendMessage('취소해줘');
  expect(names()).toEqual(['고객', '주문']);
  resetSession();
  // Drops what could be undone, so the same wish now ends in a message and not in a change.
  store.dispatch(commonActions.resetState());
  await sendMessage('취소해줘');
  expect(said()).toEqual(['user: 취소해줘', 'assistant: 실행 취소할 내역이 없습니다.']);
});

test('attributes go only by a plain yes to the question, and come back by the button', async () => {
  scriptedGateway().when('예약', '알겠습니다.').when('네', '네?');
  // The last two names differ only by a blank at the end, yet they count as duplicates.
  open(buildModel({ 주문: ['#주문번호', '메모', '메모 '] }));
  await sendMessage('중복 속성 삭제해줘');
  // This message comes between the question and the "네", which therefore no longer answers it and
  // goes to the language model as ordinary text.
  await sendMessage('고객 예약 추가해줘');
  await sendMessage('네');
  expect(rowsOf(activeModel(), '주문')).toEqual(['#주문번호', '메모', '메모 ']);
  expect(said().at(-1)).toBe('assistant: 네?');

  await sendMessage('중복 속성 삭제해줘');
  await sendMessage('네');
  expect(rowsOf(activeModel(), '주문')).toEqual(['#주문번호', '메모']);
  // The deleted attribute comes back at its old place, with its blank.
  await press('restore_before_delete');
  expect(rowsOf(activeModel(), '주문')).toEqual(['#주문번호', '메모', '메모 ']);
});

test('the button below a deletion takes back that one or none', async () => {
  open(buildModel({ 주문: ['메모', '메모'] }));
  await sendMessage('중복 속성 삭제해줘');
  await sendMessage('네');
  const button = chat().messages.at(-1)?.actionButtons?.[0];
  open(buildModel({ 고객: ['이름', '이름'] }, [], { key: 'copy' }));
  await sendMessage('중복 속성 삭제해줘');
  await sendMessage('네');
  // The first button is pressed after a second deletion, with a timestamp of its own. It must not
  // bring back what the later deletion took from 고객.
  if (button) await chatService.runActionButton({ ...button, backupTimestamp: '2026-01-01T00:00:00.000Z' });
  expect(rowsOf(activeModel(), '고객')).toEqual(['이름']);
  expect(said().at(-1)).toContain('이 삭제는 더 이상 복원할 수 없습니다.');
});

test('a yes does not reach the model that came on show after the question', async () => {
  scriptedGateway().when('네', '네?');
  open(buildModel({ 주문: ['메모', '메모'] }));
  await sendMessage('중복 속성 삭제해줘');
  // Both models have the same content and differ only by their key. The deletion would be possible
  // here too, so an unchanged row list shows that the yes was not applied.
  open(buildModel({ 주문: ['메모', '메모'] }, [], { key: 'copy' }));
  await sendMessage('네');
  expect(rowsOf(activeModel(), '주문')).toEqual(['메모', '메모']);
});

test('what was asked of one model reaches no other that comes on show before the answer', async () => {
  const answer = late(50, '{"workflow": "undo", "confidence": 0.9}');
  const gateway = scriptedGateway().when(isClassification, answer);
  // This model gets a change that could be undone before another one comes on show. Coming back to
  // it during the turn gives a wrong undo something to hit.
  open(buildModel({ 주문: ['메모'] }, [], { key: 'copy' }));
  updateEntity('주문', { entityName: '주문서' });
  open(buildModel({ 주문: [] }));
  const turn = sendMessage('아까 그 변경 롤백');
  // Once the request is out, its answer is still on the way, so the switch of models falls between
  // the question and the answer.
  await expect.poll(() => gateway.requests).toHaveLength(1);
  showModel('copy');
  await turn;
  expect(names()).toEqual(['주문서']);
  expect(said().at(-1)).toBe('system: 요청한 뒤 다른 모델이 열려 실행하지 않았습니다.');
});

test('a wish to take the last change back does not reach one that was made while the chat wondered', async () => {
  const answer = late(50, '{"workflow": "undo", "confidence": 0.9}');
  const gateway = scriptedGateway().when(isClassification, answer);
  updateEntity('고객', { entityName: '회원' });
  const turn = sendMessage('아까 그 변경 롤백');
  await expect.poll(() => gateway.requests).toHaveLength(1);
  // An undo would now take back this renaming, which is newer than the wish, and not the one of 고객
  // that the user meant.
  updateEntity('주문', { entityName: '주문서' });
  await turn;
  expect(names()).toEqual(['회원', '주문서']);
  expect(said().at(-1)).toContain('요청한 뒤 모델이 수정되어 실행하지 않았습니다.');
});

test('while a question about keys is open nothing is undone under it', async () => {
  // Both entities have 고객번호, and the second line runs against the first. After the two calls a
  // question is open, which the test needs.
  open(buildModel({ 고객: ['#고객번호'], 주문: ['고객번호'] }));
  connect({ source: '고객', target: '주문', sourceHandle: 'source_right5', targetHandle: 'target_left5' });
  connect({ source: '주문', target: '고객', sourceHandle: 'source_right5', targetHandle: 'target_left5' });
  const asked = activeModel();
  expect(openQuestion()).toBeTruthy();
  await sendMessage('되돌려줘');
  expect(said().at(-1)).toBe('system: 답을 기다리는 질문이 있습니다. 먼저 답한 뒤 실행 취소해주세요.');
  // Compares the object itself: the refused undo has not even put an equal copy in its place.
  expect(activeModel()).toBe(asked);
  forgetQuestions();
});

test('after a plan of which the user has skipped every step, the next question says that nothing was done', async () => {
  // The reply promises three additions. If the history kept only that promise, the language model
  // would take them for done.
  const gateway = scriptedGateway()
    .when('추가', { ...threeEntities, reply: '셋을 추가하겠습니다.' })
    .when('안녕', '안녕하세요.');
  const turn = sendMessage('추가');
  await card();
  answerCardByWords('개별처리');
  await card();
  // Refuses the rest at the first step, so none of the three calls has run.
  answerCardByWords('나머지취소');
  await turn;
  await sendMessage('안녕');
  // The second request belongs to "안녕" already, which shows that no tool results were sent for the
  // skipped plan.
  expect(JSON.parse(gateway.requests[1].fields.history).at(-1)).toEqual({
    role: 'assistant',
    content: '실행한 작업이 없습니다.',
  });
});

// Each row has a name, the way the question ends, and the lines that remain. A reset starts a new
// session, so nothing of the old one is left.
test.each([
  ['a reset', () => resetSession(), []],
  ['a stop', () => cancelRequest(), ['user: 추가', 'system: 요청이 취소되었습니다.']],
  ['the word 취소', () => answerCardByWords('취소'), ['user: 추가', 'system: 요청이 취소되었습니다.']],
])('%s answers an open question with no, and the next message is answered', async (what, end, left) => {
  const gateway = scriptedGateway().when('추가', threeEntities).when('안녕', '안녕하세요.');
  const turn = sendMessage('추가');
  expect(await card()).toMatchObject({ kind: 'approval', calls: { length: 3 } });
  end();
  // Only a refusal is an answer; otherwise the user gets the files of his message back.
  expect(await turn).toBe(what === 'the word 취소');
  expect(said()).toEqual(left);
  await sendMessage('안녕');
  expect(said()).toEqual([...left, 'user: 안녕', 'assistant: 안녕하세요.']);
  // Without the greeting, the history holds the same texts as the screen. The note about the
  // cancellation is passed on too, although the system says it.
  const heard = JSON.parse(gateway.requests[1].fields.history).slice(1);
  expect(heard.map(({ content }: { content: string }) => content)).toEqual(
    left.map((text) => text.replace(/^\w+: /, '')),
  );
  expect(names()).toEqual(['고객', '주문']);
});

// The second column is what the gateway does when it gets the tool results, after the change has
// been made.
test.each([
  ['the gateway fails', fails(500), /^system: .*: 도구 결과 전송 실패: 시험용 오류 500$/],
  ['its answer is an error', { error: '한도 초과' }, /^system: 오류가 발생했습니다: 한도 초과$/],
  ['the user stops', silence(), /^system: 요청이 취소되었습니다.$/],
])('what was done before %s is told, once', async (what, second, end) => {
  const first = asks(
    ['update_entity', { entityName: '고객', newEntityName: '회원' }],
    ['get_model_info', {}],
  );
  const gateway = scriptedGateway().when('바꿔', first, second);
  const turn = sendMessage('바꿔');
  await card();
  answerCardByWords('일괄처리');
  await expect.poll(() => gateway.requests).toHaveLength(2);
  // In this case the gateway stays silent, so the turn ends only by the stop.
  if (what === 'the user stops') cancelRequest();
  await turn;
  const change = 'assistant: 엔터티 "고객"이(가) 수정되었습니다.';
  // The list has to match as a whole, so a second report of the change would fail as well.
  expect(said().slice(1)).toEqual([change, expect.stringMatching(end)]);
});

test('whoever agrees to a change gets it in the model that it was about, though he has opened another', async () => {
  scriptedGateway().when('추가', threeEntities);
  const turn = sendMessage('추가');
  await card();
  open(buildModel({ 재고: [] }, [], { key: 'other' }));
  answerCardByWords('일괄처리');
  await turn;
  // `names` reads the model on show: the original one is back there and has the three new
  // entities.
  expect(names()).toEqual(['고객', '주문', '상품', '배송', '결제']);
});

test('a text that answers no card ends the waiting turn first; while one works, nothing else starts', async () => {
  const gateway = scriptedGateway().when('추가', threeEntities).when('안녕', late(20, '안녕하세요.'));
  const first = sendMessage('추가');
  await card();
  // False means that the words are no answer to the card. They can then be sent as a message, as
  // in the next step.
  expect(answerCardByWords('안녕')).toBe(false);
  const second = sendMessage('안녕');
  // Sent while the second turn works, this does nothing: it leaves no line in the chat and makes
  // no third request.
  await sendMessage('또 하나');
  // The first turn was ended by a newer message and still gives true, so its message is not handed
  // back to the user. After a stop it would be false.
  expect(await Promise.all([first, second])).toEqual([true, true]);
  expect(said()).toEqual([
    'user: 추가',
    'system: 요청이 취소되었습니다.',
    'user: 안녕',
    'assistant: 안녕하세요.',
  ]);
  expect(gateway.requests).toHaveLength(2);
  expect(chat().isWorking).toBe(false);
});

test('"취소" under a question that has no such answer ends the turn, and takes back nothing', async () => {
  scriptedGateway().when('추가', threeEntities);
  // This is the last change before the question. It would be undone if "취소" were read as a wish to
  // undo.
  updateEntity('주문', { entityName: '주문서' });
  const turn = sendMessage('추가');
  await card();
  answerCardByWords('개별처리');
  // The overview card is replaced by that of the first step, which knows "나머지취소" but not "취소". The
  // word therefore goes through `sendMessage`, which ends the turn when a card is open.
  await expect.poll(() => chat().card?.kind).toBe('step');
  await sendMessage('취소');
  await turn;
  expect(names()).toEqual(['고객', '주문서']);
  expect(said().slice(1)).toEqual(['user: 취소', 'system: 요청이 취소되었습니다.']);
});

test('typed words lead through the steps, with and without blanks', async () => {
  scriptedGateway().when('추가', threeEntities);
  const turn = sendMessage('추가');
  await card();
  // The words open the steps, skip 상품, run 배송 and refuse the rest, which is 결제. Only 배송 is added.
  for (const words of ['개별 처리', '건너뛰기', '실행', '나머지 취소']) {
    const before = chat().card;
    expect(answerCardByWords(words)).toBe(true);
    // The answered card may still stand for a moment, so the poll waits for another one. After the
    // last words no card follows, and its absence is enough.
    await expect.poll(() => chat().card !== before && (chat().card || words === '나머지 취소')).toBeTruthy();
  }
  await turn;
  expect(names()).toEqual(['고객', '주문', '배송']);
});

test('a stop while the chat still wonders what is meant leaves the model alone', async () => {
  scriptedGateway().when(isClassification, late(30, '{"workflow": "undo", "confidence": 1}'));
  updateEntity('주문', { entityName: '주문서' });
  const turn = sendMessage('주문 엔터티 이름 바꾼 거 취소');
  // Stopping twice must leave one message, not two.
  cancelRequest();
  cancelRequest();
  await turn;
  // Waits longer than the 30 ms of the scripted answer, so that a late undo would have happened by
  // the time the names are compared.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(names()).toEqual(['고객', '주문서']);
  expect(said().slice(1)).toEqual(['system: 요청이 취소되었습니다.']);
});

test('what tools do is told once, by the end of the turn; other news arrives while a card waits', async () => {
  const tell = (message: string) => chatService.handleChatMessage({ message });
  scriptedGateway().when('추가', threeEntities);
  const turn = sendMessage('추가');
  await card();
  tell('파일이 너무 큽니다');
  // Each change of the store now tells the chat something while the tools work. None of it may
  // appear, because the end of the turn reports what they did. `subscribe` returns the function
  // that ends the subscription after the test.
  onTestFinished(store.subscribe(() => tell('상품이 생겼습니다')));
  answerCardByWords('일괄처리');
  await turn;
  expect(said()).toEqual([
    'user: 추가',
    'system: 파일이 너무 큽니다',
    expect.stringMatching(/^assistant: "상품" 엔터티가/),
  ]);
});

/**
 * Three entities carry 고객번호, the key of 고객, which makes three candidates for a relationship.
 */
const customers = () =>
  buildModel({
    고객: ['#고객번호'],
    주문: ['#주문번호', '고객번호'],
    문의: ['#문의번호', '고객번호'],
    쿠폰: ['#쿠폰번호', '고객번호'],
  });
const lines = () => activeModel().edges.map(({ source, target }) => `${source} → ${target}`);

test('inferred relationships are reviewed one by one; what cannot be drawn counts as skipped', async () => {
  open(customers());
  await sendMessage('관계 후보를 찾아줘');
  await press('start_relationship_review');
  // Remembers where 문의 stands, since the second step of the review moves it.
  const [{ position: before }] = activeModel().nodes.filter(({ id }) => id === '문의');
  await press('review_skip');
  expect(chat().messages.at(-1)?.text).toContain('2/3: [[entity:고객:고객]] → [[entity:문의:문의]]');
  await press('review_adjust_position');
  expect(lines()).toEqual(['고객 → 문의']);
  // A single undo takes back both the line and the move, so the two were recorded as one change.
  undo();
  expect(lines()).toEqual([]);
  expect(activeModel().nodes.find(({ id }) => id === '문의')?.position).toEqual(before);

  // Removes the target of the third candidate while its question is open, so its line can't be
  // drawn. It counts as skipped together with 주문, while 문의 counts as added even after the undo.
  deleteNodes(['쿠폰']);
  await press('review_add_direct');
  expect(said().slice(-2)).toEqual([
    'system: 엔터티를 찾을 수 없습니다. 소스: 고객, 타겟: 쿠폰',
    'assistant: ✅ **관계 검토 완료**\n\n- 추가됨: 1개\n- 건너뜀: 2개\n- 총 검토: 3개',
  ]);
  const { length } = said();
  // The button is still in its message, but the review has ended, so pressing it changes nothing
  // and says nothing.
  await press('review_add_direct');
  expect(said()).toHaveLength(length);
});

test.each<ChatAction>(['add_inferred_relationships', 'start_relationship_review', 'review_add_direct'])(
  'the button "%s" draws nothing in another model',
  async (action) => {
    open(customers());
    await sendMessage('관계 후보를 찾아줘');
    await press('start_relationship_review');
    // The copy has the same entities under another key. The lines could be drawn there, so only
    // the comparison of keys keeps them out.
    open({ ...customers(), key: 'copy' });
    await press(action);
    expect(lines()).toEqual([]);
    expect(said().at(-1)).toBe('system: 요청한 뒤 다른 모델이 열려 실행하지 않았습니다.');
  },
);

test('children that are moved beside the same parent stand below each other', async () => {
  open(customers());
  await sendMessage('관계 후보를 찾아줘');
  await press('start_relationship_review');
  await press('review_adjust_position');
  await press('review_adjust_position');
  // The last message is the question about 쿠폰, so the report of the move is the one before it.
  expect(said().at(-2)).toMatch(/^system: ✅ 문의를 \(300, /);
  const [first, second] = ['주문', '문의'].map(
    (name) => activeModel().nodes.find(({ id }) => id === name)?.position,
  );
  expect(first).toEqual({ x: 300, y: 0 });
  expect(second?.x).toBe(300);
  // Both children get the same x. The second has to stand more than 200 lower, or it would lie
  // over the first.
  expect(second?.y).toBeGreaterThan(200);
});

test('all at once adds what was listed, not what could be found by now, and nothing twice', async () => {
  open(customers());
  await sendMessage('관계 후보를 찾아줘');
  const late = { text: '고객번호' };
  // 환불 has 고객번호 as well and would be a fourth candidate, but it came after the list was shown.
  addEntities([{ entityName: '환불', attributes: [late] }]);
  await press('add_inferred_relationships');
  // By now each listed relationship exists, so the second press finds none left to add.
  await press('add_inferred_relationships');
  expect(lines()).toEqual(['고객 → 주문', '고객 → 문의', '고객 → 쿠폰']);
  expect(said().at(-1)).toBe('assistant: 추정된 관계가 없습니다.');
});

const TIME_OUT = '요청 처리 시간이 초과되었습니다. 타임아웃 시간을 늘리거나 더 간단한 요청을 시도해보세요.';
// An error that the answer itself reports has a shorter opening than a failed request. A time-out
// is replaced by advice as a whole, and a reply of mere asterisks counts as no answer.
test.each([
  ['an error status', fails(500), '메시지 처리 중 오류가 발생했습니다: 메시지 전송에 실패했습니다.'],
  [
    'a refused key',
    fails(401),
    '메시지 처리 중 오류가 발생했습니다: 메시지 전송에 실패했습니다. API 키가 거부되었습니다. API 키 관리에서 키를 확인하거나 다시 등록해주세요.',
  ],
  ['no word', '***', '언어 모델이 답변을 보내지 않았습니다. 다시 시도하거나 질문을 바꿔 보세요.'],
  ['HTML', html(), '메시지 처리 중 오류가 발생했습니다: 메시지 전송에 실패했습니다.'],
  ['no gateway', drops(), '메시지 처리 중 오류가 발생했습니다: 언어 모델에 연결할 수 없습니다.'],
  ['an error in the answer', { error: '한도 초과' }, '오류가 발생했습니다: 한도 초과'],
  ['a time-out', { error: '요청 시간 초과 (60000ms)' }, TIME_OUT],
])('%s is one system message, and the next turn works', async (_, answer, text) => {
  scriptedGateway().when('질문', answer).when('안녕', '안녕하세요.');
  await sendMessage('질문');
  // A failed turn has to release the chat, or this message would be ignored.
  await sendMessage('안녕');
  expect(said()).toEqual(['user: 질문', `system: ${text}`, 'user: 안녕', 'assistant: 안녕하세요.']);
});

test('a reply that claims a change without a tool gets a warning; words before the tools come first, once', async () => {
  scriptedGateway()
    .when('거짓', '고객을 추가했습니다.')
    .when('정말', { ...asks(['add_entity', { entityName: '상품' }]), reply: '상품을 추가했습니다.' });
  await sendMessage('거짓');
  // The words stay as they came, and the warning follows after an empty line.
  expect(said()[1]).toMatch(/^assistant: 고객을 추가했습니다.\n\n⚠️ 주의: /);
  await sendMessage('정말');
  // Leaves out the first exchange and the second question. Here a tool has run, so the same kind
  // of claim gets no warning.
  expect(said().slice(3)).toEqual([
    'assistant: 상품을 추가했습니다.',
    'assistant: "상품" 엔터티가 추가되었습니다.',
  ]);
});

test('the language model hears the conversation without system messages, and the state of the model', async () => {
  const gateway = scriptedGateway().when('', '네.');
  // This system message is on the screen, but must be missing from the history below.
  chatService.handleChatMessage({ message: '파일이 너무 큽니다' });
  chatService.updatePrompts({ common: '', modelSpecific: { deepseek: '짧게' }, user: '존댓말로' });
  await sendMessage('하나');
  await sendMessage('둘', [new File(['x'], 'x.txt')]);
  const { history, promptSettings, files, timeout } = gateway.requests[1].fields;
  // The history ends before the message that is being sent, so "둘" is not in it.
  expect(JSON.parse(history)).toEqual([
    { role: 'assistant', content: '웰컴 메시지' },
    { role: 'user', content: '하나' },
    { role: 'assistant', content: '네.' },
  ]);
  expect(JSON.parse(promptSettings)).toMatchObject({
    common: expect.stringMatching(/^당신은.*모델명: 시험 모델/s),
    modelSpecific: '짧게',
    user: '존댓말로',
  });
  // The time limit travels as a form field and arrives as text, not as a number.
  expect([files.name, timeout]).toEqual(['x.txt', '60000']);
});

test('proposed calls wait for the user: attributes of one entity as a group, none twice', async () => {
  const attribute = (entity_name: string, attribute_name: string) => ({
    name: 'add_attribute',
    input: { entity_name, attribute_name },
  });
  // The two attributes of 고객 are separated by other calls, yet they have to end in one group.
  const toolUse = [
    attribute('고객', '이름'),
    { name: 'add_entity', input: { entity_name: '상품' } },
    attribute('주문', '금액'),
    attribute('고객', '주소'),
  ];
  scriptedGateway().when('제안', { reply: '이렇게 하면 어떨까요?', toolUse });
  await sendMessage('제안');
  // The same proposal a second time adds no cards, as equal calls are recognised by their key.
  await sendMessage('제안');
  const calls = chat().pendingCalls;
  expect(calls.map(({ name, isGroup = false }) => [name, isGroup])).toEqual([
    ['add_attribute', true],
    ['add_attribute', false],
    ['add_entity', false],
  ]);
  const asked = activeModel();
  // This model has a 고객 too, with another key attribute. The rows read afterwards show that the
  // call brought its own model back first.
  open(buildModel({ 고객: ['#회원번호'] }, [], { key: 'other' }));
  await chatService.executePendingCall(calls[0]);
  expect(rowsOf(activeModel(), '고객')).toEqual(['#고객번호', '*이름', '*주소']);

  open(asked);
  deleteNodes(['주문']);
  // Runs all three, the finished group included, which adds nothing twice. The call for 주문 fails
  // because its entity is gone, and so it alone stays.
  for (const call of calls) await chatService.executePendingCall(call);
  expect(rowsOf(activeModel(), '고객')).toEqual(['#고객번호', '*이름', '*주소']);
  expect(names()).toEqual(['고객', '상품']);
  expect(chat().pendingCalls).toEqual([calls[1]]);
});

test('a proposed relationship is told of once the question about its keys is answered, and stays if it is cancelled', async () => {
  // Both entities have 고객번호, so drawing the line asks first what becomes of the equal names.
  open(buildModel({ 고객: ['#고객번호'], 주문: ['고객번호'] }));
  const line = { sourceEntityName: '고객', targetEntityName: '주문' };
  scriptedGateway().when('제안', {
    reply: '제안합니다.',
    toolUse: [{ name: 'add_relationship', input: line }],
  });
  await sendMessage('제안');
  const [call] = chat().pendingCalls;
  // The same call is cancelled first and agreed to afterwards, which is possible only because a
  // cancelled one stays.
  for (const isWanted of [false, true]) {
    const turn = chatService.executePendingCall(call);
    await expect.poll(() => openQuestion()).toBeTruthy();
    const question = openQuestion();
    if (question?.kind !== 'conflict') throw new Error('No question about the names');
    if (isWanted) answerQuestion(question, (model) => resolveAttributeConflicts(model, question, 'replace'));
    else cancelQuestion(question);
    // The turn ends only after the question is answered, so the pending calls are compared after
    // this.
    await turn;
    expect(chat().pendingCalls).toEqual(isWanted ? [] : [call]);
  }
  expect(said().slice(-2)).toEqual([
    'system: 관계 추가: 고객 → 주문 - 질문의 답에 따라 반영하지 않았습니다.',
    'assistant: "고객"와 "주문" 간의 관계가 추가되었습니다.',
  ]);
});

test('a proposed text becomes an answer, and its card goes', async () => {
  const toolUse = [{ name: 'echo', input: { message: '고객을 나누세요.' } }];
  scriptedGateway().when('제안', { reply: '제안합니다.', toolUse });
  await sendMessage('제안');
  // The text of the call is said by the assistant itself, not reported as the result of a tool.
  await chatService.executePendingCall(chat().pendingCalls[0]);
  expect([said().at(-1), chat().pendingCalls]).toEqual(['assistant: 고객을 나누세요.', []]);
});

test('the next user finds nothing of the conversation, and nothing goes on for the last one', async () => {
  scriptedGateway().when('추가', threeEntities);
  const turn = sendMessage('추가');
  await card();
  await forgetUser();
  // The waiting turn must come to an end when the user is forgotten, and must write nothing into
  // the emptied chat.
  await turn;
  expect(chat()).toMatchObject({ sessionId: '', messages: [], isWorking: false });
  expect(chat().card).toBeUndefined();
});

test('after a refusal the chat does not tell what was only looked up for the change', async () => {
  // The call stands as plain text in the middle of a list, and the refusal leaves this text as it
  // is.
  const reply = '고객, TOOL_START delete_entity {"entityName":"주문"} TOOL_END, 상품';
  // The lookup runs without a card. The next answer asks for a deletion, and that one waits for
  // the user.
  scriptedGateway().when('모든 엔터티', asks(['list_entities', {}]), reply);
  const turn = sendMessage('모든 엔터티 알려줘');
  await card();
  answerCardByWords('취소');
  await turn;
  // The result of `list_entities` is missing from these lines: it served only the change that was
  // refused.
  expect(said().slice(1)).toEqual([`assistant: ${reply}`, 'system: 요청이 취소되었습니다.']);
  expect(names()).toEqual(['고객', '주문']);
});
