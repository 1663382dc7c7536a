/*
 * Offers the attributes of the target models for download, takes a corrected file back and has its
 * columns mapped to fields. The setup is the result of this step: before there is one, a first
 * setup is worked out from the attributes, and uploads and edits in the grid store a new one. Such
 * a setup is marked as not completed until a comparison has run. Uploading and comparing both go
 * through `run`, the first with its own job and the second with the job of the workflow, and only
 * a comparison that is done leads on to the second step.
 */
import { Upload } from 'lucide-react';
import { useMemo, useState } from 'react';
import { SaveButton } from '@/analysis/results/SaveButton';
import { datedName, savePlainCsv } from '@/analysis/results/saveResult';
import type { StepJob } from '@/analysis/workflow/defineWorkflow';
import { StepHead } from '@/analysis/workflow/StepHead';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { pickFile } from '@/core/host/pickFile';
import { tellAbout } from '@/core/state/tellAbout';
import { listFirst } from '@/model/records/names';
import { Alert, Button } from '@/ui/kit';
import { batchCells, batchHeader, batchRowsOfAll, columnOf } from './batchColumns';
import { readCsvFile, type UploadCheck, uploadIn, validateAttributeCsv } from './batchUpload';
import { findOtherModels, namesOfModels } from './compareAttributes';
import { MappingGrid } from './MappingGrid';
import {
  type AttributeBatch,
  type BatchSetup,
  canCompare,
  correctedFields,
  firstSetupFor,
  mapAllByName,
} from './records';
import './batch.css';

const WARNINGS_TOLD = 5;

/** Gives the attributes out as a file, takes it back, and lets the user say how it is read. */
export function StepTargetSetup() {
  const { result, run, change, goToStep, targetModels, isProjectScope } = useStepRun<
    AttributeBatch,
    'step1'
  >();
  // Held by the screen and not by the workflow, so the reasons for a refusal are gone once the
  // screen is closed.
  const [refusals, setRefusals] = useState<string[]>([]);
  const rows = batchRowsOfAll(targetModels);
  const setup = result ?? firstSetupFor(rows);
  const { file, keyFields } = setup;
  const uploaded = file && uploadIn(file);
  // The keys matter as well as the file: after another key is ticked, the same rows may give other
  // warnings and another number of valid ones.
  const check = useMemo(() => uploaded && validateAttributeCsv(uploaded, keyFields), [uploaded, keyFields]);

  const modelNames = namesOfModels(rows);

  // The mark keeps the second step from making a plan out of a setup that was edited after its
  // comparison.
  const store = (next: BatchSetup) => change({ ...next, completed: false });
  const upload = async () => {
    const chosen = await pickFile('.csv');
    // The job prefers the result it finds when it runs, because the setup of this render may be
    // out of date once the user has chosen a file. Closing the file picker without a choice
    // changes nothing.
    if (chosen) await run((job) => takeFile(job, job.results.step1 ?? setup, chosen, setRefusals));
  };
  const compare = async () => {
    const { isDone } = await run();
    // When the comparison fails, the user stays here, where the setup can be corrected.
    if (isDone) goToStep('step2');
  };

  // Without attributes neither download, upload nor comparison is possible. Refusals show only
  // while there is no file, so an accepted upload hides them.
  return (
    <>
      <StepHead
        runLabel="비교 실행 및 다음 단계"
        canRun={rows.length > 0 && canCompare(setup)}
        onRun={() => void compare()}
      >
        <strong>작업 대상: 속성 {rows.length.toLocaleString()}개</strong>
        {modelNames.length > 0 && (
          <span title={modelNames.join(', ')}>수집 모델: {listFirst(modelNames, { most: 2 })}</span>
        )}
        <span>비교 키: {keyFields.map((field) => columnOf(field).label).join(' + ') || '-'}</span>
      </StepHead>
      <div className="batch-bar">
        <div className="batch-file">
          {uploaded && check ? (
            <UploadSummary rowCount={uploaded.rows.length} columnCount={uploaded.columns.length} {...check} />
          ) : (
            'CSV 파일을 업로드하면 매핑 설정을 할 수 있습니다'
          )}
        </div>
        <SaveButton
          disabled={rows.length === 0}
          onSave={() =>
            savePlainCsv(
              datedName('attribute_batch', isProjectScope ? 'project' : 'model'),
              batchHeader,
              rows.map(batchCells),
              `${rows.length}개 속성을 다운로드했습니다.`,
            )
          }
        >
          다운로드
        </SaveButton>
        <Button size="xs" icon={<Upload />} disabled={rows.length === 0} onClick={() => void upload()}>
          업로드
        </Button>
      </div>
      {!uploaded && refusals.length > 0 && (
        <Alert type="danger">
          {refusals.map((text) => (
            <p key={text}>{text}</p>
          ))}
        </Alert>
      )}
      <ScopeWarning setup={setup} modelNames={modelNames} />
      <div className="batch-bar">
        <strong>필드 매핑 설정</strong>
        <span className="text-quiet">
          (비교키 {keyFields.length}개, 수정 {correctedFields(setup).length}개)
        </span>
      </div>
      <MappingGrid setup={setup} example={rows[0]} onChange={store} />
    </>
  );
}

/** Reads a file with corrections, and how its columns fit the attributes. What can't be used is told to `refuse`. */
async function takeFile(
  { model, say }: StepJob<AttributeBatch>,
  setup: BatchSetup,
  chosen: File,
  refuse: (errors: string[]) => void,
) {
  const file = await readCsvFile(chosen);
  const { columns, rows } = uploadIn(file);
  const { errors, warnings, validRows } = validateAttributeCsv({ columns, rows }, setup.keyFields);
  // Called with an empty list too, which clears the reasons of an earlier refusal.
  refuse(errors);
  if (errors.length > 0) {
    // The user may have turned to another model while the file was read, so the message goes out
    // for the model of the job.
    tellAbout(model, `업로드 오류: ${errors[0]}`, 'warning');
    // The earlier file goes as well, and with it the mappings, which are positions in that file.
    // The keys stay, since they are fields of the attributes.
    return { ...setup, file: undefined, fieldMappings: {}, completed: false };
  }
  // Warnings don't stop the upload; they only add the counts of valid rows and warnings to the
  // message.
  say(
    warnings.length > 0
      ? `${rows.length}개 행 업로드 (유효: ${validRows}, 경고: ${warnings.length})`
      : `${rows.length}개 행을 업로드했습니다.`,
  );
  // The columns are mapped anew by name, since a position from the former file may be another
  // column in this one.
  return { ...setup, file, fieldMappings: mapAllByName(setup, columns), completed: false };
}

interface SummaryProps extends UploadCheck {
  rowCount: number;
  columnCount: number;
}

function UploadSummary({ rowCount, columnCount, validRows, warnings }: SummaryProps) {
  const [isOpen, setIsOpen] = useState(false);
  // With 8 warnings 5 are listed and "외 3개 더" follows; with 5 or fewer this isn't above 0 and the
  // line is left out.
  const more = warnings.length - WARNINGS_TOLD;
  return (
    <>
      <span>
        CSV 업로드 완료: <strong>{rowCount.toLocaleString()}행</strong>
      </span>
      <span>유효 {validRows.toLocaleString()}행</span>
      {warnings.length > 0 && (
        <span className="batch-warning">경고 {warnings.length.toLocaleString()}건</span>
      )}
      <span>컬럼 {columnCount}개</span>
      {warnings.length > 0 && (
        <Button size="xs" aria-expanded={isOpen} onClick={() => setIsOpen(!isOpen)}>
          상세
        </Button>
      )}
      {isOpen && (
        <div className="basis-full">
          <p>{warnings.length.toLocaleString()}개 경고 (무시하고 진행 가능)</p>
          {warnings.slice(0, WARNINGS_TOLD).map((text) => (
            <p key={text}>• {text}</p>
          ))}
          {more > 0 && <p>... 외 {more.toLocaleString()}개 더</p>}
        </div>
      )}
    </>
  );
}

/** Tells of models in the file that the step doesn't look at. */
function ScopeWarning({ setup, modelNames }: { setup: BatchSetup; modelNames: string[] }) {
  const { file } = setup;
  // Without attributes there are no model names to hold the file against.
  if (!file || modelNames.length === 0) return null;
  // `isMixed` decides what the user is told to expect: either the rows of the other models end as
  // errors, or they are compared with the present model wherever the keys agree, which could
  // correct the wrong attributes.
  const { others, isMixed } = findOtherModels(uploadIn(file), setup, modelNames);
  if (others.length === 0) return null;
  return (
    <Alert type="warning">
      <p>
        <strong>CSV에 포함된 모델이 현재 작업 범위에 없습니다</strong>
      </p>
      <p>• CSV 모델: {others.join(', ')}</p>
      <p>• 현재 수집 모델: {modelNames.join(', ')}</p>
      <p>
        {isMixed
          ? '→ 해당 모델의 속성은 "모델에 없는 속성" 오류로 표시됩니다. 프로젝트 범위를 선택하거나 올바른 모델을 선택해 주세요.'
          : '→ 비교키가 같으면 현재 모델의 속성과 비교합니다. 다른 모델의 파일이라면 올바른 모델을 선택해 주세요.'}
      </p>
    </Alert>
  );
}
