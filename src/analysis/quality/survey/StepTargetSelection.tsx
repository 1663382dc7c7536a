/*
 * Picks a CSV file, the model table that it belongs to if it has one, and the columns to survey.
 * Everything shown derives from `selection`, which is the step's result or `NEW_SELECTION`.
 * Choices made by hand build a changed copy that `decide` stores as uncompleted, while opening or
 * rereading a file goes through `read`, whose job ends in `loadSurveyCsv`. The save button calls
 * `run` without a job. Only the file that could not be read and the reading flag are kept in local
 * state.
 */
import { Save } from 'lucide-react';
import { useState } from 'react';
import type { ReadingOptions, SurveyColumn } from '@/analysis/quality/files/records';
import { StepHead } from '@/analysis/workflow/StepHead';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { listModels } from '@/core/state/store';
import { listFirst } from '@/model/records/names';
import { Button } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import { ResultTable } from '@/ui/table/ResultTable';
import { nameColumns } from './columns';
import { FileBar } from './FileBar';
import type { QualitySurvey, TargetSelection } from './records';
import { SavedNote } from './SavedNote';
import { turnColumnType, unmappedHeadersOf } from './surveyColumns';
import { surveyedFile } from './surveyedFile';
import { surveyedTable } from './surveyedTable';
import { TableChooser } from './TableChooser';
import { TypeBadge } from './TypeBadge';
import { loadSurveyCsv, NEW_SELECTION, withColumns, withFreshColumns } from './targetSelection';

/**
 * The number counts all the headers, while the list of names is limited: 12 unmapped headers show
 * as 12, with `listFirst` asked for at most 5.
 */
function UnmappedHeaders({ headers }: { headers: string[] }) {
  if (headers.length === 0) return null;
  return (
    <p className="quality-warning">
      ⚠️ 매핑되지 않은 CSV 헤더 ({headers.length}개): {listFirst(headers, { most: 5 })}
    </p>
  );
}

/** What is to be done next. */
function guidanceFor({ csvFile, hasTableInfo, selectedEntity, columns }: TargetSelection): string {
  if (!csvFile) return '① CSV 파일을 업로드하세요';
  if (hasTableInfo && !selectedEntity) return '② 테이블을 선택하세요 (모델 선택은 선택사항)';
  // Choosing a table takes up number ②, so with table information the columns are ③ and saving is
  // ④. Without it, both move up by one.
  const marks = hasTableInfo ? ['③', '④'] : ['②', '③'];
  return columns.some(({ isTarget }) => isTarget)
    ? `${marks[1]} 저장 후 다음 단계로 진행하세요`
    : `${marks[0]} 조사대상 컬럼을 선택하세요`;
}

function emptyTextFor({ csvFile, hasTableInfo, selectedEntity }: TargetSelection): string {
  // Without table information the columns come from the file itself, so an empty list is explained
  // by the file. Otherwise they come from the chosen table, and the text depends on whether one is
  // chosen, or could be.
  if (!hasTableInfo) return csvFile ? 'CSV 파일에 컬럼이 없습니다.' : 'CSV 파일을 선택하세요';
  if (selectedEntity) return '선택된 엔터티에 속성이 없습니다.';
  return listModels().length > 0
    ? '테이블을 선택하세요'
    : '열려 있는 모델이 없습니다. 먼저 모델을 열어주세요.';
}

/** Chooses a file with the data of one table, and its columns to survey. */
export function StepTargetSelection() {
  const { result: selection = NEW_SELECTION, run, change } = useStepRun<QualitySurvey, 'step1'>();
  // The default for `chosenEncoding` refers to `encoding`, which therefore has to be destructured
  // before it.
  const { columns, csvFile, hasTableInfo, selectedEntity, encoding, chosenEncoding = encoding } = selection;
  /** A file that couldn't be read: perhaps it can in another encoding. */
  const [unread, setUnread] = useState<File>();
  const [isReading, setIsReading] = useState(false);

  // `completed` follows the spread so that any change by hand overrides an earlier save.
  const decide = (choices: TargetSelection) => change({ ...choices, completed: false });
  const read = async (choices: TargetSelection, open: () => File | Promise<File>) => {
    setIsReading(true);
    const { isDone } = await run(async (job) => {
      const file = await open();
      // Remembered before loading starts, so that a failed or stopped load leaves the file at hand
      // for `readAgain`. It is forgotten only once the run is done.
      setUnread(file);
      return loadSurveyCsv(job, choices, file);
    });
    setIsReading(false);
    if (isDone) setUnread(undefined);
  };
  const readAgain = (options: Partial<ReadingOptions>) => {
    // A newly picked encoding also becomes the chosen one; when only other options change, the
    // earlier choice stays.
    const choices = { ...selection, chosenEncoding: options.encoding ?? chosenEncoding, ...options };
    // With a file in the selection, the new options are passed to the reading and not stored
    // beforehand. Without one they are stored at once, and a file that failed before is then tried
    // again with them.
    if (csvFile) return void read(choices, () => surveyedFile(csvFile));
    decide(choices);
    if (unread) void read(choices, () => unread);
  };

  const changeColumns = (to: (column: SurveyColumn) => SurveyColumn) =>
    decide({ ...selection, columns: columns.map(to) });
  // Unmapped columns pass through untouched, so neither "select all" nor a set of ticks can make
  // them targets.
  const choose = (isChosen: (column: SurveyColumn) => boolean) =>
    changeColumns((column) => (column.isMapped ? { ...column, isTarget: isChosen(column) } : column));
  const targets = columns.filter(({ isTarget }) => isTarget);

  const tableColumns: ResultColumn<SurveyColumn>[] = [
    ...nameColumns(selection),
    {
      key: 'columnType',
      header: '컬럼유형',
      width: '0 0 6rem',
      value: ({ columnType }) => columnType,
      // The clicked column is found by identity, so just that one turns to its next type and the
      // others keep theirs.
      cell: (column) => (
        <TypeBadge
          type={column.columnType}
          title="클릭하여 유형 변경 (string → number → date)"
          onTurn={() => changeColumns((other) => (other === column ? turnColumnType(other) : other))}
        />
      ),
    },
    {
      key: 'sampleValue',
      header: '샘플값',
      // A `null` sample has two meanings: for a mapped column it is shown as such, for an unmapped
      // one it means that there is no data column behind it. Other samples are cut to 30
      // characters.
      cell: ({ isMapped, sampleValue }) =>
        sampleValue === null ? (
          <span className="text-quiet">{isMapped ? 'null' : '미매핑'}</span>
        ) : (
          sampleValue.slice(0, 30)
        ),
    },
  ];

  return (
    <>
      <FileBar
        selection={selection}
        isReading={isReading}
        onOpen={(file) =>
          void read({ ...selection, encoding: chosenEncoding, chosenEncoding, rowLimit: null }, () => file)
        }
        onRemove={() => {
          // The unread file has to go as well, or the next change of the reading options would
          // load it through `readAgain` although the user removed the file.
          setUnread(undefined);
          decide(withFreshColumns({ ...selection, csvFile: undefined }));
        }}
        onRead={readAgain}
        onChange={(options) => decide(withColumns({ ...selection, ...options }))}
      />
      <div className="quality-bar">
        <TableChooser
          isDisabled={!hasTableInfo}
          entity={selectedEntity}
          onChoose={(entity) => decide(withColumns({ ...selection, selectedEntity: entity }))}
        />
      </div>
      <UnmappedHeaders headers={unmappedHeadersOf(selection)} />
      <StepHead
        runLabel="저장"
        icon={<Save />}
        canRun={!!csvFile && targets.length > 0 && (!hasTableInfo || !!selectedEntity)}
        onRun={() => run()}
        hint={selection.completed ? undefined : guidanceFor(selection)}
      >
        <span>전체: {columns.length}개</span>
        <span>매핑됨: {columns.filter(({ isMapped }) => isMapped).length}개</span>
        <strong>조사대상: {targets.length}개</strong>
        {csvFile && columns.length > 0 && (
          <span className="quality-buttons">
            <Button size="xs" onClick={() => choose(() => true)}>
              {hasTableInfo ? '매핑된 컬럼 전체 선택' : '전체 선택'}
            </Button>
            <Button size="xs" onClick={() => choose(() => false)}>
              선택 해제
            </Button>
          </span>
        )}
      </StepHead>
      <ResultTable
        label="조사대상 컬럼"
        rows={columns}
        columns={tableColumns}
        rowKey={({ id }) => id}
        rowHeight={44}
        emptyText={emptyTextFor(selection)}
        isMarked={({ isTarget }) => isTarget}
        ticks={{
          ticked: new Set(targets.map(({ id }) => id)),
          // `ticked` is treated as the full set of ticks: a mapped column whose id is not in it
          // loses its mark.
          onTick: (ticked) => choose(({ id }) => ticked.has(id)),
          canTick: ({ isMapped }) => isMapped,
        }}
      />
      <SavedNote result={selection}>
        저장됨: {surveyedTable(selection).entityName} - {targets.length}개 컬럼 선택
      </SavedNote>
    </>
  );
}
