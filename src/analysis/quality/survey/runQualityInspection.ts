/*
 * Streams the rows of the chosen CSV file once through a single set of column profiles, then
 * flattens the findings into numbered result rows. The list of target columns is fixed before
 * reading, and its order ties each set of findings back to its column. Results can be built only
 * after the last piece, since each of them carries the total number of rows.
 */
import { progressOf } from '@/analysis/asking/progress';
import { readDataRows } from '@/analysis/quality/files/readDataRows';
import { profileColumns } from '@/analysis/quality/profiling/profileColumns';
import type { StepJob } from '@/analysis/workflow/defineWorkflow';
import { sparingly } from '@/core/support/sparingly';
import { UserError } from '@/core/support/UserError';
import type { QualityResultRow, QualityRunResult, QualitySurvey } from './records';
import { targetColumnsOf } from './ruleSelection';
import { surveyedFile } from './surveyedFile';
import { surveyedTable } from './surveyedTable';

/**
 * Counted in cells, not rows, so that wide files give way as often as narrow ones.
 */
const CELLS_BETWEEN_BREATHS = 2000;
/** A longer text in a result is cut: nobody reads it to its end, and some are as long as a file. */
const MOST_LETTERS = 1000;

const shorten = (text: string) => (text.length > MOST_LETTERS ? `${text.slice(0, MOST_LETTERS)}…` : text);

/** Reads the file once and finds out about every column what the chosen rules tell. */
export async function runQualityInspection(job: StepJob<QualitySurvey>): Promise<QualityRunResult> {
  const { step1: selection, step2 } = job.results;
  const columns = targetColumnsOf(selection, step2);
  // This also guards the division by the number of columns below.
  if (!selection?.csvFile || columns.length === 0) throw new UserError('조사 대상이 설정되지 않았습니다.');

  const file = await surveyedFile(selection.csvFile);
  const profiles = profileColumns(columns);
  job.report({ message: '파일 분석 중...' });
  const report = sparingly(job.report);
  let totalRows = 0;
  // With 10 columns the job breathes every 200 rows, with 3,000 at every row. Rounding up keeps
  // the step at 1 or more: a remainder by 0 is NaN, and the loop would never breathe.
  const rowsBetweenBreaths = Math.ceil(CELLS_BETWEEN_BREATHS / columns.length);
  for await (const { rows, rowCount, expected } of readDataRows(file, selection)) {
    for (const [i, row] of rows.entries()) {
      if (i % rowsBetweenBreaths === 0) await job.breathe();
      profiles.accumulate(row);
    }
    // The count already runs across the pieces, so it replaces the last one instead of being
    // added. It stays 0 if no piece comes.
    totalRows = rowCount;
    const { percentage = 0, ...progress } = progressOf(
      rowCount,
      expected,
      `${rowCount.toLocaleString()}행 처리 중...`,
    );
    // 100 is held back, as the findings are still to be worked out after the last row.
    report({ ...progress, percentage: Math.min(percentage, 99) });
  }

  const { modelName, tableName, entityName } = surveyedTable(selection);
  const subject = {
    modelName: modelName || job.model.modelName,
    // A table or an attribute may have no physical name yet.
    tableName: tableName || entityName,
    entityName,
  };
  const results: QualityResultRow[] = [];
  for (const [i, findings] of profiles.finalize().entries()) {
    const { columnName, attributeName, columnType } = columns[i];
    for (const { rule, result } of findings) {
      // A bare value has no count of its own. A null counts as an object here and stays null,
      // which is why `found` is read with `?.` below; it ends as the text "null".
      const found = typeof result === 'object' ? result : { value: result, count: null };
      results.push({
        id: results.length,
        ...subject,
        columnName: columnName || attributeName,
        attributeName,
        columnType,
        ruleCode: rule.code,
        ruleName: rule.name,
        resultValue: shorten(String(found?.value ?? null)),
        resultCount: found?.count ?? null,
        totalCount: totalRows,
      });
    }
  }
  // A selected table may still be there when the survey goes without one, so the flag decides.
  // Without a table, all columns of the file are noted, not just those surveyed, to find fitting
  // tables later.
  const entity = selection.hasTableInfo ? selection.selectedEntity : undefined;
  const target = entity
    ? { modelKey: entity.modelKey, entityId: entity.entityId }
    : { modelKey: job.model.key, fileColumns: selection.columns.map(({ columnName }) => columnName) };
  return { target, totalRows, results };
}
