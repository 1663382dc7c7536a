import type { TargetSelection } from './records';

/** The table that is surveyed. A file without one goes by its own name. */
export function surveyedTable({ hasTableInfo, selectedEntity, csvFile }: TargetSelection) {
  if (hasTableInfo && selectedEntity) return selectedEntity;
  const fileName = csvFile?.name.replace(/\.csv$/i, '').normalize('NFC') ?? '';
  return { modelName: '', tableName: fileName, entityName: fileName };
}
