/*
 * Has the language model suggest names for the rows of step 2 that count as targets, and lets the
 * user apply or ignore each suggestion. What can be asked is worked out from step 2, while the
 * table and its figures show the step's own stored result, so the two target counts can differ. A
 * run starts either from the step head or from the settings bar, which passes a prompt along. Each
 * decision goes through applySuggestion and is written back into the result by apply.
 */
import { Check, ChevronDown, ChevronRight, X } from 'lucide-react';
import { useMemo, useState } from 'react';
import { LlmBar } from '@/analysis/asking/LlmBar';
import { llmLabelOf } from '@/analysis/asking/llmModels';
import { noteCorrections } from '@/analysis/results/corrections';
import { ResultFoot } from '@/analysis/results/ResultFoot';
import { ResultView } from '@/analysis/results/ResultView';
import { SaveButton } from '@/analysis/results/SaveButton';
import { datedName, saveCsv } from '@/analysis/results/saveResult';
import { StepHead } from '@/analysis/workflow/StepHead';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { groupBy } from '@/model/records/groupBy';
import { Button } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import { TwoLines } from '@/ui/table/TwoLines';
import { originColumns, originOf } from './columns';
import { replaceRow } from './judgement';
import type { SuggestedRow, TermSurvey } from './records';
import { buildTermRefinePreviewPrompt, buildTermRefinePrompt, PREVIEWED_ROWS } from './refinePrompts';
import {
  applySuggestion,
  isLeftOut,
  isLlmTarget,
  isUnanswered,
  refineTermsWithLlm,
  subjectOf,
} from './refineTermsWithLlm';

/**
 * One shared array, so that rows keeps its identity between renders without a result and the
 * counts aren't worked out again each time.
 */
const NO_ROWS: SuggestedRow[] = [];
const FILTERS = { 'LLM 대상만': (row: SuggestedRow) => row.llmSuggestion !== null };

const CSV_HEADER =
  '모델명,테이블논리명,테이블물리명,속성논리명,속성물리명,2차정제논리명,2차정제물리명,LLM대상,LLM적용,신뢰도';

/**
 * A missing suggestion and a confidence of 0 both give 0, so the two can't be told apart in the
 * column or the export.
 */
const confidenceOf = ({ llmSuggestion }: SuggestedRow) => llmSuggestion?.confidence ?? 0;
/**
 * A confidence of 0.876 becomes 88%. Zero is shown as a dash, but a tiny value such as 0.004 is
 * rounded to 0%.
 */
const percentOf = (row: SuggestedRow) =>
  confidenceOf(row) === 0 ? '-' : `${Math.round(confidenceOf(row) * 100)}%`;

/**
 * The lower bounds belong to the higher level: 0.8 is high, 0.5 is middle and 0.49 is low. A row
 * without a suggestion counts as 0 and so gets the low class.
 */
function levelOf(row: SuggestedRow): string {
  const confidence = confidenceOf(row);
  if (confidence >= 0.8) return 'confidence-high';
  return confidence >= 0.5 ? 'confidence-middle' : 'confidence-low';
}

/** Lets the language model find names where the rules could not, and the user decide on each. */
export function StepTermLlmRefine() {
  const step = useStepRun<TermSurvey, 'step3'>();
  const { model, results, result, canRun, hint, run, change, llm, setLlm } = step;
  const [isUnfolded, setIsUnfolded] = useState(true);
  // Undefined until step 2 has a result; targets and leftOutCount then fall back to an empty list
  // and 0.
  const ruled = results.step2?.attributeRows;
  const targets = useMemo(() => ruled?.filter(isLlmTarget) ?? [], [ruled]);
  const leftOutCount = useMemo(() => ruled?.filter(isLeftOut).length ?? 0, [ruled]);
  const rows = result?.attributeRows ?? NO_ROWS;
  // Counted from the stored result, so applying or ignoring a suggestion changes the applied
  // figure but leaves the number of targets to the suggestions that exist.
  const counts = useMemo(
    () => ({
      targets: rows.filter((row) => row.llmSuggestion).length,
      applied: rows.filter((row) => row.llmApplied).length,
      unanswered: rows.filter(isUnanswered).length,
    }),
    [rows],
  );

  // Shown when the last run is explicitly marked as not completed and rows are still unanswered;
  // otherwise the expression is false. The general hint comes first where both exist.
  const restHint =
    result?.completed === false &&
    counts.unanswered > 0 &&
    `지난 실행에서 답이 없던 ${counts.unanswered}개만 다시 묻습니다`;

  // Ignored while there is no result. The spread keeps the model, the token usage and the
  // completed flag of the run when just the rows change.
  const apply = (next: SuggestedRow[]) =>
    result && change({ ...result, attributeRows: noteCorrections(rows, next) });
  // Ignoring takes the same path as applying, with false, so a decision can be turned round later
  // without asking the model again.
  const decide = (row: SuggestedRow, isApplied: boolean) =>
    apply(replaceRow(rows, row, applySuggestion(row, isApplied)));
  // Rows without a suggestion pass through as the same objects, since there is nothing to apply to
  // them.
  const decideAll = (isApplied: boolean) =>
    apply(rows.map((row) => (row.llmSuggestion ? applySuggestion(row, isApplied) : row)));

  const columns: ResultColumn<SuggestedRow>[] = [
    ...originColumns<SuggestedRow>(false, '테이블(논리/물리)', '속성(논리/물리)'),
    {
      key: 'llmRefinedLogicalName',
      header: '2차정제(논리)',
      // The model's reasoning goes on a second line when there is one. Otherwise the name stands
      // alone, or a dash if it is empty.
      cell: (row) =>
        row.llmSuggestion?.reasoning ? (
          <TwoLines top={row.llmRefinedLogicalName} bottom={row.llmSuggestion.reasoning} />
        ) : (
          row.llmRefinedLogicalName || '-'
        ),
      text: (row) => row.llmRefinedLogicalName,
      width: 1.5,
    },
    {
      key: 'llmRefinedPhysicalName',
      header: '2차정제(물리)',
      text: (row) => row.llmRefinedPhysicalName,
    },
    {
      key: 'confidence',
      header: '신뢰도',
      // The cell shows a rounded percentage, while the value below keeps the unrounded number.
      cell: (row) => <span className={levelOf(row)}>{percentOf(row)}</span>,
      value: confidenceOf,
      width: '0 0 5.5rem',
    },
    {
      key: 'applied',
      header: 'LLM적용',
      // Both buttons reflect the single flag llmApplied, so exactly one of them is pressed. A
      // suggestion that isn't applied therefore shows as ignored, whether or not the user has
      // touched it.
      cell: (row) =>
        row.llmSuggestion ? (
          <span className="result-tools">
            <Button
              size="xs"
              variant="plain"
              title="적용"
              icon={<Check />}
              active={row.llmApplied}
              aria-pressed={row.llmApplied}
              onClick={() => decide(row, true)}
            />
            <Button
              size="xs"
              variant="plain"
              title="무시"
              icon={<X />}
              active={!row.llmApplied}
              aria-pressed={!row.llmApplied}
              onClick={() => decide(row, false)}
            />
          </span>
        ) : (
          '-'
        ),
      width: '0 0 5.5rem',
    },
    {
      key: 'result',
      header: '결과',
      // One of three grounds is enough for the check mark, so a row can keep it after its
      // suggestion is ignored if it met the criteria or was refined anyway.
      cell: (row) =>
        row.meetsTermCriteria || row.wasRefined || row.llmApplied ? (
          <Check size={16} className="mark-met" aria-label="충족" />
        ) : (
          '-'
        ),
      width: '0 0 4rem',
    },
  ];

  // The ten cells follow CSV_HEADER: five from originOf and five listed here. The confidence is
  // written as shown in the table, with a percent sign or a dash.
  const save = () =>
    saveCsv(
      datedName('용어후보_2차정제', model.modelName),
      CSV_HEADER,
      rows.map((row) => [
        ...originOf(row),
        row.llmRefinedLogicalName,
        row.llmRefinedPhysicalName,
        row.llmSuggestion ? 'Y' : 'N',
        row.llmApplied ? 'Y' : 'N',
        percentOf(row),
      ]),
    );

  const writePrompt = () => {
    // Rows with the same subject are asked about once, represented by the first row of their
    // group. Five targets with two subjects give two items here, while the run button still says
    // five, as it counts rows.
    const asked = [...groupBy(targets, subjectOf).values()].map(([row]) => row);
    return {
      prompt: buildTermRefinePreviewPrompt(asked),
      // Passed as a function so that the complete prompt is put together when it is called, not
      // each time a preview is written.
      fullPrompt: () => buildTermRefinePrompt(asked),
      totalItems: asked.length,
      previewItems: Math.min(PREVIEWED_ROWS, asked.length),
    };
  };

  // The head's button needs at least one target and the model switched on. A run from the bar
  // hands its prompt to refineTermsWithLlm, while the head calls run without a job of its own.
  // Without targets the bar gets no prompt writer. Rows are toned by their decision, and those
  // without a suggestion stay neutral.
  return (
    <>
      <StepHead
        runLabel={`LLM 분석 (${targets.length}개)`}
        canRun={canRun}
        hasWork={targets.length > 0 && llm.useLLM}
        onRun={() => run()}
        hint={hint || restHint}
      >
        <Button
          size="sm"
          variant="plain"
          className="-ms-3"
          icon={isUnfolded ? <ChevronDown /> : <ChevronRight />}
          aria-expanded={isUnfolded}
          onClick={() => setIsUnfolded(!isUnfolded)}
        >
          LLM 설정
        </Button>
      </StepHead>
      {isUnfolded && (
        <LlmBar
          llm={llm}
          setLlm={setLlm}
          usageInfo={result?.usageInfo}
          writePrompt={targets.length > 0 ? writePrompt : undefined}
          onRun={(prompt) => run((job) => refineTermsWithLlm(job, prompt))}
        >
          <span>LLM 대상: {targets.length}개 (1차 정제 후 기준 미충족 항목)</span>
          {leftOutCount > 0 && (
            <span>제외: {leftOutCount}개 (이름이 없거나 한 글자, 또는 같은 용어에 물리명 있음)</span>
          )}
        </LlmBar>
      )}
      <ResultView
        label="언어 모델이 정제한 용어"
        rows={rows}
        columns={columns}
        rowKey={(row) => row.id}
        rowHeight={48}
        filters={FILTERS}
        initialSorting={{ key: 'entityLogicalName', order: 'asc' }}
        toneOf={(row) => (row.llmSuggestion ? (row.llmApplied ? 'good' : 'bad') : undefined)}
        figures={
          result && (
            <>
              <span>총 {rows.length}개</span>
              <span>LLM 대상: {counts.targets}</span>
              <span>적용: {counts.applied}</span>
              {counts.targets > 0 && (
                <span>
                  <Button size="xs" onClick={() => decideAll(true)}>
                    전체 적용
                  </Button>{' '}
                  <Button size="xs" onClick={() => decideAll(false)}>
                    전체 취소
                  </Button>
                </span>
              )}
            </>
          )
        }
        actions={() => (
          <SaveButton disabled={!result} onSave={save}>
            CSV
          </SaveButton>
        )}
        emptyText={hint || 'LLM 분석을 실행해주세요'}
      />
      {result && (
        <ResultFoot label="분석일시" timestamp={result.timestamp}>
          <span>LLM 모델: {llmLabelOf(result.llmModel)}</span>
          {result.usageInfo && <span>토큰: {result.usageInfo.totalTokens.toLocaleString()}</span>}
        </ResultFoot>
      )}
    </>
  );
}
