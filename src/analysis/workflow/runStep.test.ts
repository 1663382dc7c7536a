/*
 * Tests single steps and full runs against the app's store and event bus, with a small workflow
 * whose steps build on each other: the first lists the nodes, the second counts them, the third
 * puts the count into words. The work of step 2 is a mock that a test can replace for one call, to
 * make it fail, wait or loop. Messages and step events are gathered in `said` and `events`, and
 * the expectations read those, the stored record or the outcome of the run. Each test begins by
 * resetting the workflows and the bus, so all can share the same models.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { EventBus } from '@/core/bus/EventBus';
import { workflowActions } from '@/core/state/daExtensionSlice';
import { store } from '@/core/state/store';
import { UserError } from '@/core/support/UserError';
import { buildModel } from '../../../test/buildModel';
import { defineWorkflow, type StepJob, type Workflow } from './defineWorkflow';
import { isStepOutdated } from './records';
import { runAllSteps } from './runAllSteps';
import { runStep, stepRuns } from './runStep';

interface Results {
  step1: { names: string[] };
  step2: { count: number };
  step3: { text: string };
}

const screen = () => null;
const countNames = vi.fn(({ results }: StepJob<Results>) => ({ count: results.step1?.names.length ?? 0 }));

const workflow: Workflow<Results> = defineWorkflow<Results>({
  records: 'wordCandidateWorkflow',
  eventPrefix: 'WORD_WORKFLOW',
  title: '시험',
  keptFor: 'model',
  steps: {
    step1: {
      label: '1',
      screen,
      // Speaks on each run, which shows the difference between a single run, where the message
      // gets through, and a full run, where it doesn't.
      run: ({ model, say }) => {
        say('읽었습니다.');
        return { names: model.nodes.map(({ id }) => id) };
      },
    },
    step2: { label: '2', screen, run: (job) => countNames(job) },
    step3: { label: '3', screen, run: ({ results }) => ({ text: `${results.step2?.count}개` }) },
  },
});

/**
 * This model has two nodes and the other one, so a count of 2 or 1 tells whose nodes were counted.
 */
const shop = buildModel({ 고객: [], 주문: [] }, [], { key: 'shop' });
const stock = buildModel({ 창고: [] }, [], { key: 'stock' });
const on = (model: typeof shop) => ({ model, targetModels: [model], isProjectScope: false });
/**
 * The model's own key is enough here, since the workflow keeps its records by model.
 */
const recordOf = (model: typeof shop) =>
  store.getState().base.daExtension.wordCandidateWorkflow[model.key] ?? {};

/** A step 2 that waits until the test lets it go on. */
function holdStep2() {
  let go: (count: number) => void = () => {};
  let job: StepJob<Results> | undefined;
  // Holds one call only. The next run of step 2 counts as usual, unless it is replaced again.
  countNames.mockImplementationOnce(((started: StepJob<Results>) => {
    job = started;
    return new Promise((resolve) => {
      go = (count) => resolve({ count });
    });
  }) as never);
  return {
    // Looks up `go` when it is called. Handing out the variable itself would give the empty
    // function from before the step began.
    go: (count: number) => go(count),
    job() {
      if (!job) throw new Error('Step 2 has not begun');
      return job;
    },
  };
}

let said: string[];
let events: string[];

beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue();
  store.dispatch(workflowActions.resetWorkflows());
  EventBus.clear();
  [said, events] = [[], []];
  EventBus.on('SHOW-MSG', (text) => said.push(text));
  for (const step of [1, 2, 3]) {
    EventBus.on(`WORD_WORKFLOW_STEP_${step}_COMPLETE`, () => events.push(`${step} done`));
    EventBus.on(`WORD_WORKFLOW_STEP_${step}_ERROR`, () => events.push(`${step} failed`));
  }
});

afterEach(() => {
  // Some tests leave the clock faked, and the next one would start with it.
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('all steps run one after another, each on what the ones before gave', async () => {
  await runAllSteps(workflow, on(shop));
  expect(recordOf(shop)).toMatchObject({
    step1: { names: ['고객', '주문'] },
    step3: { text: '2개', timestamp: expect.any(String) },
  });
  // What step 1 says is missing here, because a full run is quiet until its end.
  expect(said).toEqual(['전체 워크플로우가 완료되었습니다.']);
  expect(events).toEqual(['1 done', '2 done', '3 done']);
});

test('a full run ends at the step that fails, and says once why', async () => {
  countNames.mockImplementationOnce(() => {
    throw new UserError('안 됨');
  });
  await runAllSteps(workflow, on(shop));
  expect(said).toEqual(['안 됨']);
  expect(events).toEqual(['1 done', '2 failed']);
  // A step that throws leaves no entry behind, and step 3 gave no event because the run had ended.
  expect(recordOf(shop)).not.toHaveProperty('step2');
});

test('a full run tells at its end what a step has left to do', async () => {
  countNames.mockImplementationOnce(({ say }: StepJob<Results>) => {
    say('2개를 세었습니다.', '3개가 남았습니다.');
    return { count: 2 };
  });
  await runAllSteps(workflow, on(shop));
  // The 2 before the colon is the label of the step, not its count. The first text of `say` is
  // dropped.
  expect(said).toEqual(['전체 실행을 마쳤습니다. 2: 3개가 남았습니다.']);
});

test('being out of date goes on through all later steps', () => {
  // An empty time makes a step without a result.
  const steps = (...times: string[]) =>
    Object.fromEntries(times.map((timestamp, i) => [`step${i + 1}`, timestamp ? { timestamp } : undefined]));
  const outdated = (record: object) =>
    (['step1', 'step2', 'step3'] as const).filter((step) =>
      isStepOutdated(workflow as unknown as Workflow, { currentStep: 1, ...record }, step),
    );
  expect(outdated(steps('1', '2', '3'))).toEqual([]);
  // Step 1 is from 4 and step 2 from 2, so step 2 is out of date, and that one pair is enough for
  // step 3 too.
  expect(outdated(steps('4', '2', '3'))).toEqual(['step2', 'step3']);
  // Step 3 is newer than both, yet it was built on a step 2 that is out of date.
  expect(outdated(steps('4', '2', '5'))).toEqual(['step2', 'step3']);
  // Step 2 drops out, so step 3 is compared with step 1 directly, and 4 is not newer than 5.
  expect(outdated(steps('4', '', '5'))).toEqual([]);
});

test('a step that ends after an earlier one has changed is out of date', async () => {
  // Only the date is faked: the timers of a run go on as usual, while the time stamps move when
  // the test says so.
  vi.useFakeTimers({ toFake: ['Date'] });
  await runStep(workflow, 'step1', on(shop));
  const held = holdStep2();
  const run = runStep(workflow, 'step2', on(shop));
  // `job()` throws until step 2 has begun, and the poll then tries again.
  await expect.poll(() => held.job()).toBeDefined();
  const place = { workflow: 'wordCandidateWorkflow', modelKey: 'shop' } as const;
  const isOutdated = () => isStepOutdated(workflow as unknown as Workflow, recordOf(shop) as never, 'step2');
  // Times are compared strictly, so without this step the new result could carry the very time at
  // which step 2 began and not count as newer.
  vi.setSystemTime(Date.now() + 10);
  store.dispatch(workflowActions.storeStep({ ...place, step: 'step1', result: { names: [] } }));
  vi.setSystemTime(Date.now() + 10);
  // Stored 10 ms after the new step 1, but by a run that began 10 ms before it, and the beginning
  // is what counts.
  held.job().keep({ count: 1 });
  expect(isOutdated()).toBe(true);
  held.go(2);
  await run;
  expect(isOutdated()).toBe(true);

  // A correction by hand doesn't bring a step up to date.
  vi.setSystemTime(Date.now() + 10);
  // No `begunAt` is handed over, so this expects the earlier one to be kept. Judged by the time of
  // the correction, the step would look up to date.
  store.dispatch(workflowActions.storeStep({ ...place, step: 'step2', result: { count: 3 } }));
  expect(isOutdated()).toBe(true);
  vi.setSystemTime(Date.now() + 10);
  await runStep(workflow, 'step2', on(shop));
  expect(isOutdated()).toBe(false);
});

test('a step waits for the one before it, but not what is done in its place', async () => {
  await runStep(workflow, 'step2', on(shop));
  // The refusal comes as a message and an event; the promise doesn't reject.
  expect([said, events]).toEqual([['이전 단계를 먼저 완료해주세요.'], ['2 failed']]);
  // Work done in place of the step's own skips the check of the step before, so this succeeds
  // although step 1 has no result.
  await runStep(workflow, 'step2', on(shop), { work: () => ({ count: 7 }) });
  expect(recordOf(shop)).toMatchObject({ step2: { count: 7 } });
});

test("a step runs once at a time for each model, and its result is that model's alone", async () => {
  await runStep(workflow, 'step1', on(shop));
  await runStep(workflow, 'step1', on(stock));
  const held = holdStep2();
  const first = runStep(workflow, 'step2', on(shop));
  const again = runStep(workflow, 'step2', on(shop));
  // The first run has used up the hold, so this one really counts and gives 1.
  await runStep(workflow, 'step2', on(stock));
  held.go(5);
  await Promise.all([first, again]);
  expect([recordOf(shop).step2, recordOf(stock).step2]).toMatchObject([{ count: 5 }, { count: 1 }]);
  // Five calls but four events: the second run for the same model adds none.
  expect(events).toEqual(['1 done', '1 done', '2 done', '2 done']);
});

test('unfinished work is there for the next run, and does not count as done', async () => {
  await runStep(workflow, 'step1', on(shop));
  const held = holdStep2();
  const run = runStep(workflow, 'step2', on(shop));
  await expect.poll(() => held.job()).toBeDefined();
  held.job().keep({ count: 1 });
  // Finds the one run going on without having to know its key.
  Object.values(stepRuns.get()).find(Boolean)?.stop();
  expect(await run).toEqual({ isDone: false });
  await runStep(workflow, 'step3', on(shop));
  // The stop itself gives no message. The second text comes from step 3, for which a step 2 with
  // `completed: false` is not done.
  expect(said).toEqual(['읽었습니다.', '이전 단계를 먼저 완료해주세요.']);

  await runStep(workflow, 'step2', on(shop));
  expect(countNames.mock.lastCall?.[0].results.step2).toMatchObject({ count: 1, completed: false });
});

test('a step that ends itself is asked to, and what it gives is kept as unfinished work', async () => {
  // Copies the steps as well, since changing the shared object would reach the other tests.
  const ending = { ...workflow, steps: { ...workflow.steps } };
  ending.steps.step2 = { ...workflow.steps.step2, endsItself: true };
  await runStep(ending, 'step1', on(shop));
  countNames.mockImplementationOnce((async ({ stopping, breathe }: StepJob<Results>) => {
    let count = 0;
    // Stopping must leave `signal` alone here: if that were aborted, `breathe` would throw and the
    // count would be lost.
    for (; !stopping.aborted; count++) await breathe();
    return { count, completed: false };
  }) as never);
  const run = runStep(ending, 'step2', on(shop));
  await expect.poll(() => countNames).toHaveBeenCalled();
  Object.values(stepRuns.get()).find(Boolean)?.stop();
  // Unlike a plain stop, this counts as done, because the step came to its end and gave a result.
  expect(await run).toEqual({ isDone: true, wasStopped: true });
  expect(recordOf(shop).step2).toMatchObject({ completed: false });
});

test('a paused run rests without running out of time, and can be stopped at once', async () => {
  await runStep(workflow, 'step1', on(shop));
  // `setImmediate` stays real, as the loop below needs it to go on.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  let rounds = 0;
  countNames.mockImplementationOnce((async ({ breathe }: StepJob<Results>) => {
    for (;;) {
      await breathe();
      rounds++;
      // Node would answer a thousand breaths before anything else.
      await new Promise((resolve) => setImmediate(resolve));
    }
  }) as never);
  const run = runStep(workflow, 'step2', on(shop));
  const shown = () => Object.values(stepRuns.get()).find(Boolean);
  shown()?.togglePause();
  // Far more than the default limit of 120 seconds, but `breathe` clears the clock while it waits
  // for the pause to end.
  await vi.advanceTimersByTimeAsync(500_000);
  expect([rounds, events]).toEqual([0, ['1 done']]);

  shown()?.togglePause();
  await new Promise((resolve) => setImmediate(resolve));
  expect(rounds).toBeGreaterThan(0);
  // Paused once more, to show that a stop gets through without resuming first: `breathe` waits for
  // the pause or the abort, whichever comes first.
  shown()?.togglePause();
  shown()?.stop();
  expect(await run).toEqual({ isDone: false });
});

test('what still arrives after a reset changes nothing', async () => {
  await runStep(workflow, 'step1', on(shop));
  const held = holdStep2();
  const run = runStep(workflow, 'step2', on(shop));
  await expect.poll(() => held.job()).toBeDefined();
  const place = { workflow: 'wordCandidateWorkflow', modelKey: 'shop' } as const;
  // The store tells its listeners after each dispatch, so the old run sees its record gone before
  // the new one is made, and is called off.
  store.dispatch(workflowActions.clearWorkflow(place));
  store.dispatch(workflowActions.initWorkflow(place));
  // Both this and the result after it come too late and must not show up in the new record.
  held.job().keep({ count: 1 });
  held.go(5);
  await run;
  expect(held.job().signal.aborted).toBe(true);
  expect(Object.keys(recordOf(shop))).toEqual(['currentStep', 'lastUpdated']);
  expect(said).toEqual(['읽었습니다.']);
});

test('a run may last as long as it gives signs of life', async () => {
  await runStep(workflow, 'step1', on(shop));
  vi.useFakeTimers();
  const held = holdStep2();
  const run = runStep(workflow, 'step2', on(shop));
  for (let batch = 1; batch <= 5; batch++) {
    // Each wait stays below the limit of 120 seconds, though the five add up to 500. The report
    // after it starts the clock anew.
    await vi.advanceTimersByTimeAsync(100_000);
    held.job().report({ current: batch });
  }
  expect(events).toEqual(['1 done']);
  // Now no report follows, and the whole limit passes. The step is not let go, so it is the abort
  // that ends the run.
  await vi.advanceTimersByTimeAsync(120_000);
  await run;
  expect(said.at(-1)).toBe('Step 2 실행 시간 초과');
  expect(held.job().signal.aborted).toBe(true);
});
