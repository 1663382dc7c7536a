/*
 * Step three of a refinement: lists the names with a rule outcome, lets the user tick which of
 * those still in need go to the language model, and shows its suggestions beside the rule results.
 * The rows are derived from the stored results of steps one to three and are not kept here. The
 * ticks aren't local state either: the step's result stores the keys left out, so a change of
 * ticks is written back with note and comes round again as new rows and ticks.
 */
import { useMemo } from 'react';
import { LlmBar } from '@/analysis/asking/LlmBar';
import { ResultView } from '@/analysis/results/ResultView';
import { StepHead } from '@/analysis/workflow/StepHead';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import type { ResultColumn } from '@/ui/table/columns';
import { arrowColumn, METHOD_WIDTH, MethodChip, NewName, originColumns, rowKey } from './columns';
import type { NameKind } from './nameKinds';
import { needsLlm, noTargetsText, proposeNames } from './proposeNames';
import { askAnew } from './recallAnswers';
import type { ProposedName, Refinement } from './records';

const FILTERS = { 'LLM 대상만': needsLlm };

/** Lets the user choose the names that the language model is asked about, and shows what it answers. */
export function LlmRefinement({ kind }: { kind: NameKind }) {
  const { results, result, canRun, outdatedHint, run, note, llm, setLlm } = useStepRun<Refinement, 'step3'>();
  const { step1, step2, step3 } = results;
  // A name without a rule outcome has not been through step two, so it has nothing to build on
  // here and is dropped.
  const rows = useMemo(
    () => proposeNames({ step1, step2, step3 }).filter(({ rule }) => rule),
    [step1, step2, step3],
  );
  const needing = useMemo(() => rows.filter(needsLlm).map(rowKey), [rows]);
  // The stored list names what is left out, not what is chosen, so a needing name that turns up
  // later starts out ticked.
  const leftOut = new Set(step3?.leftOut);
  const chosen = new Set(needing.filter((key) => !leftOut.has(key)));
  // Turns the new set of ticks into the stored list of keys left out, and decides which names lose
  // their earlier answers. With a, b and c needing and b and c left out, ticking b leaves own =
  // [c] and ticked = [b], so b is asked anew. Ticking b and c together leaves own empty with two
  // ticked, so their answers stay.
  const choose = (next: ReadonlySet<string>) => {
    const here = new Set(needing);
    // Names of other models stay left out.
    const others = [...leftOut].filter((key) => !here.has(key));
    const own = needing.filter((key) => !next.has(key));
    const ticked = rows.filter((row) => leftOut.has(rowKey(row)) && next.has(rowKey(row)));
    // Who ticks single names wants other ones for them; who ticks all again only leaves none out any more.
    const single = own.length > 0 || ticked.length === 1 ? ticked : [];
    // Before a first run there is no result, so both lists start empty and the ticks can still be
    // stored.
    const { names = [], aside = [] } = result ?? {};
    note({
      completed: false,
      ...result,
      names: askAnew(names, single),
      aside: askAnew(aside, single),
      leftOut: [...others, ...own],
    });
  };
  // The lack of targets goes first, as it is the more exact reason. The text serves as the hint,
  // as the empty text and as the sign that there is no work.
  const obstacle =
    (step1 && noTargetsText(kind, step1)) ||
    ((!canRun || rows.length === 0) && "먼저 2단계 '규칙 정제'를 수행해주세요.");
  const { noun } = kind;

  const columns: ResultColumn<ProposedName>[] = [
    ...originColumns<ProposedName>(kind, step1?.isProjectScope),
    {
      key: 'rule',
      header: '규칙 정제 결과',
      // An empty refined name counts as none here, so the column falls back to the present name.
      text: ({ rule, name }) => rule?.refinedName || name,
    },
    arrowColumn,
    {
      key: 'suggestion',
      header: 'LLM 정제 결과',
      text: ({ suggestion }) => suggestion?.refinedName ?? '',
      cell: ({ suggestion, name }) => <NewName name={suggestion?.refinedName ?? ''} before={name} />,
    },
    {
      key: 'method',
      header: '정제 방법',
      value: ({ method }) => method,
      cell: (row) => <MethodChip row={row} />,
      width: METHOD_WIDTH,
    },
  ];
  return (
    <>
      <StepHead
        runLabel="LLM 정제 시작"
        canRun={canRun}
        hasWork={!obstacle}
        onRun={() => run()}
        hint={outdatedHint || obstacle}
      >
        <strong>LLM 기반 정제</strong>
        <span>
          규칙 기반 정제 후에도 부적합한 {noun}명에 대해 AI가 더 자연스러운 이름을 제안합니다. 유사한 {noun}
          명을 참고하여 일관성을 유지합니다.
        </span>
      </StepHead>
      <LlmBar llm={llm} setLlm={setLlm} isNeeded usageInfo={result?.usageInfo} />
      <ResultView
        label="언어 모델이 정제한 이름"
        rows={rows}
        columns={columns}
        rowKey={rowKey}
        filters={FILTERS}
        initialSorting={{ key: 'name', order: 'asc' }}
        ticks={{ ticked: chosen, onTick: choose, canTick: needsLlm, isLasting: true }}
        figures={
          rows.length > 0 && (
            <Choice
              chosenCount={chosen.size}
              count={needing.length}
              hasFound={rows.some(({ suggestion }) => suggestion)}
            />
          )
        }
        emptyText={obstacle || undefined}
      />
    </>
  );
}

interface ChoiceProps {
  chosenCount: number;
  count: number;
  /** There are names that an earlier run has found: they stay. */
  hasFound: boolean;
}

function Choice({ chosenCount, count, hasFound }: ChoiceProps) {
  // The figures are drawn only once there are rows, so zero means that the rules left nothing
  // over, not that they haven't run.
  if (count === 0) {
    return <span>LLM 정제가 필요한 항목이 없습니다. 규칙 기반 정제로 모든 항목이 처리되었습니다.</span>;
  }
  return (
    <>
      <span>
        LLM 정제 대상 선택 ({chosenCount}/{count}개 선택)
      </span>
      {chosenCount === 0 && !hasFound && (
        <span className="step-hint">
          LLM 정제 대상을 선택해주세요. 선택하지 않으면 규칙 정제 결과만 적용됩니다.
        </span>
      )}
    </>
  );
}
