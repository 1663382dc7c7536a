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
  const activeKey = useAppSelector((state) => state.base.common.modelInfo.key);
  const { results: rows, target, timestamp: surveyedAt = '' } = importedResults(results.step1, surveys);
  // A file of results tells only the name of their model.
  const surveyedKey = target?.modelKey ?? rows[0]?.modelName;
  const { step1, step2 } = results;
  // Earlier versions didn't note the name: what they decided is about the file if that has been there since.
  const isOfFile = !!step1?.timestamp && (step2?.timestamp ?? '') >= step1.timestamp;
  const decidedFor = step2?.surveyedKey ?? (isOfFile ? surveyedKey : undefined);
  const decided = decidedFor === surveyedKey ? step2?.mappings : undefined;

  const columns = useMemo(() => groupByColumn(rows).filter(({ columnName }) => columnName), [rows]);
  const targets = useMemo(() => listTargets(Object.values(models)), [models]);
  const survey = useMemo(() => ({ target, activeKey }), [target, activeKey]);
  const mappings = useMemo(
    () => matchColumns(columns, targets, survey, decided),
    [columns, targets, survey, decided],
  );
  return {
    columns,
    targets,
    mappings,
    survey,
    surveyedKey,
    /** Since when these figures are here: they were chosen then, or surveyed anew. */
    since: [surveyedAt, step1?.timestamp ?? ''].sort()[1],
  };
}
