/*
 * Runs `askInBatches` against a scripted gateway, which matches prompts by a part of their text
 * and keeps the requests it got. The tests look at both sides: which answers, failures and counts
 * come back, and how many requests that took. They cover the pairing of answers with items,
 * remembered answers, failed requests, earlier runs, shared questions, timeouts and calling off.
 * Most of them vary the one `asking` below, whose batches hold two items.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { scriptedGateway } from '../../../test/gateway/answerFetch';
import { asks, drops, fails, late, silence } from '../../../test/gateway/ScriptedGateway.mjs';
import { type Asking, askInBatches } from './askInBatches';
import { readReplyJson } from './readReplyJson';

// Failures are logged on purpose here; the mocks keep them out of the output and let a test read
// them.
beforeEach(() => {
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
});
// Undone here and not in the tests, so that a failing test can't leave fake timers to the next
// one.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const names = (count: number) => Array.from({ length: count }, (_, i) => `용어${i + 1}`);

/**
 * `skipCache` has to be false, or no answer would count as remembered and be asked for anew.
 */
const asking: Asking<string, string> = {
  size: 2,
  system: '번역가',
  prompt: (batch) => `영어로: ${batch.join(', ')}`,
  model: 'deepseek',
  skipCache: false,
  timeoutMs: () => 60_000,
  // Goes by the batch and not by the reply: surplus entries are dropped, and a missing one or a
  // null becomes undefined.
  read: (reply, batch) => {
    const list = readReplyJson(reply, 'list');
    return batch.map((_, i) => (typeof list[i] === 'string' ? list[i] : undefined));
  },
};

test('every item gets its own answer, and one left out gets none', async () => {
  const gateway = scriptedGateway()
    .when('용어1, 용어2', '네, 여기 있습니다: ["A", "B"] 끝.')
    .when('용어3, 용어4', '[null, "D"]')
    .when('용어5', '["E", "더 많이"]');
  // Five items in twos make three batches, and the last holds only the fifth, hence the range
  // 5-5/5.
  const onProgress = vi.fn();
  const asked = await askInBatches(names(5), { ...asking, onProgress });
  expect([...asked.answers]).toEqual([
    ['용어1', 'A'],
    ['용어2', 'B'],
    ['용어4', 'D'],
    ['용어5', 'E'],
  ]);
  expect(asked).toMatchObject({ unanswered: ['용어3'], failures: [], batchCount: 3 });
  expect(asked.usage).toMatchObject({ model: 'deepseek-chat', totalCalls: 3, cachedCount: 0 });
  expect(onProgress.mock.lastCall).toEqual([
    { current: 3, total: 3, percentage: 100, message: '배치 3/3 처리 중... (5-5/5)' },
  ]);
  const { fields } = gateway.requests[0];
  expect([fields.clientTools, JSON.parse(fields.promptSettings).common]).toEqual(['[]', '번역가']);
});

test('a question asked before costs nothing', async () => {
  scriptedGateway().when('용어', '["A"]');
  const first = await askInBatches(names(1), asking);
  const again = await askInBatches(names(1), asking);
  expect([first.usage?.cachedCount, again.usage?.cachedCount]).toEqual([0, 1]);
});

// The first run fails on the broken list. The second gets it from memory, then asks again past the
// cache, which makes two calls.
test('a useless answer is logged, and asked for anew if the gateway remembers it', async () => {
  scriptedGateway().when('용어', ({ time }) => (time === 1 ? '["A' : '["A"]'));
  const first = await askInBatches(names(1), asking);
  const again = await askInBatches(names(1), asking);
  expect([first.answeredCount, again.answeredCount, again.usage?.totalCalls]).toEqual([0, 1, 2]);
  expect(vi.mocked(console.warn).mock.calls.flat()).toContain('["A');
});

// A similarity of 0.98 is below the limit, so that reply is not even read. With a gap only the
// second item is asked about again, and if that fails the first answer stands without a failure
// being counted.
test.each([
  ['to a question that is only alike', 0.98, '["X", "Y"]', '["A", "B"]', ['A', 'B']],
  ['with a gap', 1, '["A", null]', '["B"]', ['A', 'B']],
  ['with a gap that nobody fills now', undefined, '["A"]', fails(500), ['A']],
])('a remembered answer %s is asked for anew, once', async (_name, similarity, reply, anew, answers) => {
  // The repeated question is the one with `skipCache` set, which is how the script tells the two
  // apart.
  const gateway = scriptedGateway().when('용어', ({ promptSettings }) =>
    promptSettings.skipCache ? anew : { reply, cached: true, similarity },
  );
  const asked = await askInBatches(names(2), asking);
  expect([[...asked.answers.values()], asked.failures]).toEqual([answers, []]);
  expect(gateway.requests).toHaveLength(2);
});

// The first item is asked about again, as the earlier run was not cut short, but the null for the
// second needs no repeat.
test('a gap that an earlier run has filled is not asked about again', async () => {
  const gateway = scriptedGateway().when('용어', { reply: '["A", null]', cached: true });
  const earlier = { answers: new Map([['용어2', 'B']]), isCutShort: false };
  const asked = await askInBatches(names(2), { ...asking, earlier });
  expect([asked.answers.get('용어2'), gateway.requests.length]).toEqual(['B', 1]);
});

// None of these replies comes from memory, so each costs the batch its answers without a second
// try.
test.each([
  ['a tool call', asks(['delete_entity', { entityName: '고객' }])],
  ['a tool call written as text', 'TOOL_START delete_entity {"entityName":"고객"} TOOL_END ["A","B"]'],
  ['two lists', '["A"] 또는 ["B"]'],
  ['prose', '모르겠습니다.'],
  ['nothing about the items', '[]'],
  ['an error', fails(500)],
  ['a broken connection', drops()],
])('%s is no answer, and the others are still asked', async (_name, trouble) => {
  scriptedGateway().when('용어1', trouble).when('용어3', '["C"]');
  const asked = await askInBatches(names(3), asking);
  expect([[...asked.answers.values()], asked.unanswered]).toEqual([['C'], ['용어1', '용어2']]);
  expect(asked.failures).toEqual([expect.stringMatching(/[가-힣].*\.$/)]);
  // A request that failed counts as a call too.
  expect(asked.usage?.totalCalls).toBe(2);
});

// Twenty items make ten batches. The first fails, the second brings an answer and sets the count
// back to zero, and the next three fail: five sent, four failed, five unsent.
test('three failures in a row end the asking', async () => {
  const gateway = scriptedGateway().when('용어', fails(502)).when('용어3,', '["C"]');
  const asked = await askInBatches(names(20), asking);
  expect(gateway.requests).toHaveLength(5);
  expect(asked).toMatchObject({ batchCount: 5, failedCount: 4, unsentCount: 5 });
  expect(asked.unanswered).toHaveLength(19);
});

test('what was answered before stands, and after a run that was cut short only the rest is asked', async () => {
  const gateway = scriptedGateway().when('용어1, 용어2', '["neu", null]').when('용어3', fails(500));
  const answers = new Map([
    ['용어1', 'alt'],
    ['용어2', 'alt'],
  ]);
  // The null and the failed request both leave the earlier state: the second item keeps its old
  // answer, the third has none.
  const again = await askInBatches(names(3), { ...asking, earlier: { answers, isCutShort: false } });
  expect([...again.answers.values(), ...again.unanswered]).toEqual(['neu', 'alt', '용어3']);

  gateway.when('용어3', '["C"]');
  // The earlier map was copied and not changed, so both old answers are still in it and only the
  // third item is open.
  const rest = await askInBatches(names(3), { ...asking, earlier: { answers, isCutShort: true } });
  expect([...rest.answers.values()]).toEqual(['alt', 'alt', 'C']);
  expect([rest.batchCount, rest.answeredCount]).toEqual([1, 1]);
});

// Four items have two subjects, which fit into one batch. The answers are kept by item object, so
// each of the three equal ones has its own entry.
test('items about which the same is asked share one question', async () => {
  const gateway = scriptedGateway().when('용어1, 용어2', '["A", "B"]');
  const items = ['용어1', '용어2', '용어1', '용어1'].map((name) => ({ name }));
  const asked = await askInBatches(items, {
    ...{ size: 2, model: 'deepseek', skipCache: false },
    prompt: (batch) => batch.map(({ name }) => name).join(', '),
    read: (reply) => readReplyJson(reply, 'list') as string[],
    timeoutMs: () => 60_000,
    subjectOf: ({ name }) => name,
  });
  expect(items.map((item) => asked.answers.get(item))).toEqual(['A', 'B', 'A', 'A']);
  expect(gateway.requests).toHaveLength(1);
});

test('a gateway that never answers is not waited for', async () => {
  scriptedGateway().when('용어1', silence()).when('용어3', '["C"]');
  // Has to come before the call, or the clock inside would run on real time.
  vi.useFakeTimers();
  const asked = askInBatches(names(3), asking);
  // The 60 seconds of `timeoutMs` plus the 10 seconds of grace; the second batch is then answered
  // as usual.
  await vi.advanceTimersByTimeAsync(70_000);
  expect((await asked).failures).toEqual(['언어 모델이 제때 응답하지 않았습니다.']);
});

// The signal's own reason is thrown, where another error would only be counted as a failure and
// the next batch sent.
test('calling it off ends the request under way', async () => {
  const gateway = scriptedGateway().when('용어', late(5000, '["A"]'));
  const controller = new AbortController();
  const asked = askInBatches(names(5), { ...asking, signal: controller.signal });
  controller.abort(new Error('끝'));
  await expect(asked).rejects.toThrow('끝');
  expect(gateway.requests.length).toBeLessThan(2);
});
