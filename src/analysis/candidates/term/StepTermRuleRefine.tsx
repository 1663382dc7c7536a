/*
 * Lets the user run the rules on the draft names, look through what they made of them and correct
 * it by hand. Before the first run the table shows the draft rows passed through `beforeRules`, so
 * columns, filters and counts work on one row shape in both states. A name typed in a cell and a
 * judgement turned by a click both end in `apply`, which puts the new rows into the step's result
 * through `change`. Badges, export and figures are all worked out from the same `rows`.
 */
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
import { termRulesOf } from '@/model/records/defaultModelConfig';
import type { ResultColumn } from '@/ui/table/columns';
import { beforeRules } from './applyTermCandidateRules';
import { MARK_WIDTH, nameColumns, originColumns, originOf, rowKey } from './columns';
import { judgementOf, replaceRow } from './judgement';
import type { RuledRow, TermSurvey } from './records';
import { RULED } from './termSteps';
import { askAboutNamesakes, useJudging } from './useJudging';

const judgement = judgementOf(RULED);

/**
 * A row that was no target counts as met here whatever its `meetsRefinedCriteria` says, since the
 * rules had no task with it.
 */
const isUnmet = (row: RuledRow) => row.isRefinementTarget && !row.meetsRefinedCriteria;
/**
 * The filters overlap: a target whose spaces were trimmed but whose names still miss the criteria
 * passes all three.
 */
const FILTERS = {
  정제대상: (row: RuledRow) => row.isRefinementTarget,
  정제됨: (row: RuledRow) => row.wasRefined,
  미충족: isUnmet,
};

/**
 * Eight headings in the order in which `save` lays out its values: five from `originOf`, the two
 * refined names, then Y or N. A column added here needs its value there too.
 */
const CSV_HEADER =
  '모델명,테이블논리명,테이블물리명,속성논리명,속성물리명,1차정제논리명,1차정제물리명,정제여부';

const toneOf = (row: RuledRow) => (row.isRefinementTarget ? (isUnmet(row) ? 'bad' : 'good') : undefined);

/** Shows what the rules made of the draft names, and which rule did it. */
export function StepTermRuleRefine() {
  const { model, results, result, canRun, hint, run, change } = useStepRun<TermSurvey, 'step2'>();
  const draft = results.step1;
  // `beforeRules` builds new objects on each call. The memo keeps the same rows from one render to
  // the next, so the counts below aren't taken again without need.
  const rows = useMemo(
    () => result?.attributeRows ?? draft?.attributeRows.map(beforeRules) ?? [],
    [result, draft],
  );
  const counts = useMemo(
    () => ({
      targets: rows.filter((row) => row.isRefinementTarget).length,
      refined: rows.filter((row) => row.wasRefined).length,
      unmet: rows.filter(isUnmet).length,
    }),
    [rows],
  );
  // These are the rules as the settings have them now. A stored result may come from an earlier
  // set, which is why it carries its own `appliedRuleCount`.
  const rules = termRulesOf(model.modelConfig);

  // Does nothing until there is a result, as the draft shown before a run isn't this step's to
  // change. `noteCorrections` is given the rows from before and after the change.
  const apply = (next: RuledRow[]) =>
    result && change({ ...result, attributeRows: noteCorrections(rows, next) });
  const editor = useRowEditor({
    rows,
    rowKey,
    fields: ['refinedLogicalName', 'refinedPhysicalName'],
    // `replaceRow` finds the row by identity, so it has to be an object out of the current `rows`;
    // for a copy it would return the list as it was.
    onSave: (row, { refinedLogicalName, refinedPhysicalName }) =>
      apply(replaceRow(rows, row, RULED.rename(row, refinedLogicalName, refinedPhysicalName))),
  });
  const judging = useJudging({
    rows,
    judgement,
    onTurn(next, turnedCount) {
      apply(next);
      // One turned row can be seen in the table, so a message comes only from two upwards.
      if (turnedCount < 2) return;
      tellUser(`${turnedCount}개 항목의 기준충족 여부가 일괄 변경되었습니다.`);
    },
    onRestore: apply,
    oneText: '이것만 변경',
    cancelText: '취소',
    question: askAboutNamesakes('기준충족'),
  });

  const badges = ({ refinementHistory }: RuledRow) => {
    // A rule that changed both names of a row has left two entries. The set makes one badge of
    // them, in the order in which the rules first acted, and the tooltip still lists both reasons.
    const ids = [...new Set(refinementHistory.map(({ ruleId }) => ruleId))];
    if (ids.length === 0) return '-';
    return ids.map((id) => {
      // Numbers start at 1 to agree with the list in the step's head: the rule at index 2 gets
      // badge 3, and its name is read back from `rules[3 - 1]`.
      const number = rules.findIndex((rule) => rule.id === id) + 1;
      const reasons = refinementHistory.filter(({ ruleId }) => ruleId === id).map(({ reason }) => reason);
      const name = rules[number - 1]?.name || `규칙 ${number}`;
      return (
        <span key={id} className="rule-badge" title={[name, ...reasons].join('\n')}>
          {number}
        </span>
      );
    });
  };

  // The model column depends on `projectName`, which the workflow fills only for a run over the
  // whole project.
  const columns: ResultColumn<RuledRow>[] = [
    ...originColumns<RuledRow>((result ?? draft)?.projectName !== undefined),
    ...nameColumns(
      editor,
      [
        { field: 'refinedLogicalName', header: '1차정제(논리)' },
        { field: 'refinedPhysicalName', header: '1차정제(물리)' },
      ],
      { isEditable: !!result, lookOf: ({ wasRefined }) => (wasRefined ? 'name-strong' : undefined) },
    ),
    { key: 'rules', header: '규칙', cell: badges, width: '0 0 6rem' },
    {
      key: 'result',
      header: '결과',
      cell: (row) => judging.mark(row, { isMet: !isUnmet(row), isFixed: !result }),
      width: MARK_WIDTH,
    },
  ];

  // Writes all rows, whichever filter the table has on.
  const save = () =>
    saveCsv(
      datedName('용어후보_1차정제', model.modelName),
      CSV_HEADER,
      rows.map((row) => [
        ...originOf(row),
        row.refinedLogicalName,
        row.refinedPhysicalName,
        row.wasRefined ? 'Y' : 'N',
      ]),
    );

  // Before a run the figures already tell how many targets the rules will be given, while the
  // refined count is 0 because `beforeRules` marks no row as refined.
  return (
    <>
      <StepHead runLabel="실행" canRun={canRun} hasWork={rules.length > 0} onRun={() => run()} hint={hint}>
        <strong className="xl:basis-full">적용 규칙 (모델 설정에서 관리)</strong>
        {rules.length === 0 && '적용할 규칙이 없습니다. 모델 설정에서 규칙을 활성화해주세요.'}
        {rules.map(({ id, name, description }, index) => (
          <span key={id} className="xl:basis-full" title={description}>
            <span className="rule-badge">{index + 1}</span> {name}
            {description && <small className="text-xs text-quiet max-xl:hidden"> - {description}</small>}
          </span>
        ))}
      </StepHead>
      <ResultView
        label="규칙으로 정제한 용어"
        rows={rows}
        columns={columns}
        rowKey={rowKey}
        rowHeight={48}
        filters={FILTERS}
        initialSorting={{ key: 'entityLogicalName', order: 'asc' }}
        toneOf={toneOf}
        figures={
          rows.length > 0 && (
            <>
              <span>전체 {rows.length}개</span>
              {!result && <span className="step-hint">정제 전</span>}
              <span>정제대상: {counts.targets}</span>
              <span>정제됨: {counts.refined}</span>
              <span>미충족: {counts.unmet}</span>
            </>
          )
        }
        actions={() => (
          <SaveButton disabled={!result} onSave={save}>
            CSV
          </SaveButton>
        )}
        emptyText={hint || '실행 버튼을 눌러 정제를 시작해주세요'}
      />
      {result && (
        <ResultFoot label="정제일시" timestamp={result.timestamp}>
          적용된 규칙: {result.appliedRuleCount}개
        </ResultFoot>
      )}
      {judging.dialog}
    </>
  );
}
