/*
 * Shows the plan that the comparison left in `batchPlans`, runs the step that applies it, and
 * reverts it on request. The stored results hold the setup and the counts but not the plan, so a
 * missing or outdated plan is made again here from the setup. Whether the step counts as done
 * isn't remembered but worked out from the open models, which is why undo and redo open and close
 * the button. The same plan also feeds the table, the warnings and the download.
 */
import { Undo2 } from 'lucide-react';
import { type CSSProperties, useEffect, useMemo } from 'react';
import { ResultView } from '@/analysis/results/ResultView';
import { SaveButton } from '@/analysis/results/SaveButton';
import { datedName, savePlainCsv } from '@/analysis/results/saveResult';
import { StepHead } from '@/analysis/workflow/StepHead';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { tellUser } from '@/core/bus/tellUser';
import { useAppSelector } from '@/core/state/store';
import { useViewState } from '@/core/state/viewState';
import { breathe } from '@/core/support/breathe';
import { logError } from '@/core/support/logging';
import { groupBy } from '@/model/records/groupBy';
import { identityOf } from '@/model/records/model';
import { Alert, Button } from '@/ui/kit';
import { summarizeFailures } from './applyAttributeChanges';
import { ATTRIBUTE_BATCH_COLUMNS, batchHeader, textOfValue } from './batchColumns';
import { type BatchPlan, batchPlans, makePlan, standingResult } from './batchPlans';
import type { AttributeCompareRow } from './compareAttributes';
import { CHANGE_TYPES, planColumns, valueIn } from './planColumns';
import type { AttributeBatch } from './records';
import { revertChanges } from './revertChanges';
import './batch.css';

const isOfType = (type: AttributeCompareRow['changeType']) => (row: AttributeCompareRow) =>
  row.changeType === type;
/**
 * The keys are the labels that the user sees, not the types, hence lookups such as
 * `FILTERS[CHANGE_TYPES.modify]`. Two types with the same label would overwrite each other.
 */
const FILTERS = Object.fromEntries(
  Object.entries(CHANGE_TYPES).map(([type, label]) => [
    label,
    isOfType(type as AttributeCompareRow['changeType']),
  ]),
);
const TONES = { modify: 'good', error: 'bad', unchanged: undefined, skipped: undefined } as const;
/**
 * One shared array, so that `rows` stays the same object between renders while there is no plan.
 */
const NO_ROWS: AttributeCompareRow[] = [];

/**
 * The first pattern that matches decides, so the last one, which takes any text, has to stay last.
 */
const ERROR_KINDS = [
  ['키값없음', /비어있음$/],
  ['모델에 없음', /^모델에 없는/],
  ['그 밖', /./],
] as const;

/** How many rows fail for which reason: "키값없음 2건, 모델에 없음 1건". */
function describeErrors(rows: AttributeCompareRow[]): string {
  const messages = rows.flatMap(({ errorMessage }) => errorMessage ?? []);
  const kinds = groupBy(messages, (text) => ERROR_KINDS.find(([, kind]) => kind.test(text))?.[0]);
  // Goes through the kinds and not the groups, so the order is fixed whatever the order of the
  // rows. Kinds without rows are left out.
  return ERROR_KINDS.flatMap(([kind]) => {
    const count = kinds.get(kind)?.length;
    return count ? `${kind} ${count.toLocaleString()}건` : [];
  }).join(', ');
}

/** How many foreign keys get a type from the file, instead of following their identifier. */
const retypedKeys = (rows: AttributeCompareRow[]): number =>
  rows.filter(
    ({ original, fieldChanges: { dataType, dataLength, dataPrecision } }) =>
      original?.isFK && (dataType || dataLength || dataPrecision),
  ).length;

/** Shows what the file would change, does it, and takes it back. */
export function StepApplyChanges() {
  const { results, canRun, hint, outdatedHint, run, change, goToStep, modelKey, targetModels } = useStepRun<
    AttributeBatch,
    'step2'
  >();
  const { step1: setup, step2: counts } = results;
  const remembered = useViewState(batchPlans, (plans) => plans[modelKey]);
  // A plan from another comparison than the one in the setup is treated as missing.
  const plan = remembered?.id === setup?.planId ? remembered : undefined;
  // The order counts too: the same models in another order are another scope.
  const isSameScope = setup?.targets?.join() === targetModels.map(identityOf).join();
  // Applied according to the stored counts, and not outdated since, though the plan in memory
  // doesn't know of it. That is the case after a restart, when the plan was made again.
  const wasApplied = !!counts && !outdatedHint && !plan?.applied;
  // Compares by reference, model by model, in the order of `targetModels`. An edit that replaces
  // the attributes of one of them is enough to have the plan made again.
  const isStale = wasApplied && targetModels.some(({ attrs }, i) => attrs !== plan?.attrs[i]);
  // Plans aren't stored: after a restart this one is made again. Where it was applied before, it then follows the models,
  // since Ctrl+Z may still undo it.
  const isLost = (!plan || isStale) && isSameScope && !!setup?.planId && setup.completed !== false;
  // Without this the new plan would treat later edits as differences from the file and offer to
  // take them back.
  const changed = wasApplied ? counts.changed : undefined;
  useEffect(() => {
    if (!isLost || !setup?.planId || !setup.file) return;
    // When the window closes or the inputs change, the comparison under way is given up. Its
    // rejection is then expected and isn't logged.
    const leaving = new AbortController();
    const { signal } = leaving;
    makePlan(modelKey, setup.planId, targetModels, setup, () => breathe(signal), changed).catch(
      (error) => signal.aborted || logError('[AttributeBatch] 비교 오류:', error),
    );
    return () => leaving.abort();
  }, [isLost, setup, targetModels, modelKey, changed]);

  const { columns, width } = useMemo(() => (plan ? planColumns(plan) : { columns: [], width: '0' }), [plan]);
  const rows = plan?.rows ?? NO_ROWS;
  const changes = rows.filter(FILTERS[CHANGE_TYPES.modify]).length;
  const errors = rows.filter(FILTERS[CHANGE_TYPES.error]).length;
  const keys = retypedKeys(rows);
  const openModels = useAppSelector((state) => state.base.common.multiModelData);
  // Depends on the open models, so an undo, a redo or an edit has it checked again whether the
  // result still stands.
  const applied = useMemo(() => plan && standingResult(plan, Object.values(openModels)), [plan, openModels]);
  // After a restart there may be no result to check, so an applied plan with no changes left
  // counts as done. A file that was compared again is outdated instead: it shows 0건 and can still
  // be run to confirm it.
  const isDone = !!applied || (wasApplied && !!plan && changes === 0);

  const revert = () => {
    if (!applied) return;
    const { hasReverted, failures, closed } = revertChanges(applied.backup);
    // Something is left to revert, so the step isn't marked as reverted, and 원복 can be pressed
    // again once the closed models are open.
    if (closed.length + failures.length > 0) {
      const names = closed.map((name) => `'${name}'`).join(', ');
      const reasons = [
        names && hasReverted && '다른 모델은 원복했습니다.',
        names && `${names} 모델은 닫혀 있어 원복하지 못했습니다. 모델을 열고 다시 원복해주세요.`,
        failures.length > 0 && `원복하지 못한 속성이 있습니다: ${summarizeFailures(failures)}`,
      ];
      tellUser(reasons.filter(Boolean).join(' '), 'warning');
      return;
    }
    // Ctrl+Z may bring it back.
    change({ success: 0, failed: 0, skipped: 0, changed: counts?.changed, completed: false });
    // Nothing was reverted when the user had already undone the changes.
    tellUser(hasReverted ? '원복이 완료되었습니다.' : '이미 되돌려져 있어 원복할 내용이 없습니다.');
  };

  // The hint on keys that leave the identifier asks for exactly false, since undefined means that
  // the file doesn't change this field. The table has the id of the plan as its key, so another
  // comparison starts with a fresh view, while a plan made again under the same id keeps the
  // filters and the scroll position.
  return (
    <>
      <StepHead
        runLabel={isDone ? '적용 완료' : `속성 수정 반영 (${changes.toLocaleString()}건)`}
        canRun={canRun && !!plan && !isDone}
        hasWork={changes > 0}
        onRun={() => run()}
        // The usual hint shows only where the step can't run: that the file was compared again is no reason to go back.
        hint={plan && ((!canRun && hint) || (!isSameScope && '작업 범위가 바뀌었습니다. 다시 비교해주세요'))}
      >
        <strong>변경 미리보기</strong>
        <span>CSV 행: {rows.length.toLocaleString()}개</span>
        {!applied && rows.some(({ fieldChanges }) => fieldChanges.isPK?.newValue) && (
          <span className="text-quiet">새 식별자는 관계선을 따라 외래키에도 반영됩니다</span>
        )}
        {!applied && rows.some(({ fieldChanges }) => fieldChanges.isPK?.newValue === false) && (
          <span className="text-quiet">식별자에서 빠진 속성의 외래키는 일반 속성으로 남습니다</span>
        )}
        {applied && (
          <span>
            적용 완료: 성공 {applied.success.toLocaleString()}건 | 실패 {applied.failures.length}건 | 스킵{' '}
            {rows.filter(FILTERS[CHANGE_TYPES.skipped]).length}건
          </span>
        )}
      </StepHead>
      {errors > 0 && !isDone && (
        <Alert type="warning">
          오류 {errors.toLocaleString()}건 - 오류 항목은 적용에서 제외됩니다 ({describeErrors(rows)})
        </Alert>
      )}
      {keys > 0 && !applied && (
        <Alert type="warning">
          외래키 {keys.toLocaleString()}건이 식별자의 타입이 아니라 파일의 타입을 받습니다. 이미 반영했던
          파일이라면 새로 다운로드해 수정하세요.
        </Alert>
      )}
      {applied && applied.failures.length > 0 && (
        <Alert type="warning" className="batch-failures">
          {applied.failures.map((text) => (
            <p key={text}>{text}</p>
          ))}
        </Alert>
      )}
      <div className="batch-plan" style={{ '--plan-width': width } as CSSProperties}>
        <ResultView
          key={plan?.id}
          label="변경 계획 목록"
          rows={rows}
          columns={columns}
          rowKey={({ rowIndex }) => String(rowIndex)}
          filters={FILTERS}
          toneOf={({ changeType }) => TONES[changeType]}
          actions={() => (
            <SaveButton disabled={!plan} onSave={async () => plan && saveResult(plan)}>
              결과 다운로드
            </SaveButton>
          )}
          emptyText={isLost ? '비교 데이터를 불러오는 중...' : 'Step 1에서 CSV 업로드 및 비교를 실행해주세요'}
        />
      </div>
      <div className="batch-bar">
        {applied && (
          <Button size="sm" icon={<Undo2 />} onClick={revert}>
            원복
          </Button>
        )}
        <Button size="sm" className="ms-auto" onClick={() => goToStep('step1')}>
          이전 단계
        </Button>
      </div>
    </>
  );
}

/** Each row of the file with the values that its attribute gets. */
function saveResult({ rows, setup }: BatchPlan): Promise<void> {
  // `??` and not `||`, because a new value of false or an empty text is a correction as well and
  // must not fall back to the present one. The cells have to keep the order of the header below.
  const cells = rows.map((row) => [
    CHANGE_TYPES[row.changeType],
    ...ATTRIBUTE_BATCH_COLUMNS.map(({ key }) =>
      textOfValue(row.fieldChanges[key]?.newValue ?? valueIn(row, setup, key)),
    ),
    row.errorMessage,
  ]);
  return savePlainCsv(
    datedName('attribute_batch_result'),
    ['변경유형', ...batchHeader, '오류메시지'],
    cells,
    '결과를 다운로드했습니다.',
  );
}
