import { askInBatches } from '@/analysis/asking/askInBatches';
import { describeFailures } from '@/analysis/asking/failures';
import { llmLabelOf } from '@/analysis/asking/llmModels';
import { placeElements } from '@/analysis/asking/placeElements';
import { readReplyJson } from '@/analysis/asking/readReplyJson';
import { repeatedName, replyText } from '@/analysis/asking/replyText';
import type { StepJob } from '@/analysis/workflow/defineWorkflow';
import { isRecord } from '@/core/support/nested';
import { UserError } from '@/core/support/UserError';
import type { NameKind } from './nameKinds';
import { decidedNames, needsLlm, othersIn, proposeNames } from './proposeNames';
import { askAnew, clashingNames, questionOf, recallAnswers, subjectOf } from './recallAnswers';
import type { ProposedName, Refinement, SuggestedName } from './records';

const BATCH_SIZE = 30;
const TIMEOUT_MS = 60_000;
const FAILURE = 'LLM 정제 중 오류가 발생했습니다.';
const NO_NAMES = '응답에 정제된 이름이 없습니다.';

const writeSystem = ({ noun, suffixes, referenceRule }: NameKind): string =>
  `당신은 데이터 모델링 전문가입니다. ${noun}명(논리명)을 정제하는 작업을 수행합니다.
규칙:
1. 물리명은 그대로 두고 논리명만 정제합니다.
2. 한글로 의미가 분명하게 드러나도록 합니다.
3. 권장 접미사: ${suffixes.join(', ')}
4. ${referenceRule}

반드시 JSON 배열 형식으로만 응답하세요. id는 받은 그대로 돌려줍니다:
[{"id": 1, "physicalName": "원본물리명", "originalName": "원본논리명", ${noun === '속성' ? '"entityName": "받은 엔터티명", ' : ''}"refinedName": "정제된논리명", "reason": "정제이유"}]`;

function writePrompt({ noun }: NameKind, batch: ProposedName[], references: string): string {
  const targets = batch.map((row, i) => ({ id: i + 1, ...questionOf(row) }));
  return `다음 ${noun}들의 논리명을 정제해주세요:\n${JSON.stringify(targets, null, 2)}\n\n${references}`;
}

/** Whether an answer repeats the names of `row`, as far as both have them: language models fill in a missing one. */
function isAbout(entry: Record<string, unknown>, row: ProposedName): boolean {
  const names = Object.entries(questionOf(row))
    .map(([field, own]) => [own, entry[field]].map(repeatedName))
    .filter(([own, repeated]) => own && repeated);
  return names.length > 0 && names.every(([own, repeated]) => own === repeated);
}

/**
 * The answers in the order of the batch. Without ids only those count that name what they are about. Throws when there are
 * none.
 */
function readSuggestions(reply: string, batch: ProposedName[], model: string): (SuggestedName | undefined)[] {
  // Asked about a single name, a language model may say in words that it has no better one.
  const isRefusal = batch.length === 1 && !reply.includes('refinedName');
  const entries = isRefusal ? [] : readReplyJson(reply, 'list').filter(isRecord);
  const placed = placeElements(entries, batch.length, ({ id }) =>
    id === undefined ? undefined : Number(id) - 1,
  );
  // Who leaves a name out and counts on gives each of the next ones the answer to its neighbour.
  const ownOf = (row: ProposedName) =>
    entries.find((each) => isAbout(each, row) && batch.filter((other) => isAbout(each, other)).length === 1);
  const suggestions = batch.map((row, i) => {
    const told = placed[i];
    const entry = told && isAbout(told, row) ? told : (ownOf(row) ?? told);
    const refinedName = replyText(entry?.refinedName);
    if (!entry || !refinedName) return undefined;
    const isUnnamed = entry.id === undefined && repeatedName(entry.originalName) !== repeatedName(row.name);
    const isAboutOther = !isAbout(entry, row) && batch.some((other) => isAbout(entry, other));
    if (isUnnamed || isAboutOther) return undefined;
    const reason = replyText(entry.reason);
    return { origin: row.origin, refinedName, reason, question: subjectOf(row), model };
  });
  if (!suggestions.some(Boolean)) throw new UserError(NO_NAMES);
  return suggestions;
}

/**
 * Asks for better names where the rules found none that fits, except for those that the user has left out and those that
 * have an answer already.
 */
export async function refineNamesWithLlm(
  kind: NameKind,
  { results, llm, signal, report, keep, say }: StepJob<Refinement, Refinement['step3']>,
): Promise<Refinement['step3']> {
  const { step3 } = results;
  const leftOut = step3?.leftOut ?? [];
  const isLeftOut = new Set(leftOut);
  const before = [...(step3?.aside ?? []), ...(step3?.names ?? [])];
  const rows = proposeNames({ ...results, step3: { names: before, leftOut } });
  const needing = rows.filter(needsLlm);
  const targets = needing.filter(({ origin }) => !isLeftOut.has(origin));
  const clashesAmong = (names: SuggestedName[]) =>
    clashingNames(decidedNames({ ...results, step3: { names, leftOut } })).filter(
      ({ origin }) => !isLeftOut.has(origin),
    );
  const clashing = new Set(clashesAmong(before).map(subjectOf));
  const known = recallAnswers(targets, before, llm, step3?.completed === false);
  for (const row of known.keys()) if (clashing.has(subjectOf(row))) known.delete(row);
  const open = targets.filter((row) => !known.has(row));
  const standing = askAnew(before, open);
  const kept = { leftOut, aside: othersIn(rows, standing) };
  const standingOf = new Map(standing.map((answer) => [answer.origin, answer]));
  /** What was found for a row stays while it is left out, and until there is a newer answer. */
  const found = new Map(
    needing.flatMap((row): [ProposedName, SuggestedName][] => {
      const answer = known.get(row) ?? standingOf.get(row.origin);
      return answer ? [[row, answer]] : [];
    }),
  );
  const namesIn = (answers: ReadonlyMap<ProposedName, SuggestedName>) =>
    [...answers].map(([{ origin }, answer]) => ({ ...answer, origin }));
  if (targets.length === 0) {
    say(needing.length > 0 ? 'LLM 정제 대상이 선택되지 않았습니다.' : 'LLM 정제가 필요한 항목이 없습니다.');
    return { names: namesIn(found), ...kept, completed: true };
  }
  const references = kind.writeReferences(rows.filter(({ isValid }) => isValid));
  const asked = await askInBatches<ProposedName, SuggestedName>(open, {
    ...llm,
    size: BATCH_SIZE,
    system: writeSystem(kind),
    prompt: (batch) => writePrompt(kind, batch, references),
    read: (reply, batch) => readSuggestions(reply, batch, llm.model),
    subjectOf,
    timeoutMs: () => TIMEOUT_MS,
    earlier: { answers: found, isCutShort: false },
    signal,
    onProgress: report,
    onAnswers: (answers, usageInfo) => keep({ names: namesIn(answers), ...kept, usageInfo }),
  });
  // A language model that answers, but has no better name, hasn't failed, unless it was given up.
  const failures = asked.failures.filter((reason) => reason !== NO_NAMES || asked.unsentCount > 0);
  const trouble = describeFailures({ ...asked, failures, failedCount: failures.length }, FAILURE);
  if (trouble && asked.answeredCount === 0 && known.size === 0) {
    throw new UserError(`${FAILURE} ${failures[0]} 이전 결과를 그대로 둡니다.`);
  }
  const names = namesIn(asked.answers);
  const completed = failures.length === 0;
  const { length } = asked.unanswered;
  const keptCount = open.length - asked.answeredCount - length;
  const clashCount = clashesAmong(names).length;
  const done = [
    asked.answeredCount > 0 &&
      `LLM 정제 완료 (${asked.answeredCount}개 처리, 모델: ${llmLabelOf(llm.model)})`,
    asked.answeredCount === 0 && open.length > 0 && '새 LLM 제안이 없습니다.',
    known.size > 0 && `이미 답을 받은 ${known.size}개는 다시 묻지 않았습니다.`,
    known.size > 0 && completed && !llm.skipCache && "모두 물으려면 '캐시사용안함'을 선택해주세요.",
  ];
  const left = [
    trouble,
    keptCount > 0 && `응답이 없는 ${keptCount}개는 이전 제안을 유지합니다.`,
    length > 0 && `응답이 없는 ${length}개는 규칙 정제 결과를 유지합니다.`,
    clashCount > 0 && `이름이 겹치는 제안 ${clashCount}개는 직접 고치거나 다시 실행해주세요.`,
  ];
  say(done.filter(Boolean).join(' '), left.filter(Boolean).join(' '));
  return { names, ...kept, usageInfo: asked.usage, completed };
}
