/*
 * Shows one page of the given rows, with headings that sort and controls for the page and its
 * size. It takes the whole of `data` and keeps the sorting, page and page size as its own state.
 * On each render the rows are sorted, then cut to the page, then drawn cell by cell. While
 * loading, rows already there stay under a cover; with none, a skeleton stands in.
 */
import { type ReactNode, useState } from 'react';
import { RowsSkeleton } from './LinesSkeleton';
import { Loading } from './Loading';
import { Pagination } from './Pagination';
import { Select } from './Select';
import { nextSorting, type Sorting, sortRows } from './sortRows';
import { Table } from './Table';

export interface DataTableColumn<Row> {
  /** The field that the column shows and sorts by. */
  key: Extract<keyof Row, string>;
  header: ReactNode;
  /**
   * Without it the field is shown as text, with null and undefined left empty.
   */
  cell?: (row: Row) => ReactNode;
  /**
   * Columns can be sorted unless this is false.
   */
  isSortable?: boolean;
}

export interface DataTableProps<Row> {
  columns: DataTableColumn<Row>[];
  data: Row[];
  loading?: boolean;
  /**
   * The first is the size to begin with; an empty list begins with 10.
   */
  pageSizes?: number[];
  /** What tells the rows apart; their place in `data` if missing. */
  rowKey?: (row: Row) => string | number;
}

/**
 * The words that `aria-sort` expects.
 */
const SORT_STATES = { asc: 'ascending', desc: 'descending' } as const;

/** A table that sorts and leafs through its rows by itself. */
export function DataTable<Row extends object>({
  columns,
  data,
  loading = false,
  pageSizes = [10, 25, 50, 100],
  rowKey,
}: DataTableProps<Row>) {
  const [sorting, setSorting] = useState<Sorting>();
  const [page, setPage] = useState(1);
  // `pageSizes` is read for this only on the first render; a later change of it keeps the chosen
  // size.
  const [pageSize, setPageSize] = useState(pageSizes[0] ?? 10);

  const sizes = pageSizes.map((size) => ({ value: size, label: `${size}개씩` }));
  // `data` may shrink while a late page is open, so the page is limited here. Page 5 with 45 rows
  // of 10 starts at 40; if 12 rows are left, the last page is 2 and the start is 10. With no rows
  // the inner `max` keeps the page at 1 and the start at 0.
  const start = (Math.min(page, Math.max(1, Math.ceil(data.length / pageSize))) - 1) * pageSize;
  // Sorting comes before the cut, so that it orders all rows and not just those of the page.
  const rows = sortRows(data, sorting).slice(start, start + pageSize);

  return (
    <Loading isCover loading={loading && data.length > 0}>
      <Table>
        <Table.THead>
          <Table.Tr>
            {columns.map(({ key, header, isSortable = true }) => {
              // Set only for the column that is sorted by, so the other headings get no
              // `aria-sort`.
              const order = sorting?.key === key && sorting.order;
              return (
                <Table.Th key={key} aria-sort={order ? SORT_STATES[order] : undefined}>
                  {isSortable ? (
                    <button
                      type="button"
                      className="flex items-center gap-1 font-bold"
                      onClick={() => setSorting(nextSorting(sorting, key))}
                    >
                      {header} <Table.Sorter sort={order} />
                    </button>
                  ) : (
                    header
                  )}
                </Table.Th>
              );
            })}
          </Table.Tr>
        </Table.THead>
        {loading && data.length === 0 ? (
          <RowsSkeleton columns={columns.length} rows={pageSize} />
        ) : (
          <Table.TBody>
            {rows.map((row, at) => (
              <Table.Tr key={rowKey?.(row) ?? start + at}>
                {columns.map(({ key, cell }) => (
                  <Table.Td key={key}>{cell ? cell(row) : String(row[key] ?? '')}</Table.Td>
                ))}
              </Table.Tr>
            ))}
          </Table.TBody>
        )}
      </Table>
      <div className="mt-4 flex items-center justify-between">
        <Pagination total={data.length} pageSize={pageSize} currentPage={page} onChange={setPage} />
        <Select
          size="sm"
          className="min-w-32"
          menuPlacement="top"
          isSearchable={false}
          aria-label="한 쪽의 행 수"
          options={sizes}
          value={sizes.find(({ value }) => value === pageSize)}
          onChange={(size) => {
            // The same page number would show other rows at another size: page 3 starts at 20 with
            // 10 rows a page, but at 100 with 50.
            setPage(1);
            setPageSize(size?.value ?? pageSize);
          }}
        />
      </div>
    </Loading>
  );
}
