import type { ExcelFormat } from '@/exchange/spreadsheet/sheets';
import { groupBy } from '@/model/records/groupBy';
import type { ModelRecord } from '@/model/records/model';
import { textOf } from '@/model/records/names';

export type ExportFileType = 'json' | 'excel';

/** One model offered for choice. */
export interface ModelEntry extends Pick<ModelRecord, 'nodes' | 'edges'> {
  /** An open model's key, or the position in a file. */
  key: string;
  modelName: string;
  modelDescription?: string;
  projectNm?: string;
  /** Tells apart models of one name. */
  sourceFileName?: unknown;
}

/** Models offered for export, or for opening from a file. */
export interface ModelSelection {
  mode: 'export' | 'import';
  fileType: ExportFileType;
  models: ModelEntry[];
  defaultFileName?: string;
  defaultSelectedKeys?: string[];
}

export interface ModelChoice {
  /** In the order in which they were chosen. */
  selectedModels: string[];
  exportFormat?: ExcelFormat;
  fileName?: string;
}

/** What a file is called: after its only model, or after the project of several, unless they come from different ones. */
export function fileNameOf(entries: ModelEntry[]): string {
  if (entries.length === 1) return textOf(entries[0].sourceFileName) || entries[0].modelName;
  const [project, ...others] = new Set(entries.flatMap(({ projectNm }) => projectNm || []));
  return project && others.length === 0 ? project : '데이터모델_다중';
}

export interface ProjectGroup {
  name: string;
  entries: ModelEntry[];
}

const NO_PROJECT = '(프로젝트 미지정)';

/** Projects by name, the models without one last. */
export function groupByProject(entries: ModelEntry[]): ProjectGroup[] {
  const named = groupBy(entries, (entry) => entry.projectNm || '');
  const rest = named.get('');
  named.delete('');
  const groups = Array.from(named, ([name, list]) => ({ name, entries: list }));
  groups.sort((a, b) => a.name.localeCompare(b.name, 'ko'));
  return rest ? [...groups, { name: NO_PROJECT, entries: rest }] : groups;
}
