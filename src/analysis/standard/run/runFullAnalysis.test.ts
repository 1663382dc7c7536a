/*
 * Runs step 3 of the standard analysis, `runFullAnalysis`, through the real store, dictionary and
 * step runner, with a scripted gateway in place of the language model. Most tests open a model and
 * store step 1 with `begin`, start the run it returns, and then look at the stored result, the
 * words that were asked for and the messages shown. Store and result carry over from one run to
 * the next within a test, which is how resuming, corrections and a changed standard are tried out.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { WorkflowProgress } from '@/analysis/asking/progress';
import { DEFAULT_CRITERIA } from '@/analysis/standard/criteria/defaultCriteria';
import { changeDictionary, registerInDictionary } from '@/analysis/standard/dictionary/dictionaryService';
import type { CriteriaStep, FullRunResult, StandardAnalysis } from '@/analysis/standard/records';
import { defineWorkflow, type Workflow } from '@/analysis/workflow/defineWorkflow';
import { runStep, stepRuns } from '@/analysis/workflow/runStep';
import { EventBus } from '@/core/bus/EventBus';
import { commonActions } from '@/core/state/commonSlice';
import { workflowActions } from '@/core/state/daExtensionSlice';
import { store } from '@/core/state/store';
import { followRows } from '@/model/dictionary/changeDictionary';
import type { ModelRecord } from '@/model/records/model';
import { buildModel } from '../../../../test/buildModel';
import { scriptedGateway } from '../../../../test/gateway/answerFetch';
import { fails } from '../../../../test/gateway/ScriptedGateway.mjs';
import { hearMessages } from '../../../../test/hearMessages';
import { runFullAnalysis } from './runFullAnalysis';

const screen = () => null;
const steps = { label: '', screen, run: () => ({}) as never };
/**
 * Only step 3 does any work here. The other steps are stubs that fill the places which the type
 * demands; their results are put into the store by hand.
 */
const workflow = defineWorkflow<StandardAnalysis>({
  records: 'standardAnalysisWorkflow',
  eventPrefix: 'STANDARD_ANALYSIS_WORKFLOW',
  title: '시험',
  keptFor: 'project',
  steps: {
    step1: steps,
    step2: steps,
    step3: { label: '', screen, endsItself: true, canRun: () => true, run: (job) => runFullAnalysis(job) },
    step4: steps,
    step5: steps,
    step6: steps,
  },
}) as unknown as Workflow;

const place = { workflow: 'standardAnalysisWorkflow', modelKey: 'shop' } as const;
/**
 * Functions rather than constants, so that every call reads what the store holds at that moment.
 */
const record = () => store.getState().base.daExtension.standardAnalysisWorkflow.shop;
const result = () => record()?.step3 as unknown as FullRunResult;

let said: string[];

// The tests share one store and one bus, so both are cleared before each test starts listening for
// messages.
beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  store.dispatch(workflowActions.resetWorkflows());
  EventBus.clear();
  said = hearMessages();
});

/** `count` columns, each of two words; the words come again and again. */
function modelOf(count: number): ModelRecord {
  // Column 14 is W14_V14, column 13 is W13_NO, and column 701 begins again with W0, as W0_V304.
  const columns = Array.from(
    { length: count },
    (_, i) => `속성${i}:W${i % 701}_${i % 13 ? `V${i % 397}` : 'NO'}`,
  );
  return buildModel({ 고객: columns }, [], { key: 'shop', modelName: '쇼핑몰' });
}

function open(model: ModelRecord): ModelRecord {
  store.dispatch(commonActions.setModelInfo(model));
  return model;
}

/**
 * Opens the model and stores step 1, but only returns the function that starts the run: a test can
 * still fill the dictionary first, or start the same run several times.
 */
function begin(
  model: ModelRecord,
  criteria: Partial<CriteriaStep['analysisCriteria']> = {},
  knownWords?: CriteriaStep['knownWords'],
) {
  open(model);
  const step1: CriteriaStep = {
    knownWords,
    scope: 'model',
    selectedModels: [{ key: 'shop', name: '쇼핑몰' }],
    analysisCriteria: { ...DEFAULT_CRITERIA, ...criteria },
  };
  store.dispatch(workflowActions.storeStep({ ...place, step: 'step1', result: step1 }));
  return () => runStep(workflow, 'step3', { model, targetModels: [model], isProjectScope: false });
}

/**
 * Picks the words out of the numbered lines of the prompt, such as "3. CUST  [출처"; the two spaces
 * and the bracket keep other numbered lines out.
 */
const wordsIn = (message: string) =>
  [...message.matchAll(/^\d+\. (\w+) {2}\[출처/gm)].map(([, word]) => word);

/** Names every word but those of `unknown`, and notes which it was asked for. */
function namingGateway(unknown: string[] = []) {
  // Handed out as the live array: tests empty it in place with `asked.length = 0`, since a new
  // array wouldn't be the one that the gateway fills.
  const asked: string[] = [];
  const gateway = scriptedGateway().when('물리명 단어 목록', ({ message }) => {
    const words = wordsIn(message);
    asked.push(...words);
    // Unknown words are simply missing from the answer, which is still a valid one and no failure.
    const named = words.filter((word) => !unknown.includes(word));
    const wordMappings = named.map((word) => ({
      physicalName: word,
      logicalNameKr: `${word}이름`,
      logicalNameEn: word.toLowerCase(),
    }));
    return JSON.stringify({ wordMappings });
  });
  return { gateway, asked };
}

/** What must not depend on how often a run was interrupted. */
const comparable = () => {
  // The history and the usage depend on how the run was cut up, and the times on the clock. All
  // the rest must match to the letter, the order of rows included.
  const { executionHistory: _history, usageInfo: _usage, ...rest } = result();
  return JSON.stringify({ ...rest, timestamp: '', begunAt: '' });
};

test('words that were named while other models were chosen are not asked for again', async () => {
  const { asked } = namingGateway();
  const shop = buildModel({ 고객: ['고객번호:CUST_NO'] }, [], { key: 'shop' });
  await begin(shop, {}, [['CUST', { kr: '고객', en: 'customer' }]])();
  // CUST is known from step 1, so only NO goes to the gateway. The term joins both names without a
  // space: 고객 and NO이름.
  expect(asked).toEqual(['NO']);
  expect(result().termCandidates).toMatchObject([{ logicalNameKr: '고객NO이름' }]);
});

test('a run that is stopped or breaks off again and again ends as one that was left alone, and asks for no word twice', async () => {
  const { asked } = namingGateway();
  const run = begin(modelOf(2000));
  await run();
  const undisturbed = comparable();
  // 701 words with W, 397 with V and NO make 1099 words; at 50 a round that takes 22 rounds.
  expect(said).toEqual(['전체 실행 완료: 22회차에 걸쳐 2000개 속성, 1099개 단어 분석']);

  // A fixed seed gives the same row of interruptions in every test run, so a failure can be
  // repeated. The product stays far below the largest exact integer of a number.
  let seed = 7;
  const chance = () => {
    seed = (seed * 16807) % 2147483647;
    return seed / 2147483647;
  };
  for (const breaksOff of [false, true, true, false, true]) {
    store.dispatch(workflowActions.resetWorkflows());
    // The reset has removed step 1 as well, so it is stored again. The function returned here
    // isn't needed, as `run` starts the same step.
    begin(modelOf(2000));
    asked.length = 0;
    while (!result()?.completed) {
      const running = run();
      // Lets the run get between 0 and 7 rounds further before it is disturbed; with 0 it is
      // disturbed right at its start.
      const passes = (result()?.executionHistory.length ?? 0) + Math.floor(chance() * 8);
      await vi.waitUntil(() => (result()?.executionHistory.length ?? 0) >= passes || result()?.completed, {
        interval: 0,
        timeout: 30_000,
      });
      if (breaksOff) {
        // The page goes, and only what was stored is there again.
        const records = { shop: record() };
        store.dispatch(workflowActions.clearWorkflow(place));
        // Only the record taken before the clearing comes back, so whatever the old run had in
        // hand but not yet stored is lost to the next one.
        store.dispatch(workflowActions.restoreRecords({ map: place.workflow, records }));
      } else stepRuns.get()['standardAnalysisWorkflow step3 shop']?.stop();
      await running;
    }
    expect(comparable()).toBe(undisturbed);
    // Checked only where the run was stopped: after a break, words whose answer hadn't been stored
    // may have to be asked for again.
    if (!breaksOff) expect(new Set(asked).size).toBe(asked.length);
  }
}, 60_000);

test('what the user adds meanwhile is analysed too, and what he corrected is known', async () => {
  const { asked } = namingGateway();
  await begin(buildModel({ 고객: ['번호:CUST_NO'], 주문: ['번호:ORD_NO'] }, [], { key: 'shop' }))();
  asked.length = 0;
  const grown = buildModel({ 고객: ['번호:CUST_NO', '나이:CUST_AGE'], 주문: ['번호:ORD_NO'] }, [], {
    key: 'shop',
  });
  // Registered in small letters on purpose: the lexicon looks words up in capitals, so this names
  // ORD all the same.
  registerInDictionary('shop', 'wordDictionary', [
    { physicalWord: 'ord', logicalWordKr: '주문', logicalWordEn: 'Order' },
  ]);
  await begin(grown, { useExistingWordDict: true })();
  // CUST and NO are known from the first run. ORD was named there too, but the standard comes
  // before what the language model said, hence 주문 below and not ORD이름.
  expect(asked).toEqual(['AGE']);
  const { attributeResults, wordCandidates } = result();
  expect(attributeResults.map((row) => row.reconstructedLogicalNameKr)).toEqual([
    'CUST이름NO이름',
    'CUST이름AGE이름',
    '주문NO이름',
  ]);
  // ORD is in use but registered, so it is no candidate. CUST and NO each occur in two of the
  // three columns.
  expect(wordCandidates.map(({ physicalWord, usageCount }) => [physicalWord, usageCount])).toEqual([
    ['CUST', 2],
    ['NO', 2],
    ['AGE', 1],
  ]);

  // The correction is dated a second ahead, so that it is later than the registration made just
  // before.
  const corrected = { id: 'word_ORD', physicalWord: 'ORD', logicalWordKr: '발주', logicalWordEn: '' };
  const rows = [{ ...corrected, manuallyEdited: true, updatedAt: new Date(Date.now() + 1000).toISOString() }];
  store.dispatch(workflowActions.storeStep({ ...place, step: 'step4', result: { rows } }));
  await begin(grown, { useExistingWordDict: true })();
  expect(result().attributeResults.at(-1)?.reconstructedLogicalNameKr).toBe('발주NO이름');
});

test('a word that the standard spells otherwise is known by both spellings, and no candidate again', async () => {
  const { asked } = namingGateway();
  const run = begin(buildModel({ 주문: ['번호:SHIP_NO', '일자:SHPNG_DT'] }, [], { key: 'shop' }), {
    useExistingWordDict: true,
  });
  // The id still holds the spelling SHIP from the model, while the word itself is now SHPNG. Both
  // occur in the model, and both must be known by this one entry.
  const corrected = { id: 'word_SHIP', manuallyEdited: true, updatedAt: '2026-01-01' };
  registerInDictionary('shop', 'wordDictionary', [
    { ...corrected, physicalWord: 'SHPNG', logicalWordKr: '배송', logicalWordEn: 'Shipping' },
  ]);
  const shown: WorkflowProgress[] = [];
  // Notes the progress at every change of the step runs, because the final result no longer shows
  // where the count began.
  const hear = () => shown.push(stepRuns.get()['standardAnalysisWorkflow step3 shop']?.progress ?? {});
  onTestFinished(stepRuns.subscribe(hear));
  await run();
  expect(asked).toEqual(['NO', 'DT']);
  // Two of the four words, SHIP and SHPNG, are known from the start, so the count stands at 2 of 4
  // and not at 0.
  expect(shown).toContainEqual(expect.objectContaining({ current: 2, total: 4 }));
  expect(result().wordCandidates.map(({ physicalWord }) => physicalWord)).toEqual(['NO', 'DT']);
});

test('a registered term comes again once its words are called otherwise', async () => {
  namingGateway();
  const run = begin(buildModel({ 배차: ['번호:CAR_SEQ', '일자:CAR_DAY'] }, [], { key: 'shop' }), {
    useExistingWordDict: true,
  });
  const words = { CAR: '차량', SEQ: '순번', DAY: '날짜' };
  const entries = Object.entries(words).map(([physicalWord, logicalWordKr]) => ({
    physicalWord,
    logicalWordKr,
    logicalWordEn: '',
  }));
  registerInDictionary('shop', 'wordDictionary', entries);
  const term = { logicalNameEn: '', domainName: '' };
  registerInDictionary('shop', 'termDictionary', [
    { ...term, physicalName: 'CAR_SEQ', logicalNameKr: '자동차 순번', words: ['CAR', 'SEQ'] },
    { ...term, physicalName: 'CAR_DAY', logicalNameKr: '차량 날짜', words: ['CAR', 'DAY'] },
  ]);
  await run();
  // CAR_SEQ is registered as 자동차 순번 though CAR is now called 차량, so it is proposed anew. CAR_DAY
  // agrees with its words apart from the space, and stays away.
  expect(result().termCandidates.map(({ logicalNameKr }) => logicalNameKr)).toEqual(['차량순번']);
});

test('a term gets the domain that the terms of the standard with its last word have', async () => {
  namingGateway();
  const types: Record<string, string[]> = {
    CUST_NO: ['VARCHAR', '20'],
    CUST_NM: ['VARCHAR', '20'],
    CUST_ADDR: ['VARCHAR', '20'],
    PAY_AMT: ['DECIMAL', '15'],
  };
  const model = buildModel({ 고객: Object.keys(types).map((name) => `${name}:${name}`) }, [], {
    key: 'shop',
  });
  // The types are set before `begin` puts the model into the store.
  for (const item of model.attrs[0].items) {
    [item.dataType, item.dataLength] = types[item.physicalName ?? ''];
  }
  const domain = { dataType: 'CHAR', length: '20', precision: '' };
  registerInDictionary('shop', 'domainDictionary', [
    { ...domain, name: '번호C20' },
    { ...domain, name: '명C20' },
    { name: '금액N15', dataType: 'NUMERIC', length: '15', precision: '0' },
  ]);
  // An earlier run has proposed a domain that fits better, but nobody has registered it.
  const proposal = { name: 'DC15', dataType: 'DECIMAL', length: '15', precision: '' };
  changeDictionary('shop', (standard) => followRows(standard, 'domainDictionary', [proposal]));
  const term = { logicalNameKr: '이름', logicalNameEn: '', words: [] };
  registerInDictionary('shop', 'termDictionary', [
    { ...term, physicalName: 'ORD_NO', domainName: '번호C20' },
    { ...term, physicalName: 'PROD_NM', domainName: '명C20' },
  ]);
  await begin(model, { useExistingDomainDict: true })();
  // NO and NM follow ORD_NO and PROD_NM. No registered term ends in ADDR and two domains of length
  // 20 could fit, so VC20 is proposed. PAY_AMT gets the registered 금액N15, although the mere
  // proposal DC15 has its very type.
  expect(result().termCandidates.map(({ domainName }) => domainName)).toEqual([
    '번호C20',
    '명C20',
    'VC20',
    '금액N15',
  ]);
  expect(result().domainCandidates).toMatchObject([{ name: 'VC20', usageCount: 1 }]);

  // What the user makes of the proposal stays, though the standard has several domains of this type.
  const renamed = { ...domain, name: '주소V20', dataType: 'VARCHAR', manuallyEdited: true };
  changeDictionary('shop', (standard) => followRows(standard, 'domainDictionary', [renamed]));
  await begin(model, { useExistingDomainDict: true })();
  // Row 2 is CUST_ADDR, which had the proposed VC20 in the run before.
  expect(result().termCandidates[2].domainName).toBe('주소V20');
});

test('a word that gets no name holds up no other one, and the run ends', async () => {
  const { asked } = namingGateway(['W0']);
  await begin(modelOf(60))();
  // The word is tried three times in all and then given up, or the run would never end.
  expect(asked.filter((word) => word === 'W0')).toHaveLength(3);
  // All 60 attributes count as analysed, yet one word without a name is enough to keep the run
  // from being completed.
  expect(result()).toMatchObject({ completed: false, analyzedAttributeCount: 60 });
  expect(result().wordCandidates.filter(({ status }) => status === 'pending')).toHaveLength(1);
  expect(said).toEqual([expect.stringMatching(/^전체 실행 종료: .* 단어 1개는 아직 논리명이 없습니다\.$/)]);
});

test('after three failures in a row the run stops, and keeps what it had', async () => {
  const wait = setTimeout;
  // Only waits of exactly one second are cut to nothing; other timers keep their time. The real
  // function is kept in `wait`, since calling `setTimeout` in here would call the mock again.
  vi.spyOn(globalThis, 'setTimeout').mockImplementation(((work: () => void, ms: number) =>
    wait(work, ms === 1000 ? 0 : ms)) as typeof setTimeout);
  const { gateway } = namingGateway();
  // W40 falls into the second batch of 50 words, so the first one succeeds and every try of the
  // second fails.
  gateway.when('. W40 ', fails(502));
  const outcome = await begin(modelOf(200))();
  vi.mocked(setTimeout).mockRestore();
  expect(outcome.isDone).toBe(false);
  // One request that succeeded and three that failed; the 50 names of the first are still there at
  // the end.
  expect(gateway.requests).toHaveLength(4);
  expect(said).toEqual([expect.stringContaining('연속 3회 실패하여 실행이 중지되었습니다.')]);
  expect(result()).toMatchObject({ completed: false, analyzedAttributeCount: 200 });
  expect(result().wordLogicalMapEntries).toHaveLength(50);
});
