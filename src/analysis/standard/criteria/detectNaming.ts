import { askInBatches } from '@/analysis/asking/askInBatches';
import { readReplyJson } from '@/analysis/asking/readReplyJson';
import type { LLMUsageInfo } from '@/analysis/asking/usage';
import { ANSWER_TIMEOUT_MS } from '@/analysis/standard/names/wordNames';
import { UserError } from '@/core/support/UserError';
import type { ModelRecord } from '@/model/records/model';
import { buildNamingPatternPrompt } from './buildNamingPatternPrompt';
import { type DetectedNaming, deriveNamingCriteria } from './deriveNamingCriteria';
import { listNames } from './listNames';

const ENTITY_COUNT = 50;
const ATTRIBUTE_COUNT = 10;

interface Asking {
  model: string;
  skipCache: boolean;
  signal: AbortSignal;
}

/** The record in a reply; an empty one when it can't be read, for then the names speak for themselves. */
function readReply(reply: string): object {
  try {
    return readReplyJson(reply, 'record');
  } catch {
    return {};
  }
}

/** Finds out how the names of a model are written. Fails with a message for the user when nobody answers. */
export async function detectNaming(
  model: ModelRecord,
  asking: Asking,
  prompt = buildNamingPatternPrompt(model),
): Promise<{ detected: DetectedNaming; usageInfo?: LLMUsageInfo }> {
  const { answers, failures, usage } = await askInBatches([prompt], {
    ...asking,
    size: 1,
    prompt: ([question]) => question,
    read: (reply) => [readReply(reply)],
    responseFormat: 'json_object',
    timeoutMs: () => ANSWER_TIMEOUT_MS,
  });
  if (failures.length > 0) throw new UserError(failures[0]);
  const names = listNames(model, ENTITY_COUNT, ATTRIBUTE_COUNT);
  return { detected: deriveNamingCriteria(names, answers.get(prompt)), usageInfo: usage };
}
