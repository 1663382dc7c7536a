/*
 * Sends one prompt to the language model and turns its reply into domain entries. It goes through
 * the batch helper with a single item, the prompt itself, which is also the key that the answer is
 * fetched by. `readDomains` cleans the reply on the way.
 */
import { askInBatches } from '@/analysis/asking/askInBatches';
import { DICTIONARY_SYSTEM } from '@/analysis/asking/dictionarySystem';
import { describeFailures } from '@/analysis/asking/failures';
import { readReplyJson } from '@/analysis/asking/readReplyJson';
import { replyText } from '@/analysis/asking/replyText';
import type { LLMUsageInfo } from '@/analysis/asking/usage';
import type { LlmSettings } from '@/core/state/daExtensionSlice';
import { isRecord } from '@/core/support/nested';
import { UserError } from '@/core/support/UserError';
import type { DomainCandidateEntry } from './records';

const TIMEOUT_MS = 60_000;

function readDomains(reply: string): DomainCandidateEntry[] {
  // A missing list counts as an empty one; anything else that is no list, null included, throws
  // below.
  const { domains = [] } = readReplyJson(reply, 'record');
  if (!Array.isArray(domains)) throw new UserError('응답에 도메인 목록이 없습니다.');
  // The index is taken before nameless domains are dropped, so ids are unique but may have gaps:
  // without the second of three, "0" and "2" remain.
  return domains.filter(isRecord).flatMap((domain, index) => {
    const classifierWord = replyText(domain.classifierWord);
    const abbreviation = replyText(domain.abbreviation);
    // Without either name nobody could tell what the domain is for.
    if (!classifierWord && !abbreviation) return [];
    // The terms may come as one text or as a list: ["가입일자", null, "주문일자"] becomes "가입일자 / 주문일자".
    return {
      id: String(index),
      classifierWord,
      abbreviation,
      dataType: replyText(domain.dataType),
      length: replyText(domain.length),
      precision: replyText(domain.precision),
      usedTerms: [domain.usedTerms].flat().map(replyText).filter(Boolean).join(' / '),
    };
  });
}

/** Asks once. Throws when no domains come back. */
export async function askForDomains(
  prompt: string,
  llm: LlmSettings,
  signal: AbortSignal,
): Promise<{ domains: DomainCandidateEntry[]; usageInfo?: LLMUsageInfo }> {
  const asked = await askInBatches([prompt], {
    ...llm,
    size: 1,
    system: DICTIONARY_SYSTEM,
    prompt: ([question]) => question,
    read(reply) {
      // An empty list is passed on as undefined, so that the question counts as unanswered.
      const domains = readDomains(reply);
      return [domains.length > 0 ? domains : undefined];
    },
    timeoutMs: () => TIMEOUT_MS,
    signal,
  });
  describeFailures(asked, '분석 중 오류가 발생했습니다.');
  return { domains: asked.answers.get(prompt) ?? [], usageInfo: asked.usage };
}
