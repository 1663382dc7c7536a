import { askInBatches } from '@/analysis/asking/askInBatches';
import { placeElements } from '@/analysis/asking/placeElements';
import { readReplyJson } from '@/analysis/asking/readReplyJson';
import { repeatedName } from '@/analysis/asking/replyText';
import type { LLMUsageInfo } from '@/analysis/asking/usage';
import { type Entity, nameOf } from '@/analysis/structure/readEntities';
import type { LlmSettings } from '@/core/state/daExtensionSlice';
import { isRecord } from '@/core/support/nested';
import { UserError } from '@/core/support/UserError';
import { isRepeatedName, withoutBlanks } from '@/model/records/names';
import type { AnalysisJob } from './useAnalysis';

export const BATCH_SIZE = 10;

/** What a language model is asked about entities, and the rule that answers when it doesn't. */
export interface EntityQuestion<Answer> {
  system: string;
  prompt: (batch: Entity[]) => string;
  /** The answers in the order of the batch, nothing where the reply has none. */
  read: (reply: string, batch: Entity[]) => (Answer | undefined)[];
  locally: (entity: Entity) => Answer;
  /** How long the gateway may take: for each entity, and at least. */
  msPerEntity: number;
  leastMs: number;
  pauseMs?: number;
  /**
   * Where this is given, a run asks only about what is new, has changed, or has no answer yet. It gives the names between
   * which an entity goes when a suggested one is taken, or taken back: that is no change. Nor is a logical name for a column
   * that had none.
   */
  namesOf?: (entityId: string) => string[];
}

/** What the language model has answered, by entity. `names`: see `namesOf`. */
type KnownAnswers<Answer> = Record<string, { about?: Entity; names?: string[]; answer: Answer } | undefined>;

export interface EntityAnswers<Answer> {
  answers: { entity: Entity; answer: Answer }[];
  /** Whether the language model gave any of them. */
  usedLLM: boolean;
  /** For how many an answer of an earlier run stands, and for how many the local rule, because no new one came. */
  keptCount: number;
  localCount: number;
  /** How many have no answer to the question as it was put. */
  openCount?: number;
  /** How many were not asked about, because they haven't changed. */
  unchangedCount?: number;
  /** Why requests of the last run failed, in words for the user. */
  failure?: string;
  /** What the next run can go on with. Stored with the result. */
  known: KnownAnswers<Answer>;
  isCutShort: boolean;
  /** How the question was put, such as with which classes. */
  wording?: string;
  /** Which language model was asked last. */
  model?: string;
  usageInfo?: LLMUsageInfo;
}

/** What a stored result has to hold for the next run. */
export type Resumable<Answer> = Partial<
  Pick<EntityAnswers<Answer>, 'known' | 'isCutShort' | 'wording' | 'model'>
>;

/**
 * An answer for every entity: of the language model where it is wanted and answers now or has answered before, else
 * of the local rule. `build` makes the result of them, also that of a run that is stopped.
 */
export async function askAboutEntities<Answer, Result extends Resumable<Answer>>(
  entities: Entity[],
  { locally, msPerEntity, leastMs, namesOf, ...question }: EntityQuestion<Answer>,
  { useLLM, ...llm }: LlmSettings,
  { signal, report, keep, earlier }: Pick<AnalysisJob<Result>, 'signal' | 'report' | 'keep' | 'earlier'>,
  build: (answers: EntityAnswers<Answer>) => Result,
): Promise<Result> {
  const wording = question.prompt([]);
  const { known = {}, isCutShort: isRest = false, model = llm.model } = earlier ?? {};
  if (!useLLM) {
    const answers = entities.map((entity) => ({ entity, answer: locally(entity) }));
    // What the language model has answered is not to be paid for again once it is wanted again.
    const asked = { known, wording: earlier?.wording, model: earlier?.model };
    return build({ ...asked, answers, usedLLM: false, keptCount: 0, localCount: 0, isCutShort: false });
  }

  // Who goes on with a run that was cut short may choose another language model for the rest.
  const isPutAlike = isPutAs(wording, earlier?.wording) && (model === llm.model || isRest);
  const before: KnownAnswers<Answer> = isPutAlike ? known : withoutSubjects(known);
  const ruled = new Map<Entity, Answer>();
  /** What the rule says, worked out once for the whole run. */
  const answerByRule = (entity: Entity): Answer => {
    const answer = ruled.get(entity) ?? locally(entity);
    ruled.set(entity, answer);
    return answer;
  };
  const settle = (fresh: ReadonlyMap<Entity, Answer>, usageInfo?: LLMUsageInfo) => {
    // An answer gives way to a newer one only, even where its entity has changed.
    const known = { ...before };
    for (const [entity, answer] of fresh) {
      const { id, name } = entity;
      const about = answer === unchanged.get(entity) ? before[id]?.about : entity;
      const names = namesOf?.(id);
      known[id] = { about, answer, names: names?.includes(name) ? names : [name] };
    }
    const localCount = entities.filter(({ id }) => !known[id]).length;
    return {
      answers: entities.map((entity) => ({
        entity,
        answer: known[entity.id]?.answer ?? answerByRule(entity),
      })),
      usedLLM: localCount < entities.length,
      keptCount: 0,
      localCount,
      openCount: entities.filter((entity) => !fresh.has(entity)).length,
      known,
      isCutShort: true,
      wording,
      model: llm.model,
      usageInfo,
    };
  };

  /**
   * By what an entity has changed: what the question tells of it, and the ids by which answers know its columns. A key that
   * was declared unique is no change: it may be what the analysis of keys proposed.
   */
  const stateOf = (entity: Entity): string => {
    const attributes = entity.attributes.map((attribute) => ({ ...attribute, isUnique: false }));
    return [question.prompt([{ ...entity, attributes }]), ...attributes.map(({ id }) => id)].join();
  };
  const unchanged = new Map(
    entities.flatMap((entity): [Entity, Answer][] => {
      const { about, answer } = before[entity.id] ?? {};
      if (!about || answer === undefined) return [];
      const names = namesOf?.(entity.id) ?? [];
      const isNamedAlike = [about, entity].every(({ name }) => names.includes(name));
      const asked = namesOf ? withColumnsOf(entity, about) : entity;
      return stateOf(about) === stateOf(isNamedAlike ? calledAs(about, asked) : asked)
        ? [[entity, answer]]
        : [];
    }),
  );
  const isForNew = !!namesOf && !llm.skipCache;
  /** The entities that a reply was about, whether it had an answer for them or not. */
  const heard = new Set<Entity>();
  const { answers, askedCount, answeredCount, failures, usage } = await askInBatches(
    isForNew ? entities.filter((entity) => !unchanged.has(entity)) : entities,
    {
      ...question,
      ...llm,
      read(reply, batch) {
        for (const entity of batch) heard.add(entity);
        return question.read(reply, batch);
      },
      size: BATCH_SIZE,
      timeoutMs: (batch) => Math.max(leastMs, batch.length * msPerEntity),
      earlier: { answers: unchanged, isCutShort: isRest },
      signal,
      onProgress: report,
      onAnswers: (fresh, usage) =>
        keep(() => {
          const settled = settle(fresh, usage);
          const count = entities.length - settled.openCount;
          const message = `중지했습니다. ${entities.length}개 엔터티 중 ${count}개의 답을 보관했습니다.`;
          return { result: build(settled), message };
        }),
    },
  );
  const settled = settle(answers, usage);
  // Some entities never get an answer. Once they were asked about alone, the next run needn't go on with them.
  const isInVain = answeredCount === 0 && askedCount < entities.length && heard.size === askedCount;
  const isCutShort = failures.length > 0 && !isInVain;
  if (isCutShort && answeredCount === 0 && settled.usedLLM) {
    throw new UserError(`${failures[0]} 이전 결과를 그대로 둡니다.`);
  }
  return build({
    ...settled,
    keptCount: askedCount - answeredCount - settled.localCount,
    unchangedCount: isForNew ? unchanged.size : 0,
    failure: failures[0],
    isCutShort,
  });
}

type Names = Pick<Entity, 'name' | 'physicalName'>;

/** Whether a table or column only bears its logical name, which stands there without blanks. */
const isBorne = (name: string, physicalName: string): boolean =>
  isRepeatedName(withoutBlanks(name), physicalName);

/** `now` by its name of `before`, which stays as a physical one when a Korean one takes its place. */
const calledAs = <Named extends Names>({ name, physicalName }: Names, now: Named): Named => {
  const isKept = !physicalName && isBorne(name, now.physicalName);
  return { ...now, name, physicalName: isKept ? '' : now.physicalName };
};

/** `entity` as it was asked about: a column that was known by its physical name alone is the same with a logical one. */
const withColumnsOf = (entity: Entity, about: Entity): Entity => ({
  ...entity,
  attributes: entity.attributes.map((attribute, i) => {
    const before = about.attributes[i] ?? attribute;
    const { name, physicalName } = before;
    const isOnlyColumn = !name || isBorne(name, physicalName || attribute.physicalName);
    return isOnlyColumn ? calledAs(before, attribute) : attribute;
  }),
});

/** Whether a question is put as it was `before`. Results of earlier versions don't tell: they are gone on with. */
const isPutAs = (wording: string, before = wording): boolean => wording === before;

/** Answers to a question that is put otherwise by now. They stand until there are newer ones, which are asked for. */
const withoutSubjects = <Answer>(known: KnownAnswers<Answer>): KnownAnswers<Answer> =>
  Object.fromEntries(
    Object.entries(known).map(([id, given]) => [id, given && { ...given, about: undefined }]),
  );

/** What to add to the message of an analysis when a part of it was not asked about, or got no answer. */
export function tellMissing({
  keptCount,
  localCount,
  failure,
  unchangedCount = 0,
  isCutShort,
}: Pick<
  EntityAnswers<unknown>,
  'keptCount' | 'localCount' | 'failure' | 'unchangedCount' | 'isCutShort'
>): string {
  const parts = [
    keptCount > 0 && `${keptCount}개는 이전 결과 유지`,
    localCount > 0 && `${localCount}개는 로컬 분석`,
  ];
  const text = parts.filter(Boolean).join(', ');
  const missing = text && ` (언어 모델이 답하지 않은 ${text}${failure ? `: ${failure}` : ''})`;
  if (unchangedCount === 0) return missing;
  // Whatever is chosen, the next run asks only for the rest of one that was cut short.
  const advice = isCutShort ? '' : " 모두 물으려면 '캐시사용안함'을 선택해주세요.";
  return `${missing}. 바뀌지 않은 ${unchangedCount}개는 다시 묻지 않았습니다.${advice}`;
}

/**
 * A hint above the result of a run that was stopped, ended with the program, or failed in part. `question` is the next
 * one, where it may be put otherwise.
 */
export const tellRest = (
  {
    isCutShort,
    localCount = 0,
    openCount = localCount,
    wording,
  }: Partial<Omit<EntityAnswers<unknown>, 'answers'>> = {},
  question?: Pick<EntityQuestion<unknown>, 'prompt'>,
): string | false =>
  !!isCutShort &&
  openCount > 0 &&
  `지난 실행에서 ${openCount}개 엔터티는 언어 모델의 답을 받지 못했습니다. ${
    question && !isPutAs(question.prompt([]), wording)
      ? '기준이 바뀌어 다시 실행하면 모두'
      : '다시 실행하면 나머지만'
  } 묻습니다.`;

type Fields = Record<string, unknown>;

/**
 * How an answer is to tell what it is about. The name is left out where nothing is asked about: so the wording of earlier
 * results, which were asked without it, still is the same.
 */
export const writeSubject = (batch: Entity[]): string =>
  ['"entityIndex": 1', ...(batch.length > 0 ? ['"entityName": "받은 엔터티명"'] : [])].join(', ');

/**
 * The elements of a reply in the order of the batch: by a name that they repeat, else by their `entityIndex`. Who leaves an
 * entity out and counts on gives each of the next ones the answer to its neighbour. Throws when there is no list.
 */
export function readByIndex(reply: string, batch: Entity[]): (Fields | undefined)[] {
  const elements = readReplyJson(reply, 'list').map((element) => (isRecord(element) ? element : undefined));
  /** Nothing where several entities bear a name. A logical one counts before the physical one of another entity. */
  const places = new Map<string, number | undefined>();
  for (const read of [({ physicalName }: Entity) => physicalName, nameOf]) {
    const names = batch.map((entity) => repeatedName(read(entity)));
    for (const [place, name] of names.entries()) {
      if (name) places.set(name, names.indexOf(name) === names.lastIndexOf(name) ? place : undefined);
    }
  }
  const placeTold = (element: Fields | undefined) => {
    const told = repeatedName(element?.entityName);
    // Some repeat the line of the question, or a part of it: "1. 고객 (CUST)".
    return places.get(places.has(told) ? told : told.replace(/^\d+\.|\([^(]*\)$/g, ''));
  };
  const toldPlaces = elements.map(placeTold);
  const placeByName = (element: Fields | undefined) => {
    const place = placeTold(element);
    return toldPlaces.filter((other) => other === place).length === 1 ? place : undefined;
  };
  const indexOf = (element: Fields | undefined) => {
    const { entityIndex = null } = element ?? {};
    return entityIndex === null ? undefined : Number(entityIndex);
  };
  // Some language models count from 0 whatever they are told.
  const first = elements.some((element) => indexOf(element) === 0) ? 0 : 1;
  const placeByIndex = (element: Fields | undefined) => {
    const index = indexOf(element);
    return index === undefined ? undefined : index - first;
  };
  const isMiscounted = elements.some((element) => {
    const place = placeByName(element);
    return place !== undefined && (placeByIndex(element) ?? place) !== place;
  });
  return placeElements(
    elements,
    batch.length,
    (element) => placeByName(element) ?? (isMiscounted ? -1 : placeByIndex(element)),
  );
}

/** The texts in a list of a reply, without whatever else stands there. */
export const textsIn = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((text) => typeof text === 'string' && !!text.trim()) : [];

export const recordsIn = (value: unknown): Fields[] => (Array.isArray(value) ? value.filter(isRecord) : []);
