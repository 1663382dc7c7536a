import {
  deleteQualityCsvData,
  qualityCsvDataId,
  saveQualityColumns,
  saveQualityCsvData,
} from '@/analysis/quality/files/qualityCsvData';
import { readDataRows, readFirstRows } from '@/analysis/quality/files/readDataRows';
import type { ReadingOptions } from '@/analysis/quality/files/records';
import type { StepJob } from '@/analysis/workflow/defineWorkflow';
import { encodingOf } from '@/core/csv/readCsvFile';
import { findModel } from '@/core/state/store';
import { sparingly } from '@/core/support/sparingly';
import { UserError } from '@/core/support/UserError';
import {
  type EntityWithAttributes,
  extractEntitiesWithAttributes,
} from '@/model/attributes/extractEntitiesWithAttributes';
import type { ModelRecord } from '@/model/records/model';
import { findFittingTables } from './findFittingTables';
import type { QualitySurvey, RowsKept, SurveyCsvFile, TargetSelection } from './records';
import { findColumns, headerRowOf, keepDecisions } from './surveyColumns';
import { surveyedFile } from './surveyedFile';

type Job = StepJob<QualitySurvey, TargetSelection>;

const MAX_FILE_BYTES = 500 * 1024 * 1024;
/** How long the rows of a file may be as JSON text to be kept. Longer ones are surveyed, but can't be looked into. */
const MAX_KEPT_LENGTH = 50 * 1024 * 1024;

export const NEW_SELECTION: TargetSelection = {
  encoding: 'UTF-8',
  hasHeaderLine: true,
  rowLimit: null,
  hasTableInfo: true,
  columns: [],
};

export const TOO_MANY_ROWS =
  '행이 너무 많아 상세데이터에서 조회할 수 없습니다. 건수제한을 선택하면 조회할 수 있습니다.';

const GARBLED = '깨진 글자가 있습니다. 인코딩을 확인해주세요.';

export const formatFileSize = (bytes: number): string =>
  bytes > 1024 * 1024 ? `${(bytes / 1024 / 1024).toFixed(1)}MB` : `${(bytes / 1024).toFixed(1)}KB`;

/** A table as an open model has it now. */
export const tableOf = (model: ModelRecord, { entity, entityId, entityName }: EntityWithAttributes) => ({
  modelKey: model.key,
  modelName: model.modelName || model.key,
  entityId,
  entityName,
  tableName: entity.data.physicalName ?? '',
});

/** The choices with the columns that follow from them. What the model has of the table may have changed. */
export function withColumns(selection: TargetSelection): TargetSelection {
  const { selectedEntity } = selection;
  const model = findModel(selectedEntity?.modelKey ?? '');
  const [table] =
    model && selectedEntity
      ? extractEntitiesWithAttributes(model, { entityIds: [selectedEntity.entityId] })
      : [];
  return {
    ...selection,
    selectedEntity: model && table && tableOf(model, table),
    columns: findColumns(selection, table?.attributes ?? []),
  };
}

/** `withColumns`, with what the user has decided for the columns that stay. */
export function withFreshColumns(selection: TargetSelection): TargetSelection {
  const fresh = withColumns(selection);
  return { ...fresh, columns: keepDecisions(fresh.columns, selection.columns) };
}

export function refuseFile({ name, size }: File): string | undefined {
  if (!/\.csv$/i.test(name)) return 'CSV 파일만 업로드 가능합니다.';
  if (size > MAX_FILE_BYTES) return '파일 크기는 500MB를 초과할 수 없습니다.';
}

const isReadAs = ({ read }: SurveyCsvFile, { encoding, hasHeaderLine, rowLimit }: ReadingOptions) =>
  read?.encoding === encoding && read.hasHeaderLine === hasHeaderLine && read.rowLimit === rowLimit;

/** How long a row is as JSON text. One as long as a file is only added up: writing it would take too long. */
function lengthOf(row: string[]): number {
  let letters = 0;
  for (const cell of row) letters += cell.length;
  return letters < 100_000 ? JSON.stringify(row).length : letters + 3 * row.length + 1;
}

/** Reads the whole file once, counts its rows, and keeps them if they aren't too many. */
async function readWhole(job: Job, selection: TargetSelection, csvFile: SurveyCsvFile) {
  const { encoding, hasHeaderLine, rowLimit, columns } = selection;
  const { name: fileName, size: fileSize } = csvFile;
  const id = qualityCsvDataId(csvFile);
  const file = await surveyedFile(csvFile);
  let kept: string[][] | undefined = [];
  let length = 1;
  let rowCount = 0;
  let isGarbled = false;
  const report = sparingly(job.report);
  for await (const piece of readDataRows(file, selection)) {
    rowCount = piece.rowCount;
    isGarbled ||= piece.isGarbled;
    for (const row of piece.rows) {
      if (!kept) break;
      length += lengthOf(row) + 1;
      if (length > MAX_KEPT_LENGTH) kept = undefined;
      else kept.push(row);
    }
    // Rows that will be too many in the end only take up room.
    const foreseen = (length / rowCount) * piece.expected;
    if (length > MAX_KEPT_LENGTH / 10 && foreseen > 2 * MAX_KEPT_LENGTH) kept = undefined;
    report({ message: `${rowCount.toLocaleString()}행 읽는 중...` });
    await job.breathe();
  }
  const options = { encoding, hasHeaderLine, rowLimit };
  const headerRow = headerRowOf(csvFile, hasHeaderLine);
  let rowsKept: RowsKept = 'tooMany';
  if (kept) {
    const isSaved = await saveQualityCsvData(
      { id, fileName, fileSize, ...options, columns, headerRow },
      kept,
    );
    rowsKept = isSaved ? 'kept' : 'failed';
  } else await deleteQualityCsvData(id);
  return { ...csvFile, read: { ...options, rowCount, rowsKept, isGarbled } };
}

/** The choices for another file. A table goes unless it alone fits: it is that of the file before. */
function withNewFile(selection: TargetSelection, csvFile: SurveyCsvFile): TargetSelection {
  const { selectedEntity, hasHeaderLine } = selection;
  const model = findModel(selectedEntity?.modelKey ?? '');
  const fitting = model ? findFittingTables(model, headerRowOf(csvFile, hasHeaderLine), csvFile.name) : [];
  const stays = fitting.length === 1 && fitting[0].entityId === selectedEntity?.entityId;
  return withFreshColumns({ ...selection, csvFile, selectedEntity: stays ? selectedEntity : undefined });
}

/** Reads a file that was chosen, or the one there is in another way. */
export async function loadSurveyCsv(job: Job, chosen: TargetSelection, file: File) {
  const encoding = await encodingOf(file, chosen.encoding);
  const choices = { ...chosen, encoding };
  const { rowLimit, hasHeaderLine } = choices;
  const firstRows = await readFirstRows(file, encoding);
  const { name, size, lastModified } = file;
  const csvFile = { name, size, lastModified, file, firstRows };
  const isSameFile = !!choices.csvFile && qualityCsvDataId(choices.csvFile) === qualityCsvDataId(file);
  const loaded = isSameFile ? withFreshColumns({ ...choices, csvFile }) : withNewFile(choices, csvFile);
  job.keep(loaded);
  // The columns are noted when the user has chosen them.
  const whole = await readWhole(job, { ...loaded, columns: [] }, csvFile);
  const { rowCount, rowsKept, isGarbled } = whole.read;
  const remarks = [rowsKept === 'tooMany' && TOO_MANY_ROWS, isGarbled && GARBLED].filter(Boolean);
  const limit = rowLimit ? ` (${rowLimit.toLocaleString()}건 제한)` : '';
  const columnCount = headerRowOf(csvFile, hasHeaderLine).length;
  job.say(
    [
      `CSV 파일 로드 완료: ${columnCount}개 컬럼, ${rowCount.toLocaleString()}건${limit}, ${formatFileSize(size)} [${encoding}]`,
      ...remarks,
    ].join(' '),
  );
  return { ...loaded, csvFile: whole, completed: false };
}

/** Confirms what is to be surveyed. */
export async function saveTargetSelection(job: Job): Promise<TargetSelection> {
  const selection = withFreshColumns(job.results.step1 ?? NEW_SELECTION);
  const { csvFile, columns, hasTableInfo, selectedEntity } = selection;
  const targetCount = columns.filter(({ isTarget }) => isTarget).length;
  if (!csvFile) throw new UserError('CSV 파일을 업로드해주세요.');
  if (hasTableInfo && !selectedEntity) throw new UserError('테이블을 선택해주세요.');
  if (targetCount === 0) throw new UserError('최소 1개 이상의 조사대상 컬럼을 선택해주세요.');

  // The rows kept of this file may have given way to those of others.
  const isRead =
    isReadAs(csvFile, selection) &&
    (csvFile.read?.rowsKept === 'tooMany' || (await saveQualityColumns(qualityCsvDataId(csvFile), columns)));
  const read = isRead ? csvFile : await readWhole(job, selection, csvFile);
  job.say(`대상선정 완료: ${targetCount}개 컬럼, ${(read.read?.rowCount ?? 0).toLocaleString()}건`);
  return { ...selection, csvFile: read, completed: true };
}
