import { useMemo } from 'react';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { useAppSelector } from '@/core/state/store';
import { importedResults } from './importedResults';
import { listTargets, matchColumns } from './matchColumns';
import type { QualityApply } from './records';
import { groupByColumn } from './sourceColumns';

/** The surveyed columns and where they go, as things stand now. */
export function useMappings() {
  const { results } = useStepRun<QualityApply, 'step2'>();
  const surveys = useAppSelector((state) => state.base.daExtension.qualityInspectionWorkflow);
  const models = useAppSelector((state) => state.base.common.multiModelData);
  const rows = importedResults(results.step1, surveys);
  const decided = results.step2?.mappings;

  const columns = useMemo(() => groupByColumn(rows).filter(({ columnName }) => columnName), [rows]);
  const targets = useMemo(() => listTargets(Object.values(models)), [models]);
  const mappings = useMemo(() => matchColumns(columns, targets, decided), [columns, targets, decided]);
  return { columns, targets, mappings };
}
