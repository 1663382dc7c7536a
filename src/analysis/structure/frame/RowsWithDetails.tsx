import { MousePointerClick } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Blank, classNames } from '@/ui/kit';
import { ResultTable, type ResultTableProps } from '@/ui/table/ResultTable';
import { useSorted } from '@/ui/table/useSorted';

interface Props<Row> extends Omit<ResultTableProps<Row>, 'shownKey' | 'onShow'> {
  details: (row: Row) => ReactNode;
  /** Stands in for the details while no row is chosen. */
  blankText?: string;
  /** Two thirds of the room go to the details. */
  areDetailsWide?: boolean;
  /** Stands above the rows. */
  children?: ReactNode;
}

/** Rows, and beside them the details of one: at first those of the first row. */
export function RowsWithDetails<Row>({
  details,
  blankText = '엔터티를 선택하면 상세 정보가 표시됩니다.',
  areDetailsWide,
  children,
  ...table
}: Props<Row>) {
  const { rows, rowKey } = table;
  const sorted = useSorted(rows, table.columns, table.sorting);
  const [shownKey, setShownKey] = useState<string>();
  const shown = rows.find((row) => rowKey(row) === shownKey) ?? rows.at(0);
  return (
    <div className={classNames('analysis-sides', areDetailsWide && 'analysis-thirds')}>
      <div>
        {children}
        <ResultTable
          {...table}
          rows={sorted}
          shownKey={shown && rowKey(shown)}
          onShow={(row) => setShownKey(rowKey(row))}
        />
      </div>
      <section className="analysis-details">
        {shown ? details(shown) : <Blank icon={MousePointerClick} lines={[blankText]} />}
      </section>
    </div>
  );
}
