/*
 * Step two of a refinement: runs the rules over the targets of step one and shows the proposed
 * names with the reasons for them. The rows are put together from the stored results of these two
 * steps, so they follow a new run of either. Names that the rules can't settle are marked as
 * needing the language model, by the same test that the next step uses to pick its candidates.
 */
import { useMemo } from 'react';
import { ResultView } from '@/analysis/results/ResultView';
import { StepHead } from '@/analysis/workflow/StepHead';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import type { ResultColumn } from '@/ui/table/columns';
import { arrowColumn, NewName, originColumns, rowKey } from './columns';
import { DictionaryNote } from './DictionaryNote';
import type { NameKind } from './nameKinds';
import { needsLlm, noTargetsText, proposeNames } from './proposeNames';
import type { ProposedName, Refinement } from './records';

/**
 * The second filter is the exact opposite of the first, so a row falls under one of the two.
 */
const FILTERS = { 적합: (row: ProposedName) => !needsLlm(row), '부적합(LLM)': needsLlm };

/**
 * Shown for entities only; attributes get the note on their dictionaries in its place.
 */
const ENTITY_RULE_TEXT =
  '명명규칙 조사 결과를 기반으로 엔터티명을 정제합니다. 물리명에서 논리명을 추론하고 표준 접미사를 적용합니다.';

/** Shows what rules and dictionaries make of the unfit names. */
export function RuleRefinement({ kind }: { kind: NameKind }) {
  const { results, result, run, outdatedHint, modelKey } = useStepRun<Refinement, 'step2'>();
  const { step1, step2 } = results;
  // Counts the targets and not the extracted rows, as these are what the run button announces.
  // Without step one it is 0.
  const targetCount = useMemo(() => step1?.rows.filter(({ isTarget }) => isTarget).length ?? 0, [step1]);
  // Step three is left out on purpose of this view: suggestions of the language model would
  // otherwise replace the rule results in the proposed names.
  const rows = useMemo(() => proposeNames({ step1, step2 }).filter(({ rule }) => rule), [step1, step2]);
  // Not the same as the number of rows: a name can have a rule outcome and yet have its proposed
  // name from another method.
  const changedCount = useMemo(() => rows.filter(({ method }) => method === 'rule').length, [rows]);
  // With step one done, the text about missing targets takes precedence. The second part also
  // covers a step one that hasn't run, since the count is then 0.
  const obstacle =
    (step1 && noTargetsText(kind, step1)) || (targetCount === 0 && "먼저 1단계 '대상 추출'을 수행해주세요.");

  const columns: ResultColumn<ProposedName>[] = [
    ...originColumns<ProposedName>(kind, step1?.isProjectScope),
    arrowColumn,
    {
      key: 'proposedName',
      header: `정제된 ${kind.noun}명`,
      text: ({ proposedName }) => proposedName,
      // The reasons of the rule appear as a tooltip, joined by commas.
      cell: ({ proposedName, name, rule }) => (
        <span title={rule?.reasons.join(', ')}>
          <NewName name={proposedName} before={name} />
        </span>
      ),
    },
    {
      key: 'needsLLM',
      header: 'LLM 필요',
      // Sorts by number, so that ascending order puts the names in need of the language model (0)
      // before the others (1).
      value: (row) => (needsLlm(row) ? 0 : 1),
      cell: (row) => (needsLlm(row) ? '필요' : '-'),
      width: '0 0 6.5rem',
    },
  ];
  return (
    <>
      <StepHead
        runLabel={`규칙 정제 시작 (${targetCount.toLocaleString()}개)`}
        canRun={!!step1}
        hasWork={!obstacle}
        onRun={() => run()}
        hint={outdatedHint || obstacle}
      >
        <strong>규칙 기반 정제</strong>
        {kind.noun === '속성' ? <DictionaryNote modelKey={modelKey} /> : <span>{ENTITY_RULE_TEXT}</span>}
      </StepHead>
      <ResultView
        label="규칙으로 정제한 이름"
        rows={rows}
        columns={columns}
        rowKey={rowKey}
        filters={FILTERS}
        initialSorting={{ key: kind.noun === '속성' ? 'entityName' : 'name', order: 'asc' }}
        figures={
          result && (
            <>
              <span>
                총 {rows.length.toLocaleString()}개 {kind.noun} 처리
              </span>
              <span>규칙으로 정제된 항목: {changedCount.toLocaleString()}개</span>
              <span>LLM 정제 필요: {rows.filter(needsLlm).length.toLocaleString()}개</span>
            </>
          )
        }
        emptyText={
          obstacle ||
          (result ? undefined : "상단의 '규칙 정제 시작' 버튼을 클릭하여 규칙 기반 정제를 시작하세요.")
        }
      />
    </>
  );
}
