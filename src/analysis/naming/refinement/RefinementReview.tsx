/*
 * Last step of a refinement: merges the results of the earlier steps and the stored reviews into
 * one decided name per row, and lets the user rename, pick, judge and save them. Edits from the
 * table, the ticks and the fitness dialog all pass through setRows, which stores them as the
 * result of step four. The rows are then derived anew from the state, so nothing edited is held
 * locally. Running the step is what saves the result; the file download is separate.
 */
import { Undo2 } from 'lucide-react';
import { useMemo } from 'react';
import { noteCorrections } from '@/analysis/results/corrections';
import { ResultView } from '@/analysis/results/ResultView';
import { SaveButton } from '@/analysis/results/SaveButton';
import { useRowEditor } from '@/analysis/results/useRowEditor';
import { Chip } from '@/analysis/structure/frame/Chip';
import { StepHead } from '@/analysis/workflow/StepHead';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { useAppSelector } from '@/core/state/store';
import { Button } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import { METHOD_WIDTH, MethodChip, NewName, originColumns, rowKey } from './columns';
import type { NameKind } from './nameKinds';
import { decidedEverywhere, isByHand, isChanged, withChoice, withName, withOthers } from './proposeNames';
import type { DecidedName, Refinement } from './records';
import { saveNames } from './saveNames';
import { FITNESS_FILTERS, isUnfit, useFitness } from './useFitness';

/** Shows every name as it would be. The user corrects, picks and saves them. */
export function RefinementReview({ kind }: { kind: NameKind }) {
  const { results, outdatedHint, run, change, model, modelKey } = useStepRun<Refinement, 'step4'>();
  const { step1, step2, step3, step4 } = results;
  // The kind says which part of the state holds its reviews, so entities and attributes don't mix.
  const reviews = useAppSelector(({ base }) => base.daExtension[kind.records]);
  const rows = useMemo(
    () => decidedEverywhere({ step1, step2, step3, step4 }, reviews, modelKey),
    [step1, step2, step3, step4, reviews, modelKey],
  );
  /** Changes are kept at once, but the names count only when they are saved. */
  const setRows = (next: DecidedName[]) =>
    change({ rows: withOthers(noteCorrections(rows, next), step4?.rows), completed: false });
  // The row is found by identity, so it must come from the current rows; an older copy would match
  // nothing and the new name would be lost.
  const rename = (row: DecidedName, finalName: string) =>
    setRows(rows.map((other) => (other === row ? withName(row, finalName) : other)));
  // Only rows whose tick differs from the new set are replaced; the rest keep their identity. The
  // set is filled with rowKey but read with row.origin, so the two must stay the same string.
  const choose = (chosen: ReadonlySet<string>) =>
    setRows(
      rows.map((row) => (chosen.has(row.origin) === row.isChosen ? row : withChoice(row, !row.isChosen))),
    );

  // Counted over the full rows, whatever filter the table has on.
  const counts = useMemo(
    () => ({ unfit: rows.filter(isUnfit).length, changed: rows.filter(isChanged).length }),
    [rows],
  );
  const chosen = useMemo(() => new Set(rows.filter(({ isChosen }) => isChosen).map(rowKey)), [rows]);
  const fitness = useFitness(rows, setRows);
  const editor = useRowEditor({
    rows,
    rowKey,
    fields: ['finalName'],
    onSave: (row, { finalName }) => rename(row, finalName),
  });

  // Where names can be picked, the ticks decide whether there is something to save. Otherwise
  // having rows is enough, and the table gets no ticks.
  const { noun, hasChoice } = kind;
  const columns: ResultColumn<DecidedName>[] = [
    ...originColumns<DecidedName>(kind, step1?.isProjectScope),
    editor.column('finalName', `정제된 ${noun}명`, {
      width: 1.5,
      cell: ({ finalName, name }) => <NewName name={finalName} before={name} />,
      tools: (row) =>
        isByHand(row) && (
          <Button
            size="xs"
            variant="plain"
            title="원래 값으로 원복"
            icon={<Undo2 />}
            onClick={() => rename(row, row.proposedName)}
          />
        ),
    }),
    {
      key: 'method',
      header: '정제 방법',
      // A name changed by hand counts as 'own' whatever method proposed it. The value and the chip
      // use the same test, so that sorting agrees with what is shown.
      value: (row) => (isByHand(row) ? 'own' : row.method),
      cell: (row) => <MethodChip row={row} method={isByHand(row) ? 'own' : row.method} />,
      width: METHOD_WIDTH,
    },
    fitness.column,
  ];
  // Names the furthest step that has delivered something. Step three can be stored with an empty
  // list, as its ticks are noted before a run; its length is checked so that the label then still
  // says rules, or extraction if there is no step two.
  const source = step3?.names.length ? 'LLM 정제 결과' : step2 ? '규칙 정제 결과' : '대상 추출 결과';
  return (
    <>
      <StepHead
        runLabel="결과 저장"
        canRun={!!step1}
        hasWork={hasChoice ? chosen.size > 0 : rows.length > 0}
        onRun={() => run()}
        hint={outdatedHint}
      >
        {rows.length > 0 && <Chip tone="blue">{source}</Chip>}
        <span>
          총 {noun}: {rows.length.toLocaleString()}개
        </span>
        <span>부적합: {counts.unfit.toLocaleString()}개</span>
        <span>변경됨: {counts.changed.toLocaleString()}개</span>
        {hasChoice && <span>선택됨: {chosen.size.toLocaleString()}개</span>}
      </StepHead>
      <ResultView
        label="정제 결과"
        rows={rows}
        columns={columns}
        rowKey={rowKey}
        filters={FITNESS_FILTERS}
        initialSorting={{ key: hasChoice ? 'physicalName' : 'name', order: 'asc' }}
        ticks={hasChoice ? { ticked: chosen, onTick: choose, isLasting: true } : undefined}
        actions={(shown) => (
          <SaveButton disabled={shown.length === 0} onSave={() => saveNames(kind, model.modelName, shown)}>
            {hasChoice ? '다운로드' : 'CSV'}
          </SaveButton>
        )}
        emptyText={
          rows.length > 0
            ? '정제 결과가 없습니다.'
            : '먼저 이전 단계를 수행해주세요.\n대상 추출, 규칙 정제, 또는 LLM 정제 결과가 필요합니다.'
        }
      />
      {fitness.dialog}
    </>
  );
}
