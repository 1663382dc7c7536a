import { Search } from 'lucide-react';
import { type ComponentProps, type ReactNode, useDeferredValue, useMemo, useState } from 'react';
import { Input, Radio } from '@/ui/kit';
import { ResultTable } from './ResultTable';
import type { Sorting } from './sortByValue';

interface Props<Row> extends Omit<ComponentProps<typeof ResultTable<Row>>, 'sorting' | 'onSort'> {
  /** What the search looks through. Depends on the row alone, as the filters do: both stand outside the screen. */
  textsOf: (row: Row) => string[];
  filters?: Record<string, (row: Row) => boolean>;
  filterLabel?: string;
  initialSorting?: Sorting;
  /** What the result comes to, in a few figures. */
  figures?: ReactNode;
  /** What can be done with the result, such as saving it, or with the rows that are left of it. */
  actions?: (shown: Row[]) => ReactNode;
}

const ALL = '전체';
/** Always the same, for a field measures what is new in it. */
const SEARCH_MARK = <Search size={14} aria-hidden />;
const NO_FILTERS = {};

/** The rows of a result, to be searched, filtered and sorted. */
export function ResultView<Row>({
  rows,
  textsOf,
  filters = NO_FILTERS,
  filterLabel = '필터:',
  initialSorting,
  figures,
  actions,
  emptyText,
  ...table
}: Props<Row>) {
  const [search, setSearch] = useState('');
  const [choice, setChoice] = useState(ALL);
  const [sorting, setSorting] = useState(initialSorting);

  const sought = useDeferredValue(search).trim().toLowerCase();
  const passes: ((row: Row) => boolean) | undefined = filters[choice];
  const shown = useMemo(() => {
    if (!passes && !sought) return rows;
    const holdsSought = (row: Row) => textsOf(row).some((text) => text.toLowerCase().includes(sought));
    return rows.filter((row) => (!passes || passes(row)) && (!sought || holdsSought(row)));
  }, [rows, passes, sought, textsOf]);
  const choices = [ALL, ...Object.keys(filters)];

  return (
    <>
      <div className="result-bar">
        <div className="result-figures">{figures}</div>
        {choices.length > 1 && (
          <div className="result-filter">
            {filterLabel}
            <Radio.Group value={choice} onChange={setChoice} aria-label={filterLabel}>
              {choices.map((name) => (
                <Radio key={name} value={name}>
                  {name}
                </Radio>
              ))}
            </Radio.Group>
          </div>
        )}
        <Input
          size="xs"
          className="w-44"
          placeholder="검색..."
          aria-label="검색"
          prefix={SEARCH_MARK}
          value={search}
          onChange={({ target }) => setSearch(target.value)}
        />
        {actions?.(shown)}
      </div>
      <ResultTable
        {...table}
        rows={shown}
        sorting={sorting}
        onSort={setSorting}
        emptyText={rows.length > 0 ? '검색 결과가 없습니다.' : emptyText}
      />
    </>
  );
}
