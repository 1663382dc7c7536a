/*
 * Defines an analysis of three steps that feed one another: entity names are collected, translated
 * by a language model and joined into lines. Each step has a `run` that returns its result and a
 * screen that reads it through useStepRun; later steps find the earlier results in `results`,
 * under the name of the step. A missing earlier result counts as empty, so the code that reads it
 * needs no check of its own.
 */
import { useState } from 'react';
import { askInBatches } from '@/analysis/asking/askInBatches';
import { LlmBar } from '@/analysis/asking/LlmBar';
import { readReplyJson } from '@/analysis/asking/readReplyJson';
import type { LLMUsageInfo } from '@/analysis/asking/usage';
import { defineWorkflow, type StepJob } from '@/analysis/workflow/defineWorkflow';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { UserError } from '@/core/support/UserError';
import { extractEntitiesWithAttributes } from '@/model/attributes/extractEntitiesWithAttributes';
import { Button, Input } from '@/ui/kit';

interface Results {
  step1: { names: string[] };
  step2: { english: Record<string, string>; usageInfo?: LLMUsageInfo };
  step3: { lines: string[] };
}

function collectNames({ targetModels, say }: StepJob<Results>) {
  const names = targetModels
    .flatMap((model) => extractEntitiesWithAttributes(model))
    .map(({ entityName }) => entityName);
  // An empty list stops the step here, so a stored step1 result has at least one name.
  if (names.length === 0) throw new UserError('조사할 엔터티가 없습니다.');
  say(`${names.length}개 이름을 찾았습니다.`);
  return { names };
}

const askFor = (names: string[]) => `영어 이름: ${names.join(', ')}`;

/**
 * With a `question`, a prompt from the LlmBar, the names are left out: one placeholder item is
 * sent, and the question is its whole prompt. Without one, the names of step1 go out in batches of
 * two.
 */
async function translate({ results, llm, signal, report, say }: StepJob<Results>, question?: string) {
  const { answers, failures, usage } = await askInBatches(
    question ? ['질문'] : (results.step1?.names ?? []),
    {
      ...llm,
      size: 2,
      prompt: (names) => question ?? askFor(names),
      read: (reply) => readReplyJson(reply, 'list').map(String),
      timeoutMs: () => 60_000,
      signal,
      onProgress: report,
    },
  );
  // The step fails only if nothing at all was answered, with the first failure as its message.
  // Otherwise the answers that did arrive are kept.
  if (answers.size === 0) throw new UserError(failures[0]);
  say(`${answers.size}개 이름을 번역했습니다.`);
  return { english: Object.fromEntries(answers), usageInfo: usage };
}

/**
 * The search narrows only what is shown; the result of the step keeps all names. Before the first
 * run there is no result and the list is empty.
 */
function Names() {
  const { result, run } = useStepRun<Results, 'step1'>();
  const [search, setSearch] = useState('');
  return (
    <>
      <div className="flex gap-2">
        <Button size="sm" variant="solid" onClick={() => run()}>
          이름 모으기
        </Button>
        <Input
          size="sm"
          placeholder="검색..."
          value={search}
          onChange={({ target }) => setSearch(target.value)}
        />
      </div>
      <ul>
        {result?.names
          .filter((name) => name.includes(search))
          .map((name) => (
            <li key={name}>{name}</li>
          ))}
      </ul>
    </>
  );
}

/**
 * Editing a translation replaces the step's result with a copy in which that one name has changed,
 * so step3 works with the corrected word.
 */
function Translation() {
  const { result, results, canRun, run, change, llm, setLlm } = useStepRun<Results, 'step2'>();
  const names = results.step1?.names ?? [];
  return (
    <>
      <LlmBar
        llm={llm}
        setLlm={setLlm}
        usageInfo={result?.usageInfo}
        writePrompt={() => ({
          prompt: askFor(names.slice(0, 2)),
          totalItems: names.length,
          previewItems: 2,
        })}
        onRun={(prompt) => run((job) => translate(job, prompt))}
      />
      <Button size="sm" className="self-start" disabled={!canRun} onClick={() => run()}>
        번역
      </Button>
      {Object.entries(result?.english ?? {}).map(([name, english]) => (
        <div key={name} className="flex items-center gap-2">
          {name}
          <Input
            aria-label={name}
            size="sm"
            value={english}
            onChange={({ target }) =>
              result && change({ ...result, english: { ...result.english, [name]: target.value } })
            }
          />
        </div>
      ))}
    </>
  );
}

function Summary() {
  const { result, goToStep } = useStepRun<Results, 'step3'>();
  return (
    <>
      {result?.lines.map((line) => (
        <p key={line}>{line}</p>
      ))}
      <Button size="sm" className="self-start" onClick={() => goToStep('step1')}>
        처음으로
      </Button>
    </>
  );
}

/** A small analysis to try the window of all analyses with. */
export const threeSteps = defineWorkflow<Results>({
  records: 'termCandidateWorkflow',
  eventPrefix: 'TERM_WORKFLOW',
  title: '이름 번역',
  keptFor: 'model',
  hasScope: true,
  modelConfigTab: 'term',
  steps: {
    step1: { label: '1. 이름', screen: Names, run: collectNames },
    step2: { label: '2. 번역', screen: Translation, run: translate, busyText: '번역 중...' },
    step3: {
      label: '3. 요약',
      screen: Summary,
      // Each pair of name and translation becomes one line: { 고객: 'Customer' } gives '고객 →
      // Customer'.
      run: ({ results }) => ({
        lines: Object.entries(results.step2?.english ?? {}).map((pair) => pair.join(' → ')),
      }),
    },
  },
});
