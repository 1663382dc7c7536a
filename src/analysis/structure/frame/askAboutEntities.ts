import { askInBatches } from '@/analysis/asking/askInBatches';
import { progressOf } from '@/analysis/asking/progress';
import { readReplyJson } from '@/analysis/asking/readReplyJson';
import type { LLMUsageInfo } from '@/analysis/asking/usage';
import type { Entity } from '@/analysis/structure/readEntities';
import type { LlmSettings } from '@/core/state/daExtensionSlice';
import { isRecord } from '@/core/support/nested';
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
}

export interface EntityAnswers<Answer> {
  answers: { entity: Entity; answer: Answer }[];
  /** How many the language model was asked for and did not give. */
  missingCount: number;
  /** Whether it gave any. */
  usedLLM: boolean;
  usageInfo?: LLMUsageInfo;
}

/** An answer for every entity: of the language model where it is wanted and answers, else of the local rule. */
export async function askAboutEntities<Answer>(
  entities: Entity[],
  { locally, msPerEntity, leastMs, ...question }: EntityQuestion<Answer>,
  { useLLM, ...llm }: LlmSettings,
  { signal, report }: Pick<AnalysisJob, 'signal' | 'report'>,
): Promise<EntityAnswers<Answer>> {
  const asked = useLLM
    ? await askInBatches(entities, {
        ...question,
        ...llm,
        size: BATCH_SIZE,
        timeoutMs: (batch) => Math.max(leastMs, batch.length * msPerEntity),
        signal,
        onProgress: ({ current = 1 }) => report(progressOf((current - 1) * BATCH_SIZE, entities.length)),
      })
    : undefined;
  return {
    answers: entities.map((entity) => ({ entity, answer: asked?.answers.get(entity) ?? locally(entity) })),
    missingCount: asked?.unanswered.length ?? 0,
    usedLLM: !!asked && asked.answers.size > 0,
    usageInfo: asked?.usage,
  };
}

/** Follows what an analysis says it did, when the language model left a part of it to the local rules. */
export const tellMissing = (count: number): string =>
  count > 0 ? ` (언어 모델이 답하지 않은 ${count}개는 로컬 분석)` : '';

type Fields = Record<string, unknown>;

/**
 * The elements of a reply in the order of the batch: by their `entityIndex` when it tells them apart, else as they
 * come. Throws when there is no list.
 */
export function readByIndex(reply: string, size: number): (Fields | undefined)[] {
  const elements = readReplyJson(reply, 'list').map((element) => (isRecord(element) ? element : undefined));
  const places = new Map(elements.map((element) => [Number(element?.entityIndex) - 1, element]));
  const isTold =
    places.size === elements.length &&
    [...places.keys()].every((place) => Number.isInteger(place) && place >= 0 && place < size);
  return Array.from({ length: size }, (_, place) => (isTold ? places.get(place) : elements[place]));
}

/** What of a reply's list is a text. */
export const textsIn = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((text) => typeof text === 'string' && !!text.trim()) : [];

export const recordsIn = (value: unknown): Fields[] => (Array.isArray(value) ? value.filter(isRecord) : []);
