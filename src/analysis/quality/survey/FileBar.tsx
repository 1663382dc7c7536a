/*
 * Shows the chosen CSV file and the settings for reading it, and reports each change to the
 * parent, which holds the selection. Encoding and row limit go through onRead, because the file
 * has to be read again for them. The two checkboxes go through onChange, and countRows adjusts the
 * known number of rows instead: 99 rows read below a header line become 100 when that line counts
 * as data.
 */
import { FileUp } from 'lucide-react';
import type { ReadingOptions } from '@/analysis/quality/files/records';
import { tellUser } from '@/core/bus/tellUser';
import { CSV_ENCODINGS } from '@/core/csv/readCsvFile';
import { pickFile } from '@/core/host/pickFile';
import { Button, Checkbox, CloseButton, Select } from '@/ui/kit';
import type { SurveyCsvFile, TargetSelection } from './records';
import { headerRowOf } from './surveyColumns';
import { formatFileSize, refuseFile } from './targetSelection';

const ENCODING_CHOICES = CSV_ENCODINGS.map((value) => ({
  value,
  label: value === 'EUC-KR' || value === 'CP949' ? `${value} (한글)` : value,
}));

/**
 * No limit is a choice of its own with the value null. It is still an object, so it passes the
 * check for a missing choice when it is selected.
 */
const LIMIT_CHOICES = [null, 1000, 10_000, 100_000].map((value) => ({
  value,
  label: value ? `${value.toLocaleString()}건` : '없음',
}));

/** How many rows there are as the file is to be read now: its first line may have become one, or a heading. */
const countRows = (
  { rowCount, hasHeaderLine }: NonNullable<SurveyCsvFile['read']>,
  selection: TargetSelection,
): number =>
  Math.min(
    rowCount + Number(hasHeaderLine) - Number(selection.hasHeaderLine),
    selection.rowLimit ?? Number.POSITIVE_INFINITY,
  );

interface Props {
  selection: TargetSelection;
  /**
   * Matters while the file has no row count yet; once there is one, the count is shown even during
   * another reading.
   */
  isReading: boolean;
  onOpen: (file: File) => void;
  onRemove: () => void;
  /** The file has to be read again. */
  onRead: (options: Partial<ReadingOptions>) => void;
  /**
   * Both flags are sent together, since table information depends on the header line: switching
   * the header line off switches the mapping off, and it stays off when the header line returns.
   */
  onChange: (options: Pick<TargetSelection, 'hasHeaderLine' | 'hasTableInfo'>) => void;
}

/** The file that is surveyed, and how it is to be read. */
export function FileBar({ selection, isReading, onOpen, onRemove, onRead, onChange }: Props) {
  const { csvFile, hasHeaderLine, hasTableInfo, encoding, rowLimit } = selection;

  const choose = async () => {
    const file = await pickFile('.csv');
    if (!file) return;
    // The file is checked before the parent hears of it. A refusal is a text for the user, and the
    // present selection then stays as it is.
    const refusal = refuseFile(file);
    if (refusal) tellUser(refusal, 'warning');
    else onOpen(file);
  };

  return (
    <div className="quality-bar">
      <strong>CSV:</strong>
      {csvFile ? (
        <span className="quality-file">
          <span className="truncate font-medium" title={csvFile.name}>
            {csvFile.name}
          </span>
          <span>{formatFileSize(csvFile.size)}</span>
          <span>{headerRowOf(csvFile, hasHeaderLine).length}컬럼</span>
          <span>
            {csvFile.read
              ? `${countRows(csvFile.read, selection).toLocaleString()}건`
              : isReading && '계산중...'}
          </span>
          <CloseButton title="파일 제거" onClick={onRemove} />
        </span>
      ) : (
        <>
          <Button size="xs" icon={<FileUp />} onClick={() => void choose()}>
            파일 선택
          </Button>
          <span className="text-quiet">(최대 500MB)</span>
        </>
      )}
      <span className="grow" />
      <Checkbox
        checked={hasHeaderLine}
        onChange={(isOn) => onChange({ hasHeaderLine: isOn, hasTableInfo: isOn && hasTableInfo })}
      >
        헤더있음
      </Checkbox>
      <Checkbox
        checked={hasTableInfo}
        disabled={!hasHeaderLine}
        onChange={(isOn) => onChange({ hasHeaderLine, hasTableInfo: isOn })}
      >
        모델매핑
      </Checkbox>
      <span>인코딩:</span>
      <Select
        aria-label="인코딩"
        size="xs"
        className="w-36"
        isSearchable={false}
        options={ENCODING_CHOICES}
        value={ENCODING_CHOICES.find(({ value }) => value === encoding)}
        onChange={(choice) => choice && onRead({ encoding: choice.value })}
      />
      <span className="flex items-center gap-3">
        건수제한:
        <Select
          aria-label="건수제한"
          size="xs"
          className="w-28"
          isSearchable={false}
          options={LIMIT_CHOICES}
          value={LIMIT_CHOICES.find(({ value }) => value === rowLimit)}
          onChange={(choice) => choice && onRead({ rowLimit: choice.value })}
        />
      </span>
    </div>
  );
}
