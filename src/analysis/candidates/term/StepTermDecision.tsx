/*
 * Lets the user settle the final names and the selection of terms. Until step 4 has a result, the
 * rows are derived from steps 2 and 3; afterwards the stored rows are used. Renaming, turning a
 * judgement and ticking all build a new list of rows and hand it to setRows, which notes the
 * corrections and marks the step as not completed. The selection lives in the rows themselves, so
 * the ticks, the figures and the export all read the same flag.
 */
import { Info } from 'lucide-react';
import { useMemo } from 'react';
import { noteCorrections } from '@/analysis/results/corrections';
import { ResultFoot } from '@/analysis/results/ResultFoot';
import { ResultView } from '@/analysis/results/ResultView';
import { SaveButton } from '@/analysis/results/SaveButton';
import { datedName, saveCsv } from '@/analysis/results/saveResult';
import { useRowEditor } from '@/analysis/results/useRowEditor';
import { StepHead } from '@/analysis/workflow/StepHead';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { tellUser } from '@/core/bus/tellUser';
import { Button } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import { MARK_WIDTH, nameColumns, originColumns, originOf, rowKey } from './columns';
import { decideTerms, isSelectable, settleSelection, withChoice, withNames } from './decideTerms';
import { judgementOf, replaceRow } from './judgement';
import type { DecidedRow, TermSurvey } from './records';
import { DECIDED } from './termSteps';
import { askAboutNamesakes, useJudging } from './useJudging';

const judgement = judgementOf(DECIDED);

const FILTERS = {
  선택됨: (row: DecidedRow) => row.isSelected,
  미선택: (row: DecidedRow) => !row.isSelected,
};

/**
 * Nine columns: the first five are filled by originOf, the last four are written out in save. A
 * change here needs the same change there.
 */
const CSV_HEADER =
  '모델명,테이블논리명,테이블물리명,속성논리명,속성물리명,결정논리명,결정물리명,충족여부,선택여부';

/** Lets the user choose which terms go into the dictionary, and under which names. */
export function StepTermDecision() {
  const step = useStepRun<TermSurvey, 'step4'>();
  const { model, results, result, canRun, outdatedHint, run, change, isProjectScope } = step;
  const { step2, step3 } = results;
  // The stored rows win over derived ones, so later changes in steps 2 or 3 don't overwrite what
  // the user has decided here as long as a result exists.
  const rows = useMemo(
    () => result?.attributeRows ?? decideTerms({ step2, step3 }).attributeRows,
    [result, step2, step3],
  );
  /** Changes are kept at once, but go into a dictionary only when the step is confirmed. */
  const setRows = (next: DecidedRow[]) =>
    change({ ...result, attributeRows: noteCorrections(rows, next), completed: false });
  // Derived from the flag on the rows and never changed on its own; a change of selection has to
  // go through setRows.
  const selected = useMemo(() => new Set(rows.filter((row) => row.isSelected).map(rowKey)), [rows]);

  const editor = useRowEditor({
    rows,
    rowKey,
    fields: ['finalLogicalName', 'finalPhysicalName'],
    // Settling runs over the whole new list and not just the renamed row, after the row has been
    // replaced, so it sees the new names.
    onSave(row, { finalLogicalName, finalPhysicalName }) {
      const renamed = withNames(row, finalLogicalName, finalPhysicalName);
      setRows(settleSelection(replaceRow(rows, row, renamed)));
      tellUser('용어 후보가 수정되었습니다.');
    },
  });
  const judging = useJudging({
    rows,
    judgement,
    // The comparison below goes by index, so the turned list must have the same length and order
    // as rows. A row that is still the same object keeps the choice the user made for it.
    onTurn(next, turnedCount) {
      // Rows whose judgement was turned are new objects: their selection follows it.
      setRows(next.map((row, i) => (row === rows[i] ? row : { ...row, isSelected: isSelectable(row) })));
      // A single turn is visible on the row itself; the message is kept for turns that change two
      // or more rows at once.
      if (turnedCount < 2) return;
      const text = `${turnedCount}개 항목의 기준충족 여부 및 선택 상태가 일괄 변경되었습니다.`;
      tellUser(text);
    },
    // Restored rows don't get their selection from isSelectable one by one as turned rows do; the
    // list is settled as a whole, as after a rename.
    onRestore: (next) => setRows(settleSelection(next)),
    oneText: '이것만 변경',
    cancelText: '취소',
    question: askAboutNamesakes('충족'),
  });

  // Names of rows that can't be selected are drawn faint, by the same test that decides whether a
  // row can be ticked.
  const columns: ResultColumn<DecidedRow>[] = [
    ...originColumns<DecidedRow>(isProjectScope, '테이블(논리/물리)', '속성(논리/물리)'),
    ...nameColumns(
      editor,
      [
        { field: 'finalLogicalName', header: '결정논리명' },
        { field: 'finalPhysicalName', header: '결정물리명' },
      ],
      { lookOf: (row) => (isSelectable(row) ? undefined : 'name-faint') },
    ),
    { key: 'result', header: '결과', cell: (row) => judging.mark(row), width: MARK_WIDTH },
  ];

  // Sets the choice of every row, not just of those that match: a row for which the test is false
  // is handed on as not wanted. Selecting all, clearing all and ticking share this path.
  const select = (isWanted: (row: DecidedRow) => boolean) =>
    setRows(rows.map((row) => withChoice(row, isWanted(row))));
  // The selection merely decides whether saving goes ahead. The file then holds all rows, with Y
  // or N in the last column, so 3 selected rows out of 10 still give 10 lines.
  async function save() {
    if (selected.size === 0) return tellUser('선택된 항목이 없습니다.', 'warning');
    await saveCsv(
      datedName('용어후보_선택결과', model.modelName),
      CSV_HEADER,
      rows.map((row) => [
        ...originOf(row),
        row.finalLogicalName,
        row.finalPhysicalName,
        row.meetsFinalCriteria ? '충족' : '미충족',
        row.isSelected ? 'Y' : 'N',
      ]),
    );
  }

  // The foot is hidden while completed is false, which is what setRows stores. An edit after
  // confirming therefore takes the confirmation time away until the step is run again; a result
  // without the flag counts as confirmed.
  return (
    <>
      <StepHead
        runLabel={`선택 확정 (${selected.size}개)`}
        canRun={canRun}
        onRun={() => run()}
        hint={canRun ? outdatedHint : '1차 정제 단계를 먼저 완료해주세요'}
      >
        <Button size="sm" onClick={() => select(isSelectable)}>
          전체 선택
        </Button>
        <Button size="sm" onClick={() => select(() => false)}>
          전체 해제
        </Button>
        {step2 && !step3 && (
          <span className="survey-note">
            <Info size={16} aria-hidden /> 1차 정제 결과를 사용 중입니다. (2차 정제/LLM을 건너뛰었습니다)
          </span>
        )}
      </StepHead>
      <ResultView
        label="용어 후보 결정"
        rows={rows}
        columns={columns}
        rowKey={rowKey}
        rowHeight={44}
        ticks={{
          ticked: selected,
          // The set is taken as the complete new selection, so a row missing from it is unticked.
          // It is looked up by id while the ticked set is built with rowKey, so both must give the
          // same value.
          onTick: (ticked) => select(({ id }) => ticked.has(id)),
          canTick: isSelectable,
          isLasting: true,
        }}
        filters={FILTERS}
        filterLabel="보기:"
        initialSorting={{ key: 'entityLogicalName', order: 'asc' }}
        isMarked={(row) => row.isSelected}
        figures={
          <>
            <span>전체: {rows.length}개</span>
            <span>선택: {selected.size}</span>
            <span>미선택: {rows.length - selected.size}</span>
          </>
        }
        actions={() => (
          <SaveButton disabled={rows.length === 0} onSave={save}>
            CSV
          </SaveButton>
        )}
        emptyText="1차 정제 단계를 먼저 완료해주세요"
      />
      {result && result.completed !== false && (
        <ResultFoot label="확정일시" timestamp={result.timestamp}>
          선택된 항목: {result.attributeRows.filter((row) => row.isSelected).length}개
        </ResultFoot>
      )}
      {judging.dialog}
    </>
  );
}
