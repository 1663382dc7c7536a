/*
 * Step one of a refinement: extracts the names of the target models and shows how well they fit.
 * The rows come from the step's stored result, and corrections made through the fitness column or
 * its dialog are noted back into that result, from which the counts and the table follow. The
 * entity filter is local and narrows just the table, while the totals in the head stay those of
 * the whole extraction.
 */
import { useMemo, useState } from 'react';
import { noteCorrections } from '@/analysis/results/corrections';
import { ResultView } from '@/analysis/results/ResultView';
import { StepHead } from '@/analysis/workflow/StepHead';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { objectParticle } from '@/model/records/names';
import { Select } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import { originColumns, rowKey } from './columns';
import type { NameKind } from './nameKinds';
import type { NameRow, Refinement } from './records';
import { FITNESS_FILTERS, isUnfit, scoreColumn, useFitness } from './useFitness';

/**
 * One shared array, so that the memos below see the same rows on each render while there is no
 * result.
 */
const NO_ROWS: NameRow[] = [];
const EVERY_ENTITY = { value: undefined, label: '전체 엔터티' };

/** Shows the names of the model, and which of them don't fit. */
export function NameExtraction({ kind }: { kind: NameKind }) {
  const { result, targetModels, run, note } = useStepRun<Refinement, 'step1'>();
  const rows = result?.rows ?? NO_ROWS;
  // Corrections are worked out against the full rows and not the listed ones; otherwise a filtered
  // table would drop the hidden names from the result.
  const fitness = useFitness(
    rows,
    (next) => result && note({ ...result, rows: noteCorrections(rows, next) }),
  );
  const unfitCount = useMemo(() => rows.filter(isUnfit).length, [rows]);

  const [entity, setEntity] = useState<string>();
  // Entities are told apart by name alone, so two that share a name become one option that lists
  // the attributes of both.
  const entities = useMemo(
    () => [
      EVERY_ENTITY,
      ...[...new Set(rows.map(({ entityName }) => entityName))].map((name) => ({ value: name, label: name })),
    ],
    [rows],
  );
  // After a new extraction the picked entity may be gone. The choice then falls back to the option
  // for every entity instead of leaving an empty table.
  const shownEntity = entities.find(({ value }) => value === entity) ?? EVERY_ENTITY;
  const listed = useMemo(
    () =>
      shownEntity.value === undefined
        ? rows
        : rows.filter(({ entityName }) => entityName === shownEntity.value),
    [rows, shownEntity.value],
  );

  const { noun } = kind;
  const columns: ResultColumn<NameRow>[] = [
    ...originColumns<NameRow>(kind, result?.isProjectScope, noun === '속성' ? '속성명(논리)' : '엔터티명'),
    scoreColumn,
    fitness.column,
  ];
  return (
    <>
      <StepHead
        runLabel="실행"
        canRun={targetModels.some(({ nodes }) => nodes.length > 0)}
        onRun={() => run()}
      >
        <span>
          총 {noun}: {rows.length.toLocaleString()}개
        </span>
        {rows.length > 0 && <span>부적합: {unfitCount.toLocaleString()}개</span>}
      </StepHead>
      <ResultView
        label={`정제할 ${noun}명`}
        rows={listed}
        columns={columns}
        rowKey={rowKey}
        filters={FITNESS_FILTERS}
        initialSorting={{ key: 'name', order: 'asc' }}
        actions={() =>
          noun === '속성' && (
            <Select
              size="sm"
              className="w-48"
              aria-label="엔터티"
              options={entities}
              value={shownEntity}
              onChange={(option) => setEntity(option?.value)}
            />
          )
        }
        emptyText={
          result ? undefined : `상단의 '실행' 버튼을 클릭하여 ${noun}${objectParticle(noun)} 추출하세요.`
        }
      />
      {fitness.dialog}
    </>
  );
}
