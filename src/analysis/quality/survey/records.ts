import type { ReadingOptions, SurveyColumn } from '@/analysis/quality/files/records';
import type { RuleGroup } from '@/analysis/quality/profiling/qualityProfilingRules';
import type { CsvEncoding } from '@/core/csv/readCsvFile';

/** What became of the rows of a file that was read. */
export type RowsKept = 'kept' | 'tooMany' | 'failed';

export interface SurveyCsvFile {
  name: string;
  size: number;
  lastModified: number;
  /** Gone after a restart: read it with `surveyedFile`. */
  file?: File;
  /** As they stand in the file, the heading included. */
  firstRows: string[][];
  /** What the whole file came to; none until it was read to its end. */
  read?: ReadingOptions & { rowCount: number; rowsKept: RowsKept; isGarbled: boolean };
}

export interface SurveyEntity {
  modelKey: string;
  modelName: string;
  entityId: string;
  entityName: string;
  tableName: string;
}

/** What is surveyed: a file, the table that it belongs to, and the columns. */
export interface TargetSelection extends ReadingOptions {
  /** The last encoding that the user has chosen. A file may say itself that it is in another one. */
  chosenEncoding?: CsvEncoding;
  csvFile?: SurveyCsvFile;
  /** The columns are those of a table in a model. */
  hasTableInfo: boolean;
  selectedEntity?: SurveyEntity;
  columns: SurveyColumn[];
  completed?: boolean;
}

export type RuleFlags = Record<RuleGroup, boolean>;

/** A column to survey, with the groups of rules that it goes through. */
export interface SurveyTargetColumn extends SurveyColumn {
  rules: RuleFlags;
}

export interface RuleSelection {
  /** The table or file whose columns they are: those of another one may bear the same names. */
  subject?: string;
  targetColumns: SurveyTargetColumn[];
  completed?: boolean;
}

/** What one rule found out about one column. */
export interface QualityResultRow {
  id: number;
  modelName: string;
  tableName: string;
  entityName: string;
  columnName: string;
  attributeName: string;
  columnType: string;
  ruleCode: string;
  ruleName: string;
  /** "null" when the rule had nothing to judge. */
  resultValue: string;
  /** How many rows hold that value, where the result is one. */
  resultCount: number | null;
  /** How many rows were read. */
  totalCount: number;
}

export interface QualityRunResult {
  /** Where the surveyed columns belong; without an entity the file was surveyed for itself, with all its columns. */
  target: { modelKey: string; entityId?: string; fileColumns?: string[] };
  totalRows: number;
  results: QualityResultRow[];
  completed?: boolean;
}

/** The results on show in the summary, and which of them. */
export interface ResultSummary {
  dataSource: 'survey' | 'csv';
  uploaded?: { fileName: string; isValid: boolean; results: QualityResultRow[] };
  selectedFilter?: QualityResultFilter;
}

export interface QualityResultFilter {
  ruleCode: string;
  /** The key of one of the `QUALITY_RATIO_BANDS`. */
  rangeKey: string;
  tableName?: string;
}

/** What the steps of the survey give. */
export interface QualitySurvey {
  step1: TargetSelection;
  step2: RuleSelection;
  step3: QualityRunResult;
  step4: ResultSummary;
  step5: object;
}
