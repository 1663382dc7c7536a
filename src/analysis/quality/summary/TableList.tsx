/*
 * Lists the surveyed tables and reports the name of the pressed one, or undefined when it was
 * chosen already. The choice itself is held by the caller and comes back as a prop.
 */
import type { ResultColumn } from '@/ui/table/columns';
import { ResultTable } from '@/ui/table/ResultTable';
import type { SurveyedTable } from './heatmap';

const COLUMNS: ResultColumn<SurveyedTable>[] = [
  { key: 'modelName', header: '모델명', text: ({ modelName }) => modelName },
  { key: 'tableName', header: '테이블명', text: ({ tableName }) => tableName },
  { key: 'columnCount', header: '컬럼수', text: ({ columnCount }) => `${columnCount}`, width: '0 0 4rem' },
];

interface Props {
  tables: SurveyedTable[];
  /**
   * A name without its model: tables of two models that share a name are marked together, though
   * their row keys differ.
   */
  chosen: string | undefined;
  onChoose: (tableName: string | undefined) => void;
}

/** The surveyed tables. Pressing one looks at it alone, pressing it again at all. */
export const TableList = ({ tables, chosen, onChoose }: Props) => (
  <ResultTable
    label="테이블 목록"
    rows={tables}
    columns={COLUMNS}
    rowKey={({ key }) => key}
    emptyText="데이터 없음"
    isMarked={({ tableName }) => tableName === chosen}
    onPress={({ tableName }) => onChoose(tableName === chosen ? undefined : tableName)}
  />
);
