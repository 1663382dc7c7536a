import type { ColumnType } from '@/analysis/quality/profiling/qualityProfilingRules';
import type { CsvEncoding } from '@/core/csv/readCsvFile';

/** How the text of a file becomes rows. */
export interface ReadingOptions {
  encoding: CsvEncoding;
  hasHeaderLine: boolean;
  /** Null for all rows. */
  rowLimit: number | null;
}

/** A column that can be surveyed, and where the file has it. */
export interface SurveyColumn {
  id: string;
  attributeName: string;
  columnName: string;
  dataType: string;
  length: string;
  columnType: ColumnType;
  /** The user has set the type. */
  hasOwnType?: boolean;
  sampleValue: string | null;
  csvHeader: string | null;
  /** The place of its cell in every row; -1 when the file has none. */
  csvIndex: number;
  isTarget: boolean;
  isMapped: boolean;
}

/** A file whose rows are kept, as the list of the last ones has it. */
export interface RecentCsvFile extends ReadingOptions {
  id: string;
  fileName: string;
  fileSize: number;
  /** None until the user has chosen what to survey. */
  columns: SurveyColumn[];
  rowCount: number;
  colCount: number;
  savedAt: string;
}

/** What is kept of a file beside its rows. */
export interface StoredCsvData extends RecentCsvFile {
  headerRow: string[];
}
