/*
 * Turns the words of the first two steps into a dictionary and offers it for download.
 * `wordCandidates` works out what can be chosen, and the stored `left` names what the user
 * unticked, so words that turn up later are chosen by default. A changed tick is written to the
 * step's result at once, but the dictionary itself changes only when `buildWordDictionary` runs.
 * The table then shows the built dictionary together with the candidates that it lacks.
 */
import { useMemo } from 'react';
import { ResultFoot } from '@/analysis/results/ResultFoot';
import { ResultView } from '@/analysis/results/ResultView';
import { summarySheet, tableSheet } from '@/analysis/results/resultSheets';
import { SaveButton } from '@/analysis/results/SaveButton';
import { datedName, saveCsv, saveWorkbook } from '@/analysis/results/saveResult';
import { StepHead } from '@/analysis/workflow/StepHead';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { tellUser } from '@/core/bus/tellUser';
import type { ResultColumn } from '@/ui/table/columns';
import { buildWordDictionary, leftOutBy, listWords, noteLeft, wordCandidates } from './buildWordDictionary';
import type { WordCandidateEntry, WordSurvey } from './records';

/**
 * The keys are the CSV header, the columns of the sheet and the format named in the footer. Their
 * order has to match `textsOf`, which gives the values by position.
 */
const WIDTHS = { '논리명(한글)': 20, '물리명(약어)': 15, 영문명: 25, 사용속성명: 60 };
const textsOf = (word: WordCandidateEntry) => [
  word.logicalWord,
  word.physicalWord,
  word.englishWord,
  word.attributes,
];

/** Lets the user choose which words make the dictionary, and shows it. */
export function StepWordCandidateDictionary() {
  const { model, results, result, run, change, outdatedHint } = useStepRun<WordSurvey, 'step3'>();
  const { step1, step2 } = results;
  const candidates = useMemo(() => wordCandidates({ step1, step2 }), [step1, step2]);
  /** All words are chosen but these. */
  const isLeft = useMemo(() => leftOutBy(result?.left), [result]);
  // An empty dictionary counts as not built, so the table falls back to the candidates and the
  // mark for a built dictionary is not shown.
  const built = result?.dictionary.length ? result.dictionary : undefined;
  const rows = useMemo(() => (built ? listWords(built, candidates) : candidates), [built, candidates]);
  // Keeps the built dictionary but marks the step as not completed, because the ticks may no
  // longer agree with it. `noteLeft` stores an unticked word by its id and its word key: with A
  // and B as candidates and just A ticked, both names of B are kept and those of A removed. Names
  // of words that are no candidates at the moment survive.
  const choose = (ticked: ReadonlySet<string>) =>
    change({ dictionary: built ?? [], left: noteLeft(candidates, ticked, result?.left), completed: false });
  const chosen = candidates.filter((word) => !isLeft(word));
  // Either source will do: without listed words, `wordCandidates` falls back to the pieces of the
  // checked terms.
  const hasInput = !!(step2?.words.length || step1?.analysisResults.length);
  const hint = !hasInput && '1단계(대상 확인)를 먼저 완료해주세요';

  const textColumn = (field: Exclude<keyof WordCandidateEntry, 'id' | 'matched'>, header: string) => ({
    key: field,
    header,
    text: (word: WordCandidateEntry) => word[field],
  });
  const columns: ResultColumn<WordCandidateEntry>[] = [
    textColumn('logicalWord', '논리 단어'),
    textColumn('physicalWord', '약어'),
    textColumn('englishWord', '영문명'),
    { ...textColumn('attributes', '사용 속성명'), width: 2 },
  ];

  // Once a dictionary is built, the files hold it and not the current ticks; a changed tick
  // reaches them after the next build.
  const exported = built ?? chosen;
  // The save buttons are disabled only without candidates. With candidates that are all unticked
  // and no dictionary built, there is still nothing to write, and this is where the user learns
  // it.
  const offer = (save: () => Promise<void>) => async () => {
    if (exported.length > 0) await save();
    else tellUser('다운로드할 데이터가 없습니다.', 'warning');
  };
  const saveTable = offer(() =>
    saveCsv(datedName('단어사전', model.modelName), Object.keys(WIDTHS).join(','), exported.map(textsOf)),
  );
  const saveSheets = offer(() =>
    saveWorkbook(datedName('단어사전', model.modelName), [
      summarySheet('단어 사전', { 모델명: model.modelName || '미지정', '총 단어 수': exported.length }),
      tableSheet('단어사전', WIDTHS, exported.map(textsOf)),
    ]),
  );

  return (
    <>
      <StepHead
        runLabel="사전 생성"
        canRun={hasInput}
        hasWork={chosen.length > 0}
        onRun={() => run(buildWordDictionary)}
        hint={hint || outdatedHint}
      >
        <strong>단어 사전</strong>
        <span>총 단어: {candidates.length}개</span>
        <span>선택: {chosen.length}개</span>
        {built && <span className="mark-met">사전 생성됨</span>}
      </StepHead>
      <ResultView
        label="단어 사전"
        rows={rows}
        columns={columns}
        rowKey={({ id }) => id}
        initialSorting={{ key: 'logicalWord', order: 'asc' }}
        ticks={{
          ticked: new Set(chosen.map(({ id }) => id)),
          onTick: choose,
          isLasting: true,
        }}
        isMarked={(word) => !isLeft(word)}
        actions={() => (
          <>
            <SaveButton disabled={candidates.length === 0} onSave={saveTable}>
              CSV
            </SaveButton>
            <SaveButton disabled={candidates.length === 0} onSave={saveSheets}>
              Excel
            </SaveButton>
          </>
        )}
        emptyText={hint || '도출된 단어 후보가 없습니다.'}
      />
      <ResultFoot label="생성일시" timestamp={built && result?.timestamp}>
        <span>모델: {model.modelName || '미지정'}</span>
        <span>출력 형식: {Object.keys(WIDTHS).join(', ')}</span>
      </ResultFoot>
    </>
  );
}
