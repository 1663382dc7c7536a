import { Search } from 'lucide-react';
import { type ComponentProps, type ReactNode, useDeferredValue, useMemo, useState } from 'react';
import { Input, Radio } from '@/ui/kit';
import { searchFor } from '@/ui/table/columns';
import { ResultTable } from '@/ui/table/ResultTable';
import { type Sorting, useSorted } from '@/ui/table/useSorted';
import './results.css';

interface Props<Row> extends Omit<ComponentProps<typeof ResultTable<Row>>, 'sorting' | 'onSort'> {
  /** Parts of the rows that can be shown alone, by their names. Like columns, they may look at nothing but the row. */
  filters?: Record<string, (row: Row) => boolean>;
  filterLabel?: string;
  initialSorting?: Sorting;
  /** What the result comes to, in a few figures. */
  figures?: ReactNode | ((shown: Row[]) => ReactNode);
  searchText?: string;
  /** What can be done with the result, such as saving it, or with the rows on show. */
  actions?: (shown: Row[]) => ReactNode;
}

const ALL = '전체';
/** One element for all fields: a field measures its mark anew whenever it gets another one. */
const SEARCH_MARK = <Search size={14} aria-hidden />;
const NO_FILTERS = {};

/** The rows of a result, to be searched, filtered, sorted, chosen and edited. */
export function ResultView<Row>({
  rows,
  filters = NO_FILTERS,
  filterLabel = '필터:',
  initialSorting,
  figures,
  searchText = '검색...',
  actions,
  emptyText,
  ...table
}: Props<Row>) {
  const [search, setSearch] = useState('');
  const [choice, setChoice] = useState(ALL);
  const [sorting, setSorting] = useState(initialSorting);
  const { columns } = table;

  const sorted = useSorted(rows, columns, sorting);
  const sought = useDeferredValue(search).trim();
  const passes: ((row: Row) => boolean) | undefined = filters[choice];
  // biome-ignore lint/correctness/useExhaustiveDependencies: filters and columns go by the row alone
  const shown = useMemo(() => {
    const filtered = passes ? sorted.filter(passes) : sorted;
    return sought ? filtered.filter(searchFor(columns, sought)) : filtered;
  }, [sorted, choice, sought]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: as above
  const counts = useMemo(
    () => Object.entries(filters).map(([name, isIn]) => [name, rows.filter(isIn).length] as const),
    [rows],
  );

  return (
    <>
      <div className="result-bar">
        <div className="result-figures">{typeof figures === 'function' ? figures(shown) : figures}</div>
        {counts.length > 0 && (
          <div className="result-filter">
            {filterLabel}
            <Radio.Group value={choice} onChange={setChoice} aria-label={filterLabel}>
              {[[ALL, rows.length] as const, ...counts].map(([name, count]) => (
                <Radio key={name} value={name}>
                  {name} ({count.toLocaleString()})
                </Radio>
              ))}
            </Radio.Group>
          </div>
        )}
        <Input
          size="xs"
          className="result-search"
          placeholder={searchText}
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
