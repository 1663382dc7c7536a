/*
 * Shows the terms drawn from the attributes in step 1 and lets the user rename them or turn their
 * judgement. Rows come from the stored result, and corrections are written back into it through
 * apply, which notes them against the rows on screen. The result present when the component mounts
 * is remembered, and marks of manual changes in it are dropped for display. Marks set after that
 * stay visible, because the first correction puts a new result object in place.
 */
import { useMemo, useState } from 'react';
import { noteCorrections } from '@/analysis/results/corrections';
import { ResultFoot } from '@/analysis/results/ResultFoot';
import { ResultView } from '@/analysis/results/ResultView';
import { SaveButton } from '@/analysis/results/SaveButton';
import { datedName, saveCsv } from '@/analysis/results/saveResult';
import { useRowEditor } from '@/analysis/results/useRowEditor';
import { StepHead } from '@/analysis/workflow/StepHead';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { tellUser } from '@/core/bus/tellUser';
import type { ResultColumn } from '@/ui/table/columns';
import { MARK_WIDTH, nameColumns, originColumns, originOf, rowKey } from './columns';
import { judgementOf, replaceRow } from './judgement';
import type { TermCandidateRow, TermSurvey } from './records';
import { DRAFT } from './termSteps';
import { useJudging } from './useJudging';

const judgement = judgementOf(DRAFT);

const NO_ROWS: TermCandidateRow[] = [];
/**
 * The two filters are complements: each row falls under exactly one of them.
 */
const FILTERS = {
  기준충족: (row: TermCandidateRow) => row.meetsTermCriteria,
  미충족: (row: TermCandidateRow) => !row.meetsTermCriteria,
};

/** Rows that were corrected in an earlier visit lose their mark: what they say counts as the draft's own. */
const withoutMarks = (row: TermCandidateRow): TermCandidateRow =>
  row.manuallyModified ? { ...row, manuallyModified: false, originalMeetsTermCriteria: undefined } : row;

/** Counts pairs of names without joining them: it happens at each press on a mark. */
function countTerms(rows: TermCandidateRow[]): number {
  // Maps a logical name to the physical names already seen with it. The pairs (A, X), (A, X), (A,
  // Y) leave one key with two physical names and count as 2.
  const terms = new Map<string, Set<string>>();
  let count = 0;
  for (const { termLogicalName, termPhysicalName } of rows) {
    const known = terms.get(termLogicalName);
    // A pair seen before adds nothing; a known logical name with a new physical name goes on and
    // is counted.
    if (known?.has(termPhysicalName)) continue;
    if (known) known.add(termPhysicalName);
    else terms.set(termLogicalName, new Set([termPhysicalName]));
    count++;
  }
  return count;
}

/**
 * The figures all come from the same list, so the unmet count can be had by taking met from the
 * number of rows.
 */
function countRows(rows: TermCandidateRow[]) {
  return {
    terms: countTerms(rows),
    met: rows.filter((row) => row.meetsTermCriteria).length,
    byHand: rows.filter((row) => row.manuallyModified).length,
  };
}

/**
 * Five origin columns from originOf come first, then six that save writes in this order.
 */
const CSV_HEADER =
  '모델명,테이블논리명,테이블물리명,속성논리명,속성물리명,용어후보논리명,용어후보물리명,용어설명,기준충족,미충족사유,LLM대상';

/** Shows the terms that attributes give, and lets the user correct them. */
export function StepTermDraft() {
  const { model, result, run, change, isProjectScope } = useStepRun<TermSurvey, 'step1'>();
  // Takes the result of the first render and keeps it for as long as the component is mounted,
  // since the initial value of a state is not read again. It has no setter on purpose: updating it
  // would wipe fresh marks.
  const [found] = useState(result);
  const rows = useMemo(() => {
    const stored = result?.attributeRows ?? NO_ROWS;
    // Identity tells an untouched result from a changed one. Before the first change the marks are
    // stripped from copies, and the stored rows stay as they are. The first correction starts from
    // those stripped rows and stores a new result, so from then on the rows are shown with their
    // marks.
    return result === found ? stored.map(withoutMarks) : stored;
  }, [result, found]);
  const counts = useMemo(() => countRows(rows), [rows]);

  // Does nothing without a result, as there is nothing to write the rows back into. The other
  // fields of the result, such as its timestamp and counts, are carried over.
  const apply = (next: TermCandidateRow[]) =>
    result && change({ ...result, attributeRows: noteCorrections(rows, next) });
  const editor = useRowEditor({
    rows,
    rowKey,
    fields: ['termLogicalName', 'termPhysicalName'],
    // The row is rebuilt by the draft's own rename and then swapped in, so the old row object is
    // left unchanged.
    onSave(row, { termLogicalName, termPhysicalName }) {
      apply(replaceRow(rows, row, DRAFT.rename(row, termLogicalName, termPhysicalName)));
      tellUser('용어 후보가 수정되었습니다.');
    },
  });
  const judging = useJudging({
    rows,
    judgement,
    onTurn: apply,
    onRestore: apply,
    oneText: '이 항목만',
    // Asked with the names and the number of rows that share the term; an empty name is shown as a
    // dash.
    question: ({ logical, physical, count }) => (
      <>
        <p>동일한 용어가 {count}건 있습니다.</p>
        <p>논리명: {logical || '-'}</p>
        <p>물리명: {physical || '-'}</p>
        <p>모든 동일 용어를 일괄로 변경하시겠습니까?</p>
      </>
    ),
  });

  // Rows classified as 기타 get faint names; the classification has no effect on whether they can be
  // edited here.
  const columns: ResultColumn<TermCandidateRow>[] = [
    ...originColumns<TermCandidateRow>(isProjectScope),
    ...nameColumns(
      editor,
      [
        { field: 'termLogicalName', header: '용어후보(논리)' },
        { field: 'termPhysicalName', header: '용어후보(물리)' },
      ],
      { lookOf: ({ classification }) => (classification === '기타' ? 'name-faint' : undefined) },
    ),
    { key: 'termDescription', header: '용어 설명', cell: (row) => row.termDescription },
    {
      key: 'unmetReason',
      header: '미충족 사유',
      // A reason still stored on a row that meets the criteria is not shown. The export differs:
      // it writes the stored reason whatever the judgement is.
      cell: (row) => (!row.meetsTermCriteria && row.unmetReason) || '-',
    },
    { key: 'result', header: '결과', cell: (row) => judging.mark(row), width: MARK_WIDTH },
  ];

  // The last column answers whether the row goes to the language model, so the excluded flag is
  // written inverted: excluded gives N. In project scope the file is named after the project, or
  // plainly project when that name is empty.
  const save = () =>
    saveCsv(
      datedName('용어후보_초안', isProjectScope ? model.projectNm || 'project' : model.modelName),
      CSV_HEADER,
      rows.map((row) => [
        ...originOf(row),
        row.termLogicalName,
        row.termPhysicalName,
        row.termDescription,
        row.meetsTermCriteria ? 'Y' : 'N',
        row.unmetReason ?? '',
        row.llmExcluded ? 'N' : 'Y',
      ]),
    );

  // Figures, saving and the foot all wait for a result. The count of manual changes is left out at
  // zero, which is also its state on a new visit until something is corrected.
  return (
    <>
      <StepHead runLabel="실행" onRun={() => run()}>
        속성 논리명/물리명에서 용어 후보를 추출합니다.
      </StepHead>
      <ResultView
        label="용어 후보"
        rows={rows}
        columns={columns}
        rowKey={rowKey}
        rowHeight={48}
        filters={FILTERS}
        toneOf={(row) => (row.meetsTermCriteria ? 'good' : 'bad')}
        figures={
          result && (
            <>
              <span>총 {rows.length}개 속성</span>
              <span>유니크 용어: {counts.terms}</span>
              <span>기준충족: {counts.met}</span>
              <span>미충족: {rows.length - counts.met}</span>
              {counts.byHand > 0 && <span>(수동변경: {counts.byHand}건)</span>}
            </>
          )
        }
        actions={() => (
          <SaveButton disabled={!result} onSave={save}>
            CSV
          </SaveButton>
        )}
        emptyText="실행 버튼을 눌러 분석을 시작해주세요"
      />
      {result && (
        <ResultFoot label="조사일시" timestamp={result.timestamp}>
          {isProjectScope && <span>모델: {result.modelCount}개</span>}
          <span>엔터티: {result.entityCount}개</span>
          <span>속성: {rows.length}개</span>
        </ResultFoot>
      )}
      {judging.dialog}
    </>
  );
}
