/*
 * Runs the summary step: it picks the source of the results, reads an uploaded file and passes the
 * rows to heatmap and list. Source, upload and filter are kept in the result of the step, so each
 * change goes through withState, which works out anew whether the step is completed. The findings
 * about a file are local state and are gone once the component is unmounted. An upload is picked,
 * read and checked, and then stored if its headers are complete.
 */
import { Check, FileUp } from 'lucide-react';
import { useState } from 'react';
import { readQualityResultCsv } from '@/analysis/quality/results/readQualityResultCsv';
import { QUALITY_RESULT_CSV_HEADERS, type ResultCsvCheck } from '@/analysis/quality/results/resultCsv';
import type { QualityResultRow, QualitySurvey, ResultSummary } from '@/analysis/quality/survey/records';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { pickFile } from '@/core/host/pickFile';
import { Blank, Button, Radio } from '@/ui/kit';
import { CsvCheck } from './CsvCheck';
import { QualityHeatmap } from './QualityHeatmap';
import { QualityResultList } from './QualityResultList';

/**
 * One array for all renders. A new [] each time would look like changed data to code that compares
 * by identity.
 */
const NO_ROWS: QualityResultRow[] = [];

/** Why there is nothing to sum up. */
function NoResults({ source, isRefused }: { source: ResultSummary['dataSource']; isRefused: boolean }) {
  const lines = () => {
    // The source is asked first, since a refused file matters for CSV alone. What remains is that
    // no file has been refused, and the expected headers are listed as help.
    if (source === 'survey') {
      return ['조사 결과가 없습니다', '3단계 조사실행에서 조사를 먼저 실행하세요.'];
    }
    if (isRefused) {
      return [
        'CSV 파일 형식 오류',
        '올바른 형식의 CSV 파일을 업로드하세요.',
        '3단계 조사실행에서 내보낸 CSV 파일 형식과 동일해야 합니다.',
      ];
    }
    return [
      'CSV 파일을 업로드하세요',
      '3단계 조사실행에서 내보낸 CSV 파일을 업로드하여 결과를 확인할 수 있습니다.',
      `예상 CSV 헤더: ${QUALITY_RESULT_CSV_HEADERS.join(', ')}`,
    ];
  };
  return <Blank lines={lines()} />;
}

/** Sums up the results of the survey, or those in a file. */
export function StepResultSummary() {
  const { results, result, change, run } = useStepRun<QualitySurvey, 'step4'>();
  // Without a survey the time is '', and any text that is not empty compares as greater, so an
  // earlier summary stays current.
  const { results: surveyed = NO_ROWS, timestamp: surveyedAt = '' } = results.step3 ?? {};
  // What was on show before there were these results says nothing about them.
  const isCurrent = !!result && result.timestamp > surveyedAt;
  // An outdated summary falls back to the survey, with no upload and no filter.
  const { dataSource = 'survey', uploaded, selectedFilter } = (isCurrent && result) || {};
  const [check, setCheck] = useState<ResultCsvCheck & { fileName: string }>();
  const rows = (dataSource === 'csv' && uploaded?.results) || surveyed;

  /** The step counts as done with the results of the survey, or with a file that has passed its check. */
  const withState = (summary: ResultSummary) => ({
    ...summary,
    completed: summary.dataSource === 'survey' || !!summary.uploaded?.isValid,
  });
  // Fields that are left out keep their present value, but a field given as undefined replaces it.
  // That is how the filter is cleared.
  const show = (summary: Partial<ResultSummary>) =>
    change(withState({ dataSource, uploaded, selectedFilter, ...summary }));
  const upload = async () => {
    const file = await pickFile('.csv');
    // Cancelling the choice ends here, before run, so the step keeps its state.
    if (!file) return;
    await run(async () => {
      // The rows are split off, so that the local state holds the findings without a second
      // reference to the data.
      const { results: read, ...found } = await readQualityResultCsv(file);
      setCheck({ ...found, fileName: file.name });
      // Headers are absent when reading failed, and undefined === 0 is false. A file with all
      // headers but errors in some rows is readable: its complete rows are shown, while isValid
      // stays false and the step is not completed.
      const isReadable = found.headers?.missing.length === 0;
      return withState({
        dataSource: 'csv',
        uploaded: isReadable ? { fileName: file.name, isValid: found.isValid, results: read } : undefined,
        selectedFilter: isReadable ? undefined : selectedFilter,
      });
    });
  };

  return (
    <>
      <div className="quality-bar">
        <strong>데이터 소스:</strong>
        <Radio.Group
          aria-label="데이터 소스"
          value={dataSource}
          onChange={(source: ResultSummary['dataSource']) => {
            // Findings, upload and filter belong to the former source, so they go together with
            // it.
            setCheck(undefined);
            show({ dataSource: source, uploaded: undefined, selectedFilter: undefined });
          }}
        >
          <Radio value="survey" disabled={surveyed.length === 0}>
            이전 단계 결과{' '}
            {surveyed.length > 0 ? (
              `(${surveyed.length.toLocaleString()}건)`
            ) : (
              <span className="quality-warning">(조사 결과 없음)</span>
            )}
          </Radio>
          <Radio value="csv">CSV 파일 업로드</Radio>
        </Radio.Group>
        {dataSource === 'csv' && (
          <>
            <Button size="xs" icon={<FileUp />} onClick={() => void upload()}>
              파일 선택
            </Button>
            <span>{check?.fileName ?? uploaded?.fileName}</span>
            {uploaded?.isValid && (
              <span className="quality-good">
                <Check size={14} aria-hidden /> 검증완료 ({uploaded.results.length.toLocaleString()}건)
              </span>
            )}
          </>
        )}
      </div>
      {check && !check.isValid && <CsvCheck check={check} />}
      {rows.length > 0 ? (
        <>
          <QualityHeatmap
            results={rows}
            filter={selectedFilter}
            onFilter={(filter) => show({ selectedFilter: filter })}
          />
          <QualityResultList
            results={rows}
            filter={selectedFilter}
            onClearFilter={() => show({ selectedFilter: undefined })}
          />
        </>
      ) : (
        <NoResults source={dataSource} isRefused={!!check && !check.isValid} />
      )}
    </>
  );
}
