import { askInBatches } from '@/analysis/asking/askInBatches';
import { readReplyJson } from '@/analysis/asking/readReplyJson';
import type { LLMUsageInfo } from '@/analysis/asking/usage';
import type { WordName, WordSource } from '@/analysis/standard/records';
import { tellUser } from '@/core/bus/tellUser';
import { isRecord } from '@/core/support/nested';
import { UserError } from '@/core/support/UserError';
import { listFirst } from '@/model/records/names';

/** A word without a name. */
export interface OpenWord {
  physicalWord: string;
  /** Attributes that tell something about its meaning. */
  sources?: WordSource[];
}

/** How long the gateway may take for one request. */
export const ANSWER_TIMEOUT_MS = 120_000;

function describeWord({ physicalWord, sources = [] }: OpenWord, index: number): string {
  const line = `${index + 1}. ${physicalWord}`;
  if (sources.length === 0) return line;
  const examples = sources.map(
    ({ physicalName, logicalName }) => `${physicalName} → ${logicalName || '(논리명 없음)'}`,
  );
  return `${line}  [출처: ${listFirst(examples)}]`;
}

const buildWordLogicalNamePrompt = (
  words: OpenWord[],
): string => `다음 물리명 단어들의 논리명(한글)과 논리명(영어)을 추론해주세요.

## 물리명 단어 목록
${words.map(describeWord).join('\n')}

## 작업 지침
1. 목록의 모든 단어에 논리명(한글)과 논리명(영어)을 하나씩 붙여주세요.
2. 출처 속성의 논리명에서 단어의 뜻을 찾아주세요. 예: CUST_NM → 고객명이면 CUST는 고객입니다.
3. 데이터 모델링에서 흔히 쓰는 용어로 해석해주세요.
4. 약어는 풀어서 써주세요. 예: CHG 변경 Change, CD 코드 Code, NO 번호 Number, NM 명 Name, DT 일자 Date, YN 여부 YesNo, CUST 고객 Customer, AMT 금액 Amount
5. 영어 단어는 한글로 옮기고 영어 이름은 원형으로 써주세요. 예: Care 케어 Care, Prov 제공자 Provider

## 응답 형식 (JSON)
{
  "wordMappings": [
    { "physicalName": "CHG", "logicalNameKr": "변경", "logicalNameEn": "Change" },
    { "physicalName": "CD", "logicalNameKr": "코드", "logicalNameEn": "Code" },
    { "physicalName": "Care", "logicalNameKr": "케어", "logicalNameEn": "Care" }
  ]
}`;

/** The prompt for the first of these words; says so when there is nothing to ask. */
export function previewWordPrompt(words: OpenWord[], count: number) {
  if (words.length === 0) {
    tellUser('논리명이 필요한 단어가 없습니다.');
    return undefined;
  }
  const shown = words.slice(0, count);
  return {
    prompt: buildWordLogicalNamePrompt(shown),
    totalItems: words.length,
    previewItems: shown.length,
  };
}

const textOf = (value: unknown): string => (typeof value === 'string' ? value.trim() : '');

/** A name for each word, empty where the reply has none. */
function readNames(reply: string, words: OpenWord[]): WordName[] {
  const { wordMappings } = readReplyJson(reply, 'record');
  if (!Array.isArray(wordMappings)) throw new UserError('언어 모델의 응답을 읽을 수 없습니다.');
  const names = new Map(
    wordMappings
      .filter(isRecord)
      .map(({ physicalName, logicalNameKr, logicalNameEn }) => [
        textOf(physicalName).toUpperCase(),
        { kr: textOf(logicalNameKr), en: textOf(logicalNameEn) },
      ]),
  );
  return words.map(({ physicalWord }) => names.get(physicalWord.toUpperCase()) ?? { kr: '', en: '' });
}

interface Asking {
  model: string;
  skipCache: boolean;
  signal?: AbortSignal;
}

/** Asks once for the names of all these words. Fails with a message for the user when no answer can be read. */
export async function askForWordNames(
  words: OpenWord[],
  asking: Asking,
): Promise<{ names: [word: string, name: WordName][]; usage?: LLMUsageInfo }> {
  const { answers, failures, usage } = await askInBatches(words, {
    ...asking,
    size: words.length,
    prompt: buildWordLogicalNamePrompt,
    read: readNames,
    responseFormat: 'json_object',
    timeoutMs: () => ANSWER_TIMEOUT_MS,
  });
  if (failures.length > 0) throw new UserError(failures[0]);
  const named = [...answers].filter(([, { kr, en }]) => kr || en);
  return { names: named.map(([{ physicalWord }, name]) => [physicalWord.toUpperCase(), name]), usage };
}
