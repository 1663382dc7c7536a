/*
 * Lets the user choose a source of terms, starts the check and shows how far known words explain
 * each term. `termSourcesOf` gathers the possible sources from the current model and the store,
 * and `SourceChooser` edits the choice among them. The choice is saved in the result of `step1`
 * beside the rows of the last check, so it can be newer than those rows. The filters, the coverage
 * figure and the CSV file are based on the stored rows.
 */
import { useMemo } from 'react';
import { ResultView } from '@/analysis/results/ResultView';
import { SaveButton } from '@/analysis/results/SaveButton';
import { datedName, saveCsv } from '@/analysis/results/saveResult';
import { StepHead } from '@/analysis/workflow/StepHead';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { useAppSelector } from '@/core/state/store';
import type { ResultColumn } from '@/ui/table/columns';
import { TwoLines } from '@/ui/table/TwoLines';
import type { TargetChoice, WordSurvey, WordTargetRow } from './records';
import { SourceChooser } from './SourceChooser';
import { termSourcesOf, usualChoice } from './termSources';

/**
 * Shared, so that `completeCount` is not worked out again on each render while there is no result.
 */
const NO_ROWS: WordTargetRow[] = [];
/**
 * Two groups for three states: '부분' and '미분해' both fall under 미완전. The coverage below uses the
 * first filter too, so figure and filter cannot disagree.
 */
const FILTERS = {
  완전: ({ state }: WordTargetRow) => state === '완전',
  미완전: ({ state }: WordTargetRow) => state !== '완전',
};
/**
 * Needs an entry for each state that a row can have, as the state cell looks up its class here.
 */
const MARKS = { 완전: 'mark-met', 부분: 'mark-partial', 미분해: 'mark-unmet' };

const COLUMNS: ResultColumn<WordTargetRow>[] = [
  {
    key: 'termName',
    header: '용어명',
    cell: (row) => <TwoLines top={row.termName} bottom={row.source} />,
    text: (row) => row.termName,
  },
  { key: 'termPhysical', header: '물리명', text: (row) => row.termPhysical },
  {
    key: 'decomposition',
    header: '분해 결과',
    text: (row) => row.decompositionString,
    // Draws the same notation as the text above, with a style for each part: a known 고객 followed
    // by an unknown XYZ reads `고객 + [XYZ]`.
    cell: (row) => (
      <>
        {row.decomposition.map(({ word, matched }, i) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the parts of a term never move
          <span key={i}>
            {i > 0 && ' + '}
            <span className={matched ? 'term-part' : 'term-part-unknown'}>
              {matched ? word : `[${word}]`}
            </span>
          </span>
        ))}
      </>
    ),
    width: 2,
  },
  { key: 'physicalDecomposition', header: '물리명 분해', cell: (row) => row.physicalDecomposition || '-' },
  {
    key: 'state',
    header: '상태',
    cell: ({ state }) => <span className={MARKS[state]}>{state}</span>,
    // Complete terms get 1 and the others 0, so '부분' and '미분해' are equal by this value.
    value: ({ state }) => (state === '완전' ? 1 : 0),
    width: '0 0 5.5rem',
  },
];

/** Shows which terms are made of known words, and which pieces are still unknown. */
export function StepWordTargetCheck() {
  const { model, result, run, note } = useStepRun<WordSurvey, 'step1'>();
  const standardTerms = useAppSelector((state) => state.base.common.dictionary.terms);
  const openModels = useAppSelector((state) => state.base.common.multiModelData);
  const termRecords = useAppSelector((state) => state.base.daExtension.termCandidateWorkflow);
  const sources = useMemo(
    () => termSourcesOf(model, standardTerms, termRecords, openModels),
    [model, standardTerms, termRecords, openModels],
  );
  // The usual choice stands in until the user makes one, and it is not stored by being shown.
  const choice = result?.choice ?? usualChoice(sources);
  // Stores the choice without touching the rows of an earlier check. Before the first check it has
  // to create a result, with empty rows and not completed.
  const choose = (next: TargetChoice) =>
    note({ ...(result ?? { analysisResults: [], existingWordCount: 0, completed: false }), choice: next });

  // A result alone does not prove a check, since choosing a source creates one as well.
  // `analysisSource` is missing from that one, so the figures stay hidden and saving stays
  // disabled.
  const isChecked = !!result?.analysisSource;
  const rows = result?.analysisResults ?? NO_ROWS;
  const completeCount = useMemo(() => rows.filter(FILTERS.완전).length, [rows]);
  // Rounded to whole percent: 2 complete terms of 3 give 67. The test for rows avoids dividing
  // zero by zero, which would show NaN.
  const coverage = rows.length > 0 ? Math.round((completeCount / rows.length) * 100) : 0;

  const save = () =>
    saveCsv(
      datedName('대상조사', model.modelName),
      '용어명,물리명,출처,분해상태,분해결과,물리명분해,미매칭단어',
      rows.map((row) => [
        row.termName,
        row.termPhysical,
        row.source,
        row.state,
        row.decompositionString,
        row.physicalDecomposition,
        row.unmatchedWords.join(', '),
      ]),
    );

  return (
    <>
      <SourceChooser sources={sources} choice={choice} onChange={choose} />
      <StepHead runLabel="실행" onRun={() => run()}>
        조사 대상 용어에서 단어 후보를 추출합니다.
      </StepHead>
      <ResultView
        label="조사 대상 용어"
        rows={rows}
        columns={COLUMNS}
        rowKey={(row) => row.id}
        rowHeight={48}
        filters={FILTERS}
        initialSorting={{ key: 'termName', order: 'asc' }}
        figures={
          isChecked && (
            <>
              <span>전체 {rows.length}개</span>
              <span>충족률: {coverage}%</span>
              {result.existingWordCount > 0 && <span>(단어 후보 {result.existingWordCount}개 참조)</span>}
            </>
          )
        }
        actions={() => (
          <SaveButton disabled={!isChecked} onSave={save}>
            CSV
          </SaveButton>
        )}
        emptyText="조사를 실행하여 결과를 확인하세요"
      />
    </>
  );
}
