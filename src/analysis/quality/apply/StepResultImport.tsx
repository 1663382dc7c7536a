/*
 * Takes survey results either from a stored run or from a CSV file and keeps them, with their
 * source, as the result of the first step. A stored run is taken over at once through change,
 * while a file is read and checked inside run, so that a bad one fails without giving a result.
 * The radio buttons choose just what is shown: stored results stay as they are until others are
 * taken. Table and counts are worked out from the rows at each rendering.
 */
import { Check, FileUp } from 'lucide-react';
import { useState } from 'react';
import { readQualityResultCsv } from '@/analysis/quality/results/readQualityResultCsv';
import { QUALITY_RESULT_CSV_HEADERS } from '@/analysis/quality/results/resultCsv';
import { twoNames } from '@/analysis/quality/survey/columns';
import type { QualityResultRow } from '@/analysis/quality/survey/records';
import { runMessageOf } from '@/analysis/workflow/runStep';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { tellUser } from '@/core/bus/tellUser';
import { pickFile } from '@/core/host/pickFile';
import { useAppSelector } from '@/core/state/store';
import { UserError } from '@/core/support/UserError';
import { labelModels } from '@/model/records/labelModels';
import { Alert, Button, classNames, Radio } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import { ResultTable } from '@/ui/table/ResultTable';
import { importedResults, listStoredRuns, type StoredRun } from './importedResults';
import type { QualityApply, QualityImportSelection } from './records';
import { groupByColumn } from './sourceColumns';

/**
 * Entity and attribute names are shown together with the physical ones. A rule without a name is
 * shown by its code, and a missing count as an empty cell, whereas a count of 0 still reads 0.
 */
const COLUMNS: ResultColumn<QualityResultRow>[] = [
  { key: 'tableName', header: '테이블명', text: (row) => twoNames(row.tableName, row.entityName) },
  { key: 'columnName', header: '컬럼명', text: (row) => twoNames(row.columnName, row.attributeName) },
  { key: 'rule', header: '조사규칙', text: ({ ruleName, ruleCode }) => ruleName || ruleCode },
  { key: 'value', header: '조사결과값', text: ({ resultValue }) => resultValue },
  { key: 'count', header: '결과개수', text: ({ resultCount }) => resultCount?.toLocaleString() ?? '' },
  { key: 'total', header: '대상건수', text: ({ totalCount }) => totalCount.toLocaleString() },
];

const tellTaken = ({ length }: QualityResultRow[]) => `${length}개의 조사결과를 가져왔습니다.`;

/** Chooses the results that are to be written into models. */
export function StepResultImport() {
  const { result, change, run } = useStepRun<QualityApply, 'step1'>();
  const surveys = useAppSelector((state) => state.base.daExtension.qualityInspectionWorkflow);
  // Starts with the source of the stored result, so that opening the step again shows what was
  // taken before.
  const [source, setSource] = useState<QualityImportSelection['dataSource']>(result?.dataSource ?? 'survey');
  const [error, setError] = useState<string>();
  const models = useAppSelector((state) => state.base.common.multiModelData);
  const labels = labelModels(Object.values(models));
  const runs = listStoredRuns(surveys);
  // Rows are shown only under the source they came from. After a survey was taken, switching to
  // CSV hides its rows and switching back shows them again. An error hides them too, so that old
  // rows don't pass for those of the file that failed.
  const isShown = result?.dataSource === source && !error;
  const rows = isShown ? importedResults(result, surveys).results : [];

  // Clears the error first, as isShown would otherwise keep the newly taken rows hidden.
  const take = (selection: QualityImportSelection) => {
    setError(undefined);
    change(selection);
    tellUser(tellTaken(selection.inspectionResults));
  };
  const upload = async () => {
    const file = await pickFile('.csv');
    if (!file) return;
    // Comes after the check for a file: closing the chooser leaves an earlier error in place.
    setError(undefined);
    const outcome = await run(async ({ say }) => {
      const { headers, errors, results } = await readQualityResultCsv(file);
      // Without headers there is nothing to compare, so the reader's own errors are told. This
      // must come before the look at headers.missing.
      if (!headers) throw new UserError(errors.join(' '));
      if (headers.missing.length > 0) {
        throw new UserError(`CSV 형식이 올바르지 않습니다. 누락된 컬럼: ${headers.missing.join(', ')}`);
      }
      say(tellTaken(results));
      // Copies plain values out of the File, which itself would turn into an empty object in JSON.
      const { name, size, lastModified } = file;
      return { dataSource: 'csv', csvFile: { name, size, lastModified }, inspectionResults: results };
    });
    // A run can end undone without an error, and then there is nothing to tell. The message is
    // kept here so that it stays on the screen below the file button.
    if (!outcome.isDone && outcome.error) setError(runMessageOf(outcome.error));
  };

  // Needs a run with at least one result, because the first row gives the table name and the
  // fallback for the model's name. The mark for unsaved appears only where completed is false, not
  // where it is undefined.
  const runLine = ({ key, target, results: [first], results, timestamp, completed }: StoredRun) => {
    // Under the CSV source, or while an error is shown, no run counts as chosen, even if its key
    // is still stored.
    const isChosen = isShown && result?.selectedWorkflowKey === key;
    return (
      <button
        key={key}
        type="button"
        aria-pressed={isChosen}
        className={classNames('quality-run', isChosen && 'quality-run-chosen')}
        onClick={() =>
          take({ dataSource: 'survey', selectedWorkflowKey: key, target, inspectionResults: results })
        }
      >
        <strong>
          {[first.tableName, labels.get(target.modelKey) ?? first.modelName].filter(Boolean).join(' - ')}
        </strong>
        <span>
          {results.length.toLocaleString()}개 결과 | {new Date(timestamp).toLocaleString('ko-KR')}
          {completed === false && ' (미저장)'}
        </span>
      </button>
    );
  };

  // Rows without a column name still count as results, but not as a column.
  const columns = groupByColumn(rows).filter(({ columnName }) => columnName);
  // Each table counts once, and rows without a table name add none: rows for A, A, B and one
  // without a name give 2.
  const tableCount = new Set(rows.map(({ tableName }) => tableName).filter(Boolean)).size;
  return (
    <>
      <div className="quality-bar">
        <strong>데이터 소스 선택</strong>
        <Radio.Group
          aria-label="데이터 소스 선택"
          value={source}
          onChange={(next: QualityImportSelection['dataSource']) => {
            // Changes the local choice and not the stored result. The error goes as well, since it
            // belonged to the source that was left.
            setSource(next);
            setError(undefined);
          }}
        >
          <Radio value="survey">품질조사 결과 사용</Radio>
          <Radio value="csv">CSV 파일 업로드</Radio>
        </Radio.Group>
      </div>
      {source === 'survey' && runs.length > 0 && <div className="quality-runs">{runs.map(runLine)}</div>}
      {source === 'survey' && runs.length === 0 && (
        <p className="text-quiet">사용 가능한 품질조사 결과가 없습니다. 품질조사를 먼저 실행해주세요.</p>
      )}
      {source === 'csv' && (
        <>
          <div className="quality-bar">
            <Button size="sm" icon={<FileUp />} onClick={() => void upload()}>
              {isShown ? '다른 파일 선택' : 'CSV 파일 선택'}
            </Button>
            {isShown && result.csvFile && (
              <span className="quality-good">
                <Check size={14} aria-hidden /> {result.csvFile.name} (
                {(result.csvFile.size / 1024).toFixed(1)} KB)
              </span>
            )}
          </div>
          <p className="text-quiet">예상 CSV 형식: {QUALITY_RESULT_CSV_HEADERS.join(', ')}</p>
        </>
      )}
      {error && (
        <Alert type="danger" className="shrink-0">
          {error}
        </Alert>
      )}
      {rows.length > 0 && (
        <>
          <div className="quality-bar">
            <span>테이블 {tableCount}</span>
            <span>컬럼 {columns.length}</span>
            <strong>조사결과 {rows.length.toLocaleString()}건</strong>
          </div>
          <ResultTable
            label="조사결과"
            rows={rows}
            columns={COLUMNS}
            rowKey={({ id }) => `${id}`}
            rowHeight={44}
          />
          <p className="quality-good">
            결과는 자동으로 저장됩니다. 상단의 "2. 모델 매핑" 탭을 클릭하여 다음 단계로 진행하세요
          </p>
        </>
      )}
    </>
  );
}
