/*
 * Lets the user pick an .xlsx dictionary for one setting, or download a template for it. A picked
 * file is checked first and stored only if it passes; the result of storing goes to the parent
 * through onChange, and the file line is drawn from the value that comes back. Faults and the
 * loading state stay local.
 */
import { FileDown, FileSpreadsheet, X } from 'lucide-react';
import { useState } from 'react';
import { pickFile } from '@/core/host/pickFile';
import { saveExcelFile } from '@/core/host/saveFile';
import { logError } from '@/core/support/logging';
import { openWorkbook } from '@/exchange/worker/openWorkbook';
import { Button } from '@/ui/kit';
import {
  checkDictionary,
  describeDictionary,
  storeDictionary,
  templateOf,
  WRONG_HEADING,
} from './dictionaries';

/**
 * The limit itself is allowed: a file of exactly 10,000,000 bytes passes.
 */
const MAX_BYTES = 10_000_000;

interface Props {
  /** The key of the setting. */
  name: string;
  title: string;
  value: unknown;
  disabled: boolean;
  /**
   * Undefined takes the dictionary out of the setting.
   */
  onChange: (value: string | undefined) => void;
}

/** The number of rows, or why the file can't be taken. */
async function check(name: string, file: File): Promise<number | string> {
  // Checked before the workbook is opened, so a file that is too big costs no parsing.
  if (file.size > MAX_BYTES) return '파일이 너무 큽니다. 10MB 이하의 파일만 가능합니다.';
  try {
    // Only the first sheet counts. A workbook without sheets yields an empty list, which goes
    // through the same check.
    const [rows = []] = (await openWorkbook(file)).values();
    return checkDictionary(name, rows);
  } catch (error) {
    // A file that can't be read gets the same message as one with wrong headings; the cause is
    // only in the log.
    logError('[Dictionary]', error);
    return WRONG_HEADING;
  }
}

/** Takes a dictionary as a workbook, checked before it is taken, and offers an empty one to fill in. */
export function DictionaryField({ name, title, value, disabled, onChange }: Props) {
  const [fault, setFault] = useState('');
  const [isReading, setIsReading] = useState(false);
  const file = describeDictionary(value);

  const download = async () => {
    const sheet = templateOf(name);
    try {
      // Loaded on demand, so the writer is not needed to show the page; a failed load ends in the
      // same message as a failed save.
      const { writeWorkbook } = await import('@/exchange/spreadsheet/writeWorkbook');
      await saveExcelFile(await writeWorkbook([sheet]), `${sheet.name}_template.xlsx`);
      setFault('');
    } catch (error) {
      logError('[Dictionary]', error);
      setFault('양식을 저장하지 못했습니다.');
    }
  };
  const choose = async () => {
    const chosen = await pickFile('.xlsx');
    // Closing the file dialog leaves the setting and any shown fault as they were.
    if (!chosen) return;
    setIsReading(true);
    const rows = await check(name, chosen);
    // The result is a count or a message, told apart by type, so that a count of 0 would not pass
    // for a fault.
    const isTaken = typeof rows === 'number';
    const stored = isTaken ? await storeDictionary(chosen, rows) : undefined;
    setFault(isTaken ? '' : rows);
    // For a refused file this passes undefined, which also removes the dictionary chosen before.
    onChange(stored);
    setIsReading(false);
  };

  return (
    <div>
      <div className="flex gap-2">
        <Button size="sm" disabled={disabled} icon={<FileDown />} onClick={() => void download()}>
          양식 다운로드
        </Button>
        <Button
          size="sm"
          disabled={disabled}
          loading={isReading}
          icon={<FileSpreadsheet />}
          aria-label={`${title} 파일 선택`}
          onClick={() => void choose()}
        >
          파일 선택
        </Button>
      </div>
      {file && (
        <p className="mt-1.5 flex min-h-7 items-center gap-1">
          <span className="min-w-0 truncate" title={file.name}>
            선택된 파일: {file.name} ({file.rows}개 행)
          </span>
          {!disabled && (
            <button
              type="button"
              className="close-button"
              title="파일 지우기"
              onClick={() => onChange(undefined)}
            >
              <X size={14} aria-hidden />
            </button>
          )}
        </p>
      )}
      {fault && (
        <p role="alert" className="mt-1.5 text-red-600 dark:text-red-400">
          {fault}
        </p>
      )}
    </div>
  );
}
