/*
 * Runs the third step of the standard analysis and shows its outcome. Before there is a result,
 * the table lists the attributes waiting in the open models; afterwards it lists the analysed
 * ones. A result comes from a run or from an uploaded workbook, which passes through a dialog
 * before it is stored with `change`. The stored result then feeds the figures, the history, the
 * downloads and the way to step 4.
 */
import { Upload } from 'lucide-react';
import { useDeferredValue, useEffect, useMemo, useRef, useState } from 'react';
import { LlmBar } from '@/analysis/asking/LlmBar';
import { ResultView } from '@/analysis/results/ResultView';
import { SaveButton } from '@/analysis/results/SaveButton';
import { datedName, saveCsv, saveWorkbook } from '@/analysis/results/saveResult';
import { DictionarySizes } from '@/analysis/standard/dictionary/DictionarySizes';
import { buildDomainName } from '@/analysis/standard/names/domainName';
import { previewWordPrompt } from '@/analysis/standard/names/wordNames';
import type { AttributeAnalysisResult, FullRunResult, StandardAnalysis } from '@/analysis/standard/records';
import { StepHead } from '@/analysis/workflow/StepHead';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { tellUser } from '@/core/bus/tellUser';
import { pickFile } from '@/core/host/pickFile';
import { useAppSelector } from '@/core/state/store';
import { tellAbout } from '@/core/state/tellAbout';
import { logError } from '@/core/support/logging';
import { messageFor } from '@/core/support/UserError';
import { openWorkbook } from '@/exchange/worker/openWorkbook';
import { Button, Checkbox } from '@/ui/kit';
import {
  ATTRIBUTE_COLUMNS,
  ATTRIBUTE_FILTERS,
  describeCount,
  describeModels,
  partMark,
  toneOfAttribute,
} from './attributeColumns';
import { areAnalysed } from './collectTargets';
import { describeAttributes, findOpenWords } from './describeTargets';
import { RestoreDialog } from './RestoreDialog';
import { RunFigures, RunHistory } from './RunHistory';
import { knownWords, readAnalysis } from './readAnalysis';
import { type ParsedAnalysis, readAnalysisWorkbook } from './readAnalysisWorkbook';
import { runFullAnalysis, WORDS_PER_REQUEST } from './runFullAnalysis';
import { toAnalysisSheets } from './toAnalysisSheets';

/**
 * Ten headings in the order of the cells below; a column has to be added or moved in both places.
 */
const CSV_HEADER =
  '상태,모델명,엔터티논리명,엔터티물리명,논리명(한글),논리명(영어),물리명,추출단어,도메인,설명(원본논리명)';

/**
 * The row carries its own type and limits, so it can be passed as it is to build the domain name.
 */
const cellsOf = (row: AttributeAnalysisResult) => [
  partMark(row),
  row.modelName,
  row.entityLogicalName,
  row.entityPhysicalName,
  row.reconstructedLogicalNameKr,
  row.reconstructedLogicalNameEn,
  row.physicalName,
  row.extractedWords.join(', '),
  buildDomainName(row),
  row.logicalName,
];

/** What there is to do, by the models as they are. */
function readWaiting(modelKey: string, hasResult: boolean) {
  try {
    const { targets, attributeCount, ...analysis } = readAnalysis(modelKey);
    // The rows are described without any names, as nothing has been asked yet. Once there is a
    // result they aren't shown, so that work is spared.
    return {
      targets,
      count: describeCount(targets.length, attributeCount),
      rows: hasResult ? [] : describeAttributes(targets, { ...analysis, names: new Map() }),
    };
  } catch (error) {
    // A failure while rendering must not take the step down: the message becomes the empty text of
    // the table, and targets and count stay undefined.
    return { rows: [], reason: messageFor(error, '분석 대상을 읽지 못했습니다.') };
  }
}

/** The first question of a run that begins now. */
function previewRun(modelKey: string, results: Partial<StandardAnalysis>) {
  try {
    const { targets, corrections, ...analysis } = readAnalysis(modelKey);
    // Corrections come last, so they win over a known name for the same word.
    const names = new Map([...knownWords(results), ...corrections]);
    // Gives undefined, after telling the user, when no word is left to ask about.
    return previewWordPrompt(findOpenWords(targets, { ...analysis, names }), WORDS_PER_REQUEST);
  } catch (error) {
    tellUser(messageFor(error, '분석 대상을 읽지 못했습니다.'), 'warning');
    return undefined;
  }
}

/** Runs over all attributes, and shows how far that is and what came of it. */
export function StepFullRun() {
  const { result, results, run, change, model, modelKey, goToStep, llm, setLlm, outdatedHint } = useStepRun<
    StandardAnalysis,
    'step3'
  >();
  // Edits in the diagram are drawn first: there may be tens of thousands of attributes to look through.
  const openModels = useDeferredValue(useAppSelector(({ base }) => base.common.multiModelData));
  // A boolean, so that the models are read again when a result appears or goes, but not each time
  // a pass replaces it.
  const hasResult = !!result;
  // biome-ignore lint/correctness/useExhaustiveDependencies: it reads the models out of the store
  const waiting = useMemo(() => readWaiting(modelKey, hasResult), [modelKey, hasResult, openModels]);
  // Kept from the first render on purpose: the history compares against it to see whether passes
  // were added while the step is open.
  const [formerCount] = useState(result?.executionHistory.length);
  const [isSingleRange, setIsSingleRange] = useState(false);
  const [parsed, setParsed] = useState<ParsedAnalysis>();
  const [isReading, setIsReading] = useState(false);
  // A ref, because an upload that is still waiting must see the present value and not the one from
  // the render it began in.
  const isOnShow = useRef(false);
  useEffect(() => {
    isOnShow.current = true;
    return () => {
      isOnShow.current = false;
    };
  }, []);
  const criteria = results.step1?.analysisCriteria;
  // Besides the stored flag, the targets as they are now must count as analysed, so a finished run
  // can lose its mark when the models change. A result without the flag isn't held back by it.
  const isComplete = useMemo(
    () =>
      !!result && result.completed !== false && areAnalysed(waiting.targets ?? [], result.attributeResults),
    [result, waiting],
  );

  // Reads a workbook and opens the dialog with it; the present result stays untouched until the
  // user confirms. Cancelling the file choice ends it before the loading state is set.
  const upload = async () => {
    const file = await pickFile('.xlsx');
    if (!file) return;
    setIsReading(true);
    try {
      setParsed(readAnalysisWorkbook(await openWorkbook(file)));
      // Once the step has been left, there is no dialog to show the parsed workbook in, so the
      // user is told that nothing was restored.
      if (!isOnShow.current) {
        tellAbout(model, '전체 실행 화면을 벗어나 분석 결과를 복원하지 않았습니다.', 'warning');
      }
    } catch (error) {
      logError('파일 업로드 오류:', error);
      // The browser itself fails on a file that has gone, or that it may not read.
      const reason =
        error instanceof DOMException
          ? '파일 읽기 실패'
          : `파일 파싱 실패: ${messageFor(error, '파일을 읽을 수 없습니다.')}`;
      tellAbout(model, `파일 업로드 실패: ${reason}`, 'warning');
    }
    // Reached after success and failure alike, as the catch above doesn't throw on.
    setIsReading(false);
  };
  const restore = ({ result: restored }: ParsedAnalysis) => {
    setParsed(undefined);
    // The history is that of the present result, not the one in the workbook; without a present
    // result it starts empty.
    change({ ...restored, executionHistory: result?.executionHistory ?? [] });
    // With 100 of 250 analysed, the message says that a further run can take the rest; with equal
    // counts it just reports success.
    const { analyzedAttributeCount: count, totalAttributes: total } = restored;
    tellUser(
      count >= total
        ? '분석 결과를 복원했습니다.'
        : `복원 완료: ${count}/${total}개 속성 분석됨. "실행" 버튼으로 나머지를 분석할 수 있습니다.`,
    );
  };
  // Takes the result first and returns the click handler, so the buttons can be given a result
  // that is known to exist.
  const save = (found: FullRunResult) => () =>
    saveCsv(datedName('full_analysis'), CSV_HEADER, found.attributeResults.map(cellsOf));
  const saveAll = (found: FullRunResult) => () =>
    saveWorkbook(datedName('standard_analysis_results'), toAnalysisSheets(found, modelKey));

  // Unset options give false or undefined and are filtered out; the head leaves the line out when
  // nothing remains.
  const known = [criteria?.useExistingWordDict && '단어', criteria?.useExistingTermDict && '용어'].filter(
    Boolean,
  );
  // The dialog is rendered throughout and shows nothing until a workbook is parsed. Stored rows
  // take precedence over waiting ones, even when the stored list is empty.
  return (
    <>
      <StepHead
        runLabel={isSingleRange ? `실행 (${WORDS_PER_REQUEST}개)` : '전체 실행'}
        onRun={() => run((job) => runFullAnalysis(job, isSingleRange))}
        hint={outdatedHint}
      >
        <strong>전체 실행</strong>
        {results.step1 && <span>{describeModels(results.step1)}</span>}
        {waiting.count && <span>{waiting.count}</span>}
        {known.length > 0 && <span>기존 사전 활용: {known.join(', ')}</span>}
        {isComplete && <span className="mark-met">완료 ✓</span>}
        <Checkbox checked={isSingleRange} onChange={setIsSingleRange}>
          1회 범위만
        </Checkbox>
      </StepHead>
      <LlmBar
        title="전체 실행 LLM 프롬프트"
        description={`물리명 단어 → 논리명(한글/영어) 추론 프롬프트입니다. ${WORDS_PER_REQUEST}개 단어씩 요청됩니다.`}
        llm={llm}
        setLlm={setLlm}
        isNeeded
        usageInfo={result?.usageInfo}
        writePrompt={() => previewRun(modelKey, results)}
      />
      {result && result.executionHistory.length > 0 && (
        <RunHistory records={result.executionHistory} formerCount={formerCount} />
      )}
      <ResultView
        label="속성"
        rows={result?.attributeResults ?? waiting.rows}
        columns={ATTRIBUTE_COLUMNS}
        rowKey={({ index }) => String(index)}
        rowHeight={44}
        filters={ATTRIBUTE_FILTERS}
        toneOf={toneOfAttribute}
        figures={
          result ? (
            <RunFigures {...result} />
          ) : (
            <span>전체 실행 대기 중: LLM 요청은 {WORDS_PER_REQUEST}개 단어씩 처리됩니다.</span>
          )
        }
        emptyText={waiting.reason ?? '분석 대상 속성이 없습니다.'}
      />
      <footer className="criteria-foot">
        <Button
          size="xs"
          icon={<Upload />}
          loading={isReading}
          title="이전에 다운로드한 분석 결과를 업로드하여 복원"
          onClick={() => void upload()}
        >
          결과 업로드
        </Button>
        {result && <SaveButton onSave={saveAll(result)}>전체 결과</SaveButton>}
        {result && <SaveButton onSave={save(result)}>CSV</SaveButton>}
        {result && <DictionarySizes modelKey={modelKey} label="누적 사전:" />}
        <Button
          size="sm"
          variant="solid"
          className="ms-auto"
          disabled={!result}
          onClick={() => goToStep('step4')}
        >
          다음
        </Button>
      </footer>
      <RestoreDialog
        parsed={parsed}
        modelKey={modelKey}
        onRestore={restore}
        onClose={() => setParsed(undefined)}
      />
    </>
  );
}
