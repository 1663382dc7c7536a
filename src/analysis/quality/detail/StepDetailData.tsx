/*
 * Lists the recent files as tabs and mounts a DetailTab for each, hidden unless chosen, so that a
 * tab keeps its rows and query while another is looked at. The key of a tab includes the time of
 * saving, so a file that is stored again starts with a fresh one. What a tab has queried is
 * written to the results of this step through change.
 */
import { FileText } from 'lucide-react';
import { useEffect, useState } from 'react';
import { getQualityRecentFiles, qualityCsvDataId } from '@/analysis/quality/files/qualityCsvData';
import type { RecentCsvFile } from '@/analysis/quality/files/records';
import type { QualitySurvey } from '@/analysis/quality/survey/records';
import { TOO_MANY_ROWS } from '@/analysis/quality/survey/targetSelection';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { Alert, Blank, classNames } from '@/ui/kit';
import { DetailTab } from './DetailTab';

/**
 * Why the file of step 1 is missing from the list, by the rowsKept of its reading. Even kept needs
 * a text, since rows that were kept may have left the list since.
 */
const REASONS = {
  kept: '최근 파일 5개에 들지 않아 행을 보관하지 않습니다. 1. 대상선정에서 저장하면 다시 읽습니다.',
  tooMany: TOO_MANY_ROWS,
  failed:
    '이 컴퓨터의 저장소를 사용할 수 없어 행을 보관하지 못했습니다. 저장 공간을 확인한 후 다시 로드해주세요.',
};

/** The last files that were surveyed, and their rows. */
export function StepDetailData() {
  const { results, change } = useStepRun<QualitySurvey, 'step5'>();
  const csvFile = results.step1?.csvFile;
  const [files, setFiles] = useState<RecentCsvFile[]>();
  const [chosenId, setChosenId] = useState<string>();
  const [loadingId, setLoadingId] = useState<string>();

  // A file may be read to its end while this is on show.
  const { read } = csvFile ?? {};
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list is another one once a file was read
  useEffect(() => {
    // Each run of the effect has its own flag, so a list that arrives after a newer reading or
    // after unmounting is dropped. The old list stays on show until the new one is there.
    let isGone = false;
    void getQualityRecentFiles().then((list) => isGone || setFiles(list));
    return () => {
      isGone = true;
    };
  }, [read]);
  // Nothing is drawn until the list has come, or it would look as if there were no files.
  if (!files) return null;

  const ownId = csvFile && qualityCsvDataId(csvFile);
  // Falsy while the file is unread or when it is in the list, and then no alert appears.
  const reason = read && !files.some(({ id }) => id === ownId) && REASONS[read.rowsKept];
  // Falls back to the first file before a choice is made, and when the chosen one has left the
  // list. It is undefined for an empty list, where no tab reads it.
  const shown = files.find(({ id }) => id === chosenId) ?? files[0];
  return (
    <>
      {reason && (
        <Alert className="shrink-0" showIcon>
          {csvFile?.name}: {reason}
        </Alert>
      )}
      {files.length > 0 ? (
        <div role="tablist" aria-label="CSV 파일" className="detail-files">
          {files.map(({ id, fileName, rowCount, savedAt }, i) => (
            <button
              key={id}
              type="button"
              role="tab"
              aria-selected={id === shown.id}
              title={`${fileName} (${rowCount.toLocaleString()}건, ${new Date(savedAt).toLocaleString('ko-KR')})`}
              onClick={() => setChosenId(id)}
            >
              {i + 1} <FileText size={14} aria-hidden />
              <span className={classNames('truncate', id === loadingId && 'animate-pulse')}>{fileName}</span>
            </button>
          ))}
        </div>
      ) : (
        !reason && (
          <Blank
            icon={FileText}
            lines={['CSV 파일이 없습니다', '1. 대상선정 단계에서 CSV 파일을 업로드해 주세요']}
          />
        )
      )}
      {files.map((file) => (
        <DetailTab
          key={`${file.id} ${file.savedAt}`}
          file={file}
          isShown={file === shown}
          onLoading={(isLoading) => setLoadingId(isLoading ? file.id : undefined)}
          onQueried={(query, counts) => change({ ...query, ...counts })}
        />
      ))}
    </>
  );
}
