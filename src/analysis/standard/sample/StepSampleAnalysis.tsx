/*
 * Renders the step that tries the naming criteria on a small sample of attributes. On mounting, a
 * sample is drawn and described without any names, so the table has rows before a language model
 * is asked. A run passes that same sample to the analysis, and its result then takes the place of
 * the waiting rows. The prompt preview comes from the words of the drawn sample, and the CSV from
 * whichever rows are current. If reading the model fails, the reason stands in the empty table
 * instead.
 */
import { useState } from 'react';
import { LlmBar } from '@/analysis/asking/LlmBar';
import { ResultView } from '@/analysis/results/ResultView';
import { SaveButton } from '@/analysis/results/SaveButton';
import { datedName, saveCsv } from '@/analysis/results/saveResult';
import { describeType } from '@/analysis/standard/names/domainName';
import { previewWordPrompt } from '@/analysis/standard/names/wordNames';
import type { AttributeAnalysisResult, SampleStep, StandardAnalysis } from '@/analysis/standard/records';
import {
  ATTRIBUTE_FILTERS,
  describeCount,
  describeModels,
  partMark,
  SAMPLE_COLUMNS,
  stateText,
  toneOfAttribute,
} from '@/analysis/standard/run/attributeColumns';
import { describeAttributes, findOpenWords } from '@/analysis/standard/run/describeTargets';
import { readAnalysis } from '@/analysis/standard/run/readAnalysis';
import { StepHead } from '@/analysis/workflow/StepHead';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { messageFor } from '@/core/support/UserError';
import { Button, Fold } from '@/ui/kit';
import { analyzeSamples, drawSample, sampleKnowledge } from './analyzeSamples';

/**
 * The nine titles must stay in step with the cells that cellsOf returns: they are matched by
 * position alone.
 */
const CSV_HEADER =
  '분해상태,분석상태,엔터티논리명,엔터티물리명,논리명(한글),논리명(영어),물리명,추출단어,설명(원본논리명)';
const PREVIEW_WORDS = 30;

/**
 * The order here is the column order of CSV_HEADER. A cell added or moved in one place must be
 * added or moved in the other.
 */
const cellsOf = (row: AttributeAnalysisResult) => [
  partMark(row),
  stateText(row),
  row.entityLogicalName,
  row.entityPhysicalName,
  row.reconstructedLogicalNameKr,
  row.reconstructedLogicalNameEn,
  row.physicalName,
  row.extractedWords.join(', '),
  row.logicalName,
];

/** Draws the sample once: an edit of the diagram must not change what the user is looking at. */
function drawOnce(modelKey: string) {
  // Reading the model can throw, and this runs while the component renders. Caught here, the error
  // becomes a text to show instead of breaking the whole step.
  try {
    const { targets, criteria, attributeCount } = readAnalysis(modelKey);
    const sample = drawSample(targets);
    const knowledge = sampleKnowledge(criteria);
    // The same sample and knowledge serve both the waiting rows and the open words, so the
    // previewed prompt is about the attributes in the table.
    return {
      sample,
      count: describeCount(targets.length, attributeCount),
      waiting: describeAttributes(sample, knowledge),
      openWords: findOpenWords(sample, knowledge),
    };
  } catch (error) {
    // Only the reason is set in this case. The component therefore falls back on empty lists, and
    // a run gets no sample, which makes analyzeSamples read the model and draw one itself.
    return { reason: messageFor(error, '샘플을 만들지 못했습니다.') };
  }
}

/** Shows on a few attributes what the criteria make of them, before the long run. */
export function StepSampleAnalysis() {
  const { result, results, run, modelKey, goToStep, llm, setLlm, outdatedHint } = useStepRun<
    StandardAnalysis,
    'step2'
  >();
  // The initializer function runs on mounting only. Later renders keep the same sample, and so
  // does a change of modelKey while the component stays mounted.
  const [drawn] = useState(() => drawOnce(modelKey));
  // A stored result wins over the waiting rows, even if it came from a sample drawn earlier.
  // Without a result and without a drawing the table is empty.
  const rows = result?.attributeResults ?? drawn.waiting ?? [];
  // Exports the rows on hand, so a CSV can be saved before any run; its names are then those of
  // the waiting rows.
  const save = () => saveCsv(datedName('sample_analysis'), CSV_HEADER, rows.map(cellsOf));

  return (
    <>
      <StepHead
        runLabel="분석"
        onRun={() => run((job) => analyzeSamples(job, drawn.sample))}
        hint={outdatedHint}
      >
        <strong>샘플 분석</strong>
        {results.step1 && <span>{describeModels(results.step1)}</span>}
        <span>샘플 {rows.length}개</span>
        {drawn.count && <span>{drawn.count}</span>}
        {result && <span className="mark-met">완료 ✓</span>}
        {!result && rows.length > 0 && <span className="mark-unmet">준비됨 (LLM 대기)</span>}
      </StepHead>
      <LlmBar
        llm={llm}
        setLlm={setLlm}
        isNeeded
        usageInfo={result?.usageInfo}
        writePrompt={() => previewWordPrompt(drawn.openWords ?? [], PREVIEW_WORDS)}
        title="샘플 분석 LLM 프롬프트"
        description="물리명 단어 → 논리명(한글/영어) 추론 프롬프트입니다."
      />
      <ResultView
        label="샘플"
        rows={rows}
        columns={SAMPLE_COLUMNS}
        rowKey={({ index }) => String(index)}
        rowHeight={44}
        filters={ATTRIBUTE_FILTERS}
        toneOf={toneOfAttribute}
        actions={() => (
          <SaveButton disabled={rows.length === 0} onSave={save}>
            CSV
          </SaveButton>
        )}
        emptyText={
          results.step1
            ? (drawn.reason ?? '분석 대상 속성이 없습니다.')
            : '샘플 분석 대기 중: Step 1을 완료하면 속성 목록이 표시됩니다.'
        }
      />
      {result && <Previews {...result} />}
      <footer className="criteria-foot">
        <Button size="sm" variant="solid" onClick={() => goToStep('step3')}>
          다음
        </Button>
      </footer>
    </>
  );
}

/**
 * Limits each preview list. With 13 terms, ten are listed and a last item says +3.
 */
const MOST_SHOWN = 10;

/** What the full run would propose, by the sample alone. */
function Previews({ termCandidates, wordCandidates, domainCandidates }: SampleStep) {
  // The titles serve as headings and as React keys, so they must differ from each other. A term
  // without a Korean name shows its original logical name; any text that is still empty is shown
  // as '-'.
  const lists = {
    '용어 (한글/영어/물리명)': termCandidates.map((term) => [
      term.logicalNameKr || term.originalLogicalName,
      term.logicalNameEn,
      term.physicalName,
    ]),
    '단어 (한글/영어/물리명)': wordCandidates.map((word) => [
      word.logicalWordKr,
      word.logicalWordEn,
      word.physicalWord,
    ]),
    '도메인 (도메인명/타입)': domainCandidates.map((domain) => [
      domain.name,
      `${describeType({ dataType: domain.dataType, length: String(domain.length), precision: String(domain.precision) })} (${domain.usageCount})`,
    ]),
  };
  // Counts the whole lists, not just the items that fit under MOST_SHOWN.
  const counts = `용어 ${termCandidates.length} | 단어 ${wordCandidates.length} | 도메인 ${domainCandidates.length}`;
  return (
    <Fold isInner startsOpen title={`사전 미리보기 (샘플 기반, 후보 아님) ${counts}`}>
      <div className="sample-previews">
        {Object.entries(lists).map(([title, rows]) => (
          <section key={title}>
            <strong>{title}</strong>{' '}
            <ul>
              {rows.slice(0, MOST_SHOWN).map((texts) => (
                <li key={texts.join()}>{texts.map((text) => text || '-').join(' / ')}</li>
              ))}
              {rows.length > MOST_SHOWN && <li>+{rows.length - MOST_SHOWN}</li>}
            </ul>
          </section>
        ))}
      </div>
    </Fold>
  );
}
