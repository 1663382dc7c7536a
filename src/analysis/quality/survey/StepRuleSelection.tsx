/*
 * Lets the user tick groups of rules for each column to survey. The columns are worked out anew on
 * each render by `targetColumnsOf`, which joins the targets of step 1 with what step 2 has decided
 * so far. A tick in a heading or a cell goes through `set`, which hands a complete new list to
 * `change` and marks the step as uncompleted. The save button then calls `run`, and is enabled
 * only if step 1 is completed and at least one rule is chosen.
 */
import { Save } from 'lucide-react';
import {
  columnTypeRuleApplicability,
  qualityProfilingRules,
  RULE_GROUPS,
  type RuleGroup,
} from '@/analysis/quality/profiling/qualityProfilingRules';
import { StepHead } from '@/analysis/workflow/StepHead';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { Blank, Checkbox } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import { ResultTable } from '@/ui/table/ResultTable';
import { nameColumns } from './columns';
import type { QualitySurvey, SurveyTargetColumn } from './records';
import { countRules, subjectOf, targetColumnsOf } from './ruleSelection';
import { SavedNote } from './SavedNote';
import { TypeBadge } from './TypeBadge';

const GROUPS: Record<RuleGroup, { label: string; title: string }> = {
  common: { label: '공통조사', title: '공통조사 규칙 (모든 컬럼)' },
  string: { label: '문자조사', title: '문자조사 규칙 (문자타입 컬럼만)' },
  number: { label: '숫자조사', title: '숫자조사 규칙 (숫자타입 컬럼만)' },
};

/**
 * Asks by the column type alone, with the same function that gives `targetColumnsOf` its default
 * rules, so the boxes that are enabled agree with the defaults.
 */
const canHave = ({ columnType }: SurveyTargetColumn, group: RuleGroup) =>
  columnTypeRuleApplicability(columnType)[group];

const RulePanels = () => (
  <div className="quality-rules">
    {RULE_GROUPS.map((group) => (
      <section key={group}>
        <h6>{GROUPS[group].title}</h6>
        <ul>
          {qualityProfilingRules[group].map(({ code, name, description }) => (
            <li key={code}>
              <code>{code}</code> <strong>{name}</strong> - {description}
            </li>
          ))}
        </ul>
      </section>
    ))}
  </div>
);

/** Chooses which rules each column goes through. */
export function StepRuleSelection() {
  const { results, run, change, outdatedHint, model } = useStepRun<QualitySurvey, 'step2'>();
  const { step1, step2 } = results;
  const columns = targetColumnsOf(step1, step2);
  // This return must stay below the hook call, which has to happen on each render. From here on
  // `step1` is defined, and `set` and `nameColumns` rely on that.
  if (!step1) return <Blank lines={['Step 1 (대상선정)을 먼저 완료하세요.']} />;

  const ruleCount = countRules(columns);
  /** Turns a group on or off for the columns that it applies to. */
  const set = (group: RuleGroup, isOn: boolean, only?: SurveyTargetColumn) => {
    // `only` is compared by identity, so it has to be an object out of this render's `columns`, as
    // the table's cells pass it. For a single column the applicability is not checked here; the
    // disabled checkbox in the cell takes care of that.
    const isMeant = (column: SurveyTargetColumn) => (only ? column === only : canHave(column, group));
    const targetColumns = columns.map((column) =>
      isMeant(column) ? { ...column, rules: { ...column.rules, [group]: isOn } } : column,
    );
    // The subject must be stored along with the columns: `targetColumnsOf` drops all decisions
    // whose subject differs from that of step 1. Clearing `completed` brings the guidance back
    // until the user saves again.
    change({ subject: subjectOf(step1), targetColumns, completed: false });
  };

  const groupColumn = (group: RuleGroup): ResultColumn<SurveyTargetColumn> => {
    // The heading box looks only at columns that can have the group. If 3 of 5 can and 2 of them
    // are ticked, it is indeterminate; with 3 ticked it is checked. When none can, it is disabled,
    // and the test for a length above zero keeps 0 of 0 from showing as checked.
    const fitting = columns.filter((column) => canHave(column, group));
    const marked = fitting.filter(({ rules }) => rules[group]);
    return {
      key: group,
      width: '0 0 7rem',
      header: (
        <Checkbox
          disabled={fitting.length === 0}
          checked={fitting.length > 0 && marked.length === fitting.length}
          indeterminate={marked.length > 0 && marked.length < fitting.length}
          onChange={(isOn) => set(group, isOn)}
        >
          {GROUPS[group].label}
        </Checkbox>
      ),
      cell: (column) => (
        <Checkbox
          aria-label={`${column.columnName || column.attributeName} ${GROUPS[group].label}`}
          disabled={!canHave(column, group)}
          checked={column.rules[group]}
          onChange={(isOn) => set(group, isOn, column)}
        />
      ),
    };
  };
  const countOf = (group: RuleGroup) => columns.filter(({ rules }) => rules[group]).length;
  // Sets the ticked columns against those that can have the group, not against all: 2 ticked among
  // 3 fitting ones in a list of 5 gives "2/3".
  const outOf = (group: RuleGroup) =>
    `${countOf(group)}/${columns.filter((column) => canHave(column, group)).length}`;

  const guidance =
    ruleCount === 0
      ? '적용할 조사규칙을 선택하세요'
      : '선택된 규칙을 확인 후 저장하여 다음 단계로 진행하세요';
  return (
    <>
      <RulePanels />
      <StepHead
        runLabel="저장"
        icon={<Save />}
        canRun={ruleCount > 0 && step1.completed}
        onRun={() => run()}
        hint={
          step1.completed
            ? (!step2?.completed || outdatedHint) && guidance
            : 'Step 1 (대상선정)을 먼저 완료하세요.'
        }
      >
        <span>컬럼: {columns.length}개</span>
        <span>공통조사: {countOf('common')}개</span>
        <span>문자조사: {outOf('string')}개</span>
        <span>숫자조사: {outOf('number')}개</span>
        <strong>총 규칙: {ruleCount}개</strong>
      </StepHead>
      <ResultTable
        label="조사 컬럼"
        rows={columns}
        columns={[
          ...(nameColumns(step1, model.modelName) as ResultColumn<SurveyTargetColumn>[]),
          {
            key: 'columnType',
            header: '컬럼유형',
            width: '0 0 6rem',
            cell: ({ columnType }) => <TypeBadge type={columnType} />,
          },
          ...RULE_GROUPS.map(groupColumn),
        ]}
        rowKey={({ id }) => id}
        rowHeight={44}
        emptyText="조사대상 컬럼이 없습니다. Step 1에서 컬럼을 선택하세요."
      />
      {step2 && !outdatedHint && (
        <SavedNote result={step2}>
          저장됨: {columns.length}개 컬럼, {ruleCount}개 규칙 적용
        </SavedNote>
      )}
    </>
  );
}
