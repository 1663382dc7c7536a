import type { SurveyColumn } from '@/analysis/quality/files/records';
import type { ResultColumn } from '@/ui/table/columns';
import type { TargetSelection } from './records';
import { surveyedTable } from './surveyedTable';

/** Shows the second name only where it says something more. */
export const twoNames = (physical: string, logical: string) =>
  logical && logical !== physical ? ([physical, logical] as const) : physical;

/** The columns that say which column of which table a row is about. A file without a table may count to `ownModel`. */
export function nameColumns(selection: TargetSelection, ownModel = ''): ResultColumn<SurveyColumn>[] {
  const { modelName, tableName, entityName } = surveyedTable(selection);
  return [
    ...(selection.hasTableInfo || ownModel
      ? [{ key: 'modelName', header: '모델명', cell: () => modelName || ownModel || '-' }]
      : []),
    { key: 'tableName', header: '테이블명', text: () => twoNames(tableName, entityName) },
    { key: 'columnName', header: '컬럼명', text: (row) => twoNames(row.columnName, row.attributeName) },
    { key: 'dataType', header: '데이터타입', text: ({ dataType }) => dataType, width: '0 0 8rem' },
    { key: 'length', header: '길이', text: ({ length }) => length, width: '0 0 5rem' },
  ];
}
