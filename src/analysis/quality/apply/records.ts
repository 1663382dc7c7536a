import type { QualityResultRow, QualityRunResult } from '@/analysis/quality/survey/records';
import type { AttributePlace } from './applyToModels';

/** The results that are to be written into models. */
export interface QualityImportSelection {
  dataSource: 'survey' | 'csv';
  /** Which survey they come from. */
  selectedWorkflowKey?: string;
  /** What was surveyed. Unknown where the results come from a file. */
  target?: QualityRunResult['target'];
  csvFile?: { name: string; size: number; lastModified: number };
  inspectionResults: QualityResultRow[];
}

/** Where the figures of a surveyed column go. It holds no figures itself: there may be newer ones by now. */
export interface QualityColumnMapping {
  sourceTable: string;
  sourceColumn: string;
  /** The place in a model; complete once it has an attribute. */
  target?: Omit<AttributePlace, 'attrId'> & { attrId?: string };
  matchType: 'auto' | 'manual';
  /** Why the column has no target, and waits for none. */
  reason?: string;
}

export interface MappingSelection {
  mappings: QualityColumnMapping[];
  /**
   * The key of the model whose survey the mappings are for, or its name where the results come from a file. They don't
   * count for the survey of another one.
   */
  surveyedKey?: string;
  completed?: boolean;
}

/** What came of writing the figures. */
export interface QualityApplyResult {
  success: number;
  /** Columns whose target no open model has any more, or that share one. */
  skipped: number;
}

/** What the steps give that bring results into models. */
export interface QualityApply {
  step1: QualityImportSelection;
  step2: MappingSelection;
  step3: QualityApplyResult;
}
