/*
 * Checks how successive runs over the same entities build on each other: which ones the language
 * model is asked about, whose answers stand, and what the user is told. A scripted gateway takes
 * the model's place and picks its reply by a piece of the prompt. The helper `ask` makes one run,
 * and its `given` goes into the next as `earlier`, so the steps within a test depend on their
 * order.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { DEFAULT_LLM_SETTINGS } from '@/analysis/asking/llmModels';
import { type Entity, readEntities } from '@/analysis/structure/readEntities';
import type { LlmSettings } from '@/core/state/daExtensionSlice';
import { buildModel } from '../../../../test/buildModel';
import { scriptedGateway } from '../../../../test/gateway/answerFetch';
import { fails } from '../../../../test/gateway/ScriptedGateway.mjs';
import {
  askAboutEntities,
  type EntityAnswers,
  type EntityQuestion,
  tellMissing,
  tellRest,
  textsIn,
} from './askAboutEntities';

/**
 * Twelve entities make two batches, 표1 to 표10 and 표11 to 표12, so that one request can fail while
 * the other succeeds.
 */
const names = Array.from({ length: 12 }, (_, i) => `표${i + 1}`);
const entities = readEntities(buildModel(Object.fromEntries(names.map((name) => [name, [':NO']]))));
const question: EntityQuestion<string> = {
  system: '',
  // The full stop marks the end of a batch, so a script can tell where the list stops. An empty
  // batch gives '.', the `wording` by which runs are compared.
  prompt: (batch) => `${batch.map(({ name }) => name).join(', ')}.`,
  read: (reply) => textsIn(JSON.parse(reply)),
  locally: vi.fn(() => '로컬'),
  msPerEntity: 1000,
  leastMs: 1000,
};
const first = (text: string) => JSON.stringify(names.slice(0, 10).map(() => text));

beforeEach(() => {
  for (const method of ['warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
});

/**
 * Makes one run. `given` is the final result, `kept` the last one handed to `keep`, and `texts`
 * the answers in the order of the entities. The cache is skipped unless `llm` says otherwise.
 */
async function ask(
  earlier?: EntityAnswers<string>,
  about = entities,
  useLLM = true,
  put = question,
  llm: Partial<LlmSettings> = {},
) {
  let kept: EntityAnswers<string> | undefined;
  const job = {
    signal: new AbortController().signal,
    earlier,
    report: () => {},
    keep(soFar: () => { result: EntityAnswers<string> }) {
      kept = soFar().result;
    },
  };
  const given = await askAboutEntities(
    about,
    put,
    { ...DEFAULT_LLM_SETTINGS, useLLM, skipCache: true, ...llm },
    job,
    (all) => all,
  );
  return { given, kept, texts: given.answers.map(({ answer }) => answer) };
}

test('an answer gives way to another one only, and the next run asks for what is missing', async () => {
  // The comma keeps '표1,' from fitting the second batch, which begins with 표11.
  const gateway = scriptedGateway().when('표1,', first('A')).when('표11', fails(502));
  const cut = await ask();
  expect(cut.texts).toEqual([...Array(10).fill('A'), '로컬', '로컬']);
  expect(cut.kept).toMatchObject({ localCount: 2, isCutShort: true });
  // Both the kept and the final result need the rule's answers, but a run remembers them: one call
  // each for 표11 and 표12.
  expect(question.locally, 'once for each entity of the run').toHaveBeenCalledTimes(2);
  expect(tellMissing(cut.given)).toBe(
    ' (언어 모델이 답하지 않은 2개는 로컬 분석: 메시지 전송에 실패했습니다.)',
  );
  // Nor would another choice have the next run ask about all.
  expect(tellMissing({ ...cut.given, unchangedCount: 3 })).toMatch(/다시 묻지 않았습니다\.$/);

  // From here the first batch would fail, so `isCutShort: false` below shows that the first ten
  // were not asked about again.
  gateway.when('표1,', fails(502));
  await expect(ask(cut.given)).rejects.toThrow('이전 결과를 그대로 둡니다.');

  gateway.when('표11', '["B", "B"]');
  const rest = await ask(cut.given);
  expect(rest.texts).toEqual([...Array(10).fill('A'), 'B', 'B']);
  expect(rest.given).toMatchObject({ keptCount: 0, localCount: 0, isCutShort: false });

  gateway.when('표1,', first('C')).when('표11', fails(502));
  // `rest` was complete, so all twelve are asked about: 12 asked less 10 answered leaves 2 kept.
  const again = await ask(rest.given);
  expect(again.texts).toEqual([...Array(10).fill('C'), 'B', 'B']);
  expect(again.given).toMatchObject({ keptCount: 2, localCount: 0 });
  expect((await ask(again.given, entities, false)).texts).toEqual(Array(12).fill('로컬'));
});

test('an entity that has changed is asked about again', async () => {
  const gateway = scriptedGateway().when('표1,', first('A')).when('표11', fails(502));
  const cut = await ask();
  gateway.when('새이름, 표11, 표12.', '["N", "N", "N"]');
  // The id stays while the prompt changes, so this entity joins the two that are still open.
  const renamed = await ask(cut.given, [{ ...entities[0], name: '새이름' }, ...entities.slice(1)]);
  expect(renamed.texts).toEqual(['N', ...Array(9).fill('A'), 'N', 'N']);
});

test('a run that was stopped is begun anew once the question is put otherwise', async () => {
  const gateway = scriptedGateway().when('표1,', first('A')).when('표11', fails(502));
  const cut = await ask();
  const other = { ...question, prompt: (batch: Entity[]) => `새 분류: ${question.prompt(batch)}` };
  expect([tellRest(cut.given), tellRest(cut.given, other)]).toEqual([
    expect.stringContaining('나머지만 묻습니다'),
    expect.stringContaining('모두 묻습니다'),
  ]);
  gateway.when('새 분류: 표1,', first('N'));
  // The new wording has all twelve asked about. No run has answered for 표11 and 표12 yet, so the
  // rule fills in.
  const again = await ask(cut.given, entities, true, other);
  expect(again.texts).toEqual([...Array(10).fill('N'), '로컬', '로컬']);
  gateway.when('표11', '["N", "N"]');
  const whole = await ask(again.given, entities, true, other);
  expect(whole.given).toMatchObject({ localCount: 0, keptCount: 0 });
  // Earlier versions have not noted how it was put.
  const { wording: _, ...old } = cut.given;
  expect(tellRest(old, other)).toContain('나머지만 묻습니다');
  expect((await ask(old, entities, true, other)).texts).toEqual([...Array(10).fill('A'), 'N', 'N']);
  // The earlier N answers stand for 표11 and 표12, so `localCount` is 0. The 2 in the hint comes
  // from `openCount`.
  gateway.when('표11', fails(502));
  expect(tellRest((await ask(whole.given)).given)).toContain('2개 엔터티는');
});

const unique = entities[0].attributes.map((attribute) => ({ ...attribute, isUnique: true }));
const latin = [{ ...entities[0], name: 'TABLE 1' }, ...entities.slice(1)];
// A suggested name leaves the typed one to the table.
const named = [
  { ...entities[0], name: '제안', physicalName: 'TABLE_1', attributes: unique },
  ...entities.slice(1),
];
const added = readEntities(buildModel({ 새표: [] }));
const refined = named.map((entity, i) => ({
  ...entity,
  attributes: entity.attributes.map((attribute) => (i < 11 ? { ...attribute, name: '번호' } : attribute)),
}));

const typed = latin.map((entity) => ({
  ...entity,
  attributes: entity.attributes.map((attribute) => ({ ...attribute, dataType: 'INT', isForeignKey: true })),
}));
/**
 * The column keeps its name but not its id. Answers know columns by id, so the old answer no
 * longer fits.
 */
const anew = [
  latin[0],
  { ...latin[1], attributes: latin[1].attributes.map((attribute) => ({ ...attribute, id: 'anew' })) },
  ...latin.slice(2),
];

// The number is how many entities get asked about: 1 is 표12 alone, which never has an answer, 2
// adds a new or changed one, and 13 is all twelve with 새표.
test.each<[string, Entity[], Partial<LlmSettings>, number]>([
  ['only about a new one and what had no answer', [...refined, ...added], {}, 2],
  ['about no others where what the question doesn’t tell has changed', [...typed, ...added], {}, 2],
  ['also about one with a column that was deleted and typed anew', anew, {}, 2],
  ['about no other one where only columns got their names', refined, {}, 1],
  ['about no other one where only a suggested name was taken', named, {}, 1],
  ['about no other one where only types and lines have changed', typed, {}, 1],
  ['about no other one where nothing has changed', latin, {}, 1],
  ['about all after another language model was chosen', [...named, ...added], { model: 'claude' }, 13],
  ['about all without the cache', [...named, ...added], { skipCache: true }, 13],
])('the next run asks %s', async (_what, about, llm, count) => {
  const asked: string[] = [];
  const put: EntityQuestion<string> = {
    ...question,
    // Data types and foreign keys are left out, which is why `typed` counts as unchanged.
    prompt: (batch) =>
      batch
        .map(({ name, physicalName, attributes }) => [
          name,
          physicalName,
          ...attributes.map((item) => item.name),
        ])
        .join(),
    // A rename is no change only if the old and the new name are both in this list.
    namesOf: () => ['TABLE 1', '제안'],
    read(_reply, batch) {
      asked.push(...batch.map(({ name }) => name));
      return batch.map(({ name }) => (name === '표12' ? undefined : name));
    },
  };
  scriptedGateway().when('표', '답');
  const { given } = await ask(undefined, latin, true, put);
  // Empties the array in place, because `read` goes on pushing to this same one.
  asked.length = 0;
  const next = await ask(given, about, true, put, { skipCache: false, ...llm });
  expect(asked).toHaveLength(count);
  const unchangedCount = about.length - count;
  expect(tellMissing(next.given).includes(`바뀌지 않은 ${unchangedCount}개`)).toBe(unchangedCount > 0);

  // A run by the rule alone must hand on the known answers, wording and model, or the next run
  // would ask about all.
  const byRule = await ask(next.given, about, false, put);
  asked.length = 0;
  const last = await ask(byRule.given, about, true, put, { ...llm, skipCache: false });
  expect(new Set(asked), 'whatever the runs before did').toEqual(new Set(['표12']));
  // 표12 was asked about alone and heard without an answer, so the run counts as finished instead
  // of throwing.
  expect(last.given, 'nobody goes on with what never gets an answer').toMatchObject({ isCutShort: false });
});
