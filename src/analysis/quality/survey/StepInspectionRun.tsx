/*
 * Runs the inspection over the columns and rules that the first two steps settled on, and lists
 * what it found. A finished run is held with `completed: false`, and saving notes the same result
 * again with `completed: true`. The table, the CSV export and the transfer to the model all read
 * that one `result`, whether it is saved or not. The transfer looks the model up by the key inside
 * the result, lets `findSurveyed` match the rows to attributes, and passes these to
 * `applyToModels`.
 */
import { Save, Waypoints } from 'lucide-react';
import { applyToModels } from '@/analysis/quality/apply/applyToModels';
import { BARE_FROM, QUALITY_RESULT_CSV_HEADERS, toCsvCells } from '@/analysis/quality/results/resultCsv';
import { ResultFoot } from '@/analysis/results/ResultFoot';
import { SaveButton } from '@/analysis/results/SaveButton';
import { datedName, saveCsv } from '@/analysis/results/saveResult';
import { StepHead } from '@/analysis/workflow/StepHead';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { tellUser } from '@/core/bus/tellUser';
import { findModel } from '@/core/state/store';
import { Button } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import { ResultTable } from '@/ui/table/ResultTable';
import { twoNames } from './columns';
import { findSurveyed } from './findSurveyed';
import type { QualityResultRow, QualityRunResult, QualitySurvey } from './records';
import { countRules, targetColumnsOf } from './ruleSelection';
import { runQualityInspection } from './runQualityInspection';
import { TypeBadge } from './TypeBadge';
import { formatFileSize } from './targetSelection';

const COLUMNS: ResultColumn<QualityResultRow>[] = [
  { key: 'modelName', header: '모델명', text: ({ modelName }) => modelName },
  { key: 'tableName', header: '테이블명', text: (row) => twoNames(row.tableName, row.entityName) },
  { key: 'columnName', header: '컬럼명', text: (row) => twoNames(row.columnName, row.attributeName) },
  {
    key: 'columnType',
    header: '컬럼유형',
    width: '0 0 6rem',
    cell: ({ columnType }) => <TypeBadge type={columnType} />,
  },
  { key: 'ruleCode', header: '조사규칙코드', text: ({ ruleCode }) => ruleCode, width: '0 0 8rem' },
  { key: 'ruleName', header: '조사명', text: ({ ruleName }) => ruleName, width: '0 0 8rem' },
  { key: 'resultValue', header: '조사결과값', text: ({ resultValue }) => resultValue },
  {
    key: 'totalCount',
    header: '조사대상건수',
    text: ({ totalCount }) => totalCount.toLocaleString(),
    width: '0 0 8rem',
  },
];

/**
 * A shared constant keeps `rows` the same array from render to render while there is no result; a
 * literal `[]` in the component would be a new one each time.
 */
const NO_ROWS: QualityResultRow[] = [];

/** Writes the figures into the model that the file was surveyed for, whatever is chosen by now. */
function applyToModel(result: QualityRunResult): void {
  const model = findModel(result.target.modelKey);
  // A missing model leads to an empty list instead of an early return, so `count` and `remarks`
  // exist for the messages that follow.
  const { count, remarks } = applyToModels(model ? findSurveyed(model, result) : []);
  const told = `품질조사 결과가 모델에 반영되었습니다. (${count}개 속성)`;
  // The missing model is told first, since a count of zero would otherwise be blamed on the file.
  // With a count above zero, the remarks are added to the success message; with zero they replace
  // it, and the general text about unmatched tables appears only if there are no remarks.
  if (!model) tellUser('모델 정보를 찾을 수 없습니다.', 'warning');
  else if (count > 0) tellUser([told, ...remarks].join(' '));
  else tellUser(remarks.join(' ') || '조사한 파일의 컬럼과 맞는 테이블이 모델에 없습니다.', 'warning');
}

/** Surveys the file by the chosen rules. */
export function StepInspectionRun() {
  const { results, result, canRun, outdatedHint, run, note, model } = useStepRun<QualitySurvey, 'step3'>();
  const { step1, step2 } = results;
  // Derived from the present choices in steps 1 and 2, not from the result. The counts in the head
  // can therefore differ from the rows below once a choice has changed after the run.
  const columns = targetColumnsOf(step1, step2);
  const rows = result?.results ?? NO_ROWS;
  // Only an explicit `false` marks a result as unsaved; one without the flag counts as saved.
  const isSaved = result && result.completed !== false;

  const inspect = async () => {
    const outcome = await run(async (job) => {
      const found = await runQualityInspection(job);
      job.say(
        `조사 완료: ${found.totalRows.toLocaleString()}행, ${found.results.length}개 결과. 저장 버튼을 눌러 결과를 저장하세요.`,
      );
      // The flag comes after the spread so that it wins over whatever `found` carries. It is what
      // makes the save button and the unsaved mark appear.
      return { ...found, completed: false };
    });
    // An outcome that is neither done nor an error is one that was stopped. Errors are
    // deliberately left out of this message.
    if (!outcome.isDone && !outcome.error) tellUser('조사가 중단되었습니다.');
  };
  const save = () => {
    if (!result) return;
    note({ ...result, completed: true });
    tellUser('조사 결과가 저장되었습니다.');
  };
  // The file is named after the model in the first row. `||` also passes over an empty name, so a
  // survey without a model, or without rows, takes the name of the current model instead.
  const exportCsv = () =>
    saveCsv(
      datedName('품질조사결과', rows[0]?.modelName || model.modelName),
      QUALITY_RESULT_CSV_HEADERS.join(),
      rows.map(toCsvCells),
      undefined,
      BARE_FROM,
    );

  // The checks go from the earliest obstacle to the latest, and the first that holds is shown. An
  // outdated result is thus reported before an unsaved one, and a saved, current result gives
  // `false`, which means no hint.
  const hint = () => {
    if (!canRun) return 'Step 1 (대상선정)과 Step 2 (적용조사규칙)를 먼저 완료하세요.';
    if (!result) return '실행 버튼을 눌러 조사를 시작하세요';
    if (outdatedHint) return outdatedHint;
    return !isSaved && '조사가 완료되었습니다. 저장 버튼을 눌러 결과를 저장하세요.';
  };
  return (
    <>
      <StepHead
        runLabel={result ? '다시 실행' : '실행'}
        canRun={canRun}
        onRun={() => void inspect()}
        hint={hint()}
      >
        <span>조사대상 컬럼: {columns.length}개</span>
        <span>적용 규칙 수: {countRules(columns)}개</span>
        <span>예상 결과: {countRules(columns)}개</span>
        <span>
          CSV 파일: {step1?.csvFile ? `${step1.csvFile.name} (${formatFileSize(step1.csvFile.size)})` : '-'}
        </span>
        {result && !outdatedHint && (
          <span className="quality-good">✓ {result.totalRows.toLocaleString()}행 처리 완료</span>
        )}
      </StepHead>
      {result && (
        <div className="quality-bar">
          <strong>
            조사 완료: {result.totalRows.toLocaleString()}행, {rows.length}개 결과{!isSaved && ' (미저장)'}
          </strong>
          <span className="grow" />
          {!isSaved && (
            <Button size="xs" icon={<Save />} onClick={save}>
              저장
            </Button>
          )}
          <Button
            size="xs"
            icon={<Waypoints />}
            title="품질조사 결과를 모델의 각 속성에 반영합니다"
            onClick={() => applyToModel(result)}
          >
            모델에 반영
          </Button>
          <SaveButton onSave={exportCsv}>CSV 내보내기</SaveButton>
        </div>
      )}
      <ResultTable
        label="조사 결과"
        rows={rows}
        columns={COLUMNS}
        rowKey={({ id }) => `${id}`}
        rowHeight={44}
        emptyText="실행 버튼을 눌러 조사를 시작하세요"
      />
      <ResultFoot label="조사일시" timestamp={result?.timestamp} />
    </>
  );
}
