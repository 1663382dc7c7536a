/*
 * Shows the names of one kind, tables or columns, with their conversion results and two columns of
 * ticks: which names a run takes, and which results get written. It holds no state of its own:
 * ticks and button presses leave through the callbacks, and the parent answers with new sets and
 * rows. The helpers at the top sort rows into done, failed and not yet converted, and the filters,
 * the tick rules and the result chip build on that same split.
 */
import { Check, X } from 'lucide-react';
import { useMemo } from 'react';
import { ResultView } from '@/analysis/results/ResultView';
import { Chip } from '@/analysis/structure/frame/Chip';
import { Button } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import { tickColumn } from '@/ui/table/tickColumn';
import type { ConversionRow } from './convertNames';

interface Props {
  isOfColumns: boolean;
  rows: ConversionRow[];
  /** The rows that a run takes, by their keys. */
  targeted: ReadonlySet<string>;
  onTarget: (targeted: ReadonlySet<string>) => void;
  /** Rows whose result isn't written. Rows of the other table are among them. */
  unwritten: ReadonlySet<string>;
  onWrite: (unwritten: ReadonlySet<string>) => void;
  onConvert: (row: ConversionRow) => void;
}

const keyOf = ({ key }: ConversionRow) => key;
const isDone = ({ result }: ConversionRow) => !!result?.isComplete;
const hasFailed = ({ result }: ConversionRow) => !!result && !result.isComplete;
/**
 * A row without a result passes too, so its tick can be taken away before a run. Only an
 * incomplete result can't be ticked.
 */
const canWrite = (row: ConversionRow) => !hasFailed(row);
const FILTERS = { 전환성공: isDone, 전환실패: hasFailed };

/** Ticks of the rows to write. The unticked ones are remembered: whatever comes to the model later is ticked. */
function ticksOf(
  rows: ConversionRow[],
  unwritten: ReadonlySet<string>,
  onWrite: (unwritten: ReadonlySet<string>) => void,
) {
  const keys = rows.filter(canWrite).map(keyOf);
  return {
    ticked: new Set(keys.filter((key) => !unwritten.has(key))),
    onTick(ticked: ReadonlySet<string>) {
      // Starts from the whole set, because the keys of the other table and of failed rows have to
      // survive. With unwritten {a, x}, keys [a, b] and ticked {a}, a is deleted, b is added and x
      // stays, which gives {b, x}.
      const next = new Set(unwritten);
      for (const key of keys) ticked.has(key) ? next.delete(key) : next.add(key);
      onWrite(next);
    },
    canTick: canWrite,
  };
}

/**
 * A missing part leaves its place empty instead of closing the gap, so the second place stays that
 * of the domain group.
 */
const joined = (...parts: (string | undefined)[]): string => parts.map((part) => part ?? '').join(' / ');

const RESULT: ResultColumn<ConversionRow> = {
  key: 'result',
  header: '전환결과',
  // Three distinct numbers: -1 without a result, 0 for a failed one, 1 for a complete one.
  value: ({ result }) => (result ? Number(result.isComplete) : -1),
  cell: ({ result }) =>
    result && (
      <Chip tone={result.isComplete ? 'green' : 'red'}>
        <span className="inline-flex items-center gap-1">
          {result.isComplete ? <Check size={12} aria-hidden /> : <X size={12} aria-hidden />}
          {result.isComplete ? '전환성공' : '전환실패'}
        </span>
      </Chip>
    ),
  width: '0 0 6.5rem',
};

const BEFORE_AND_AFTER: Record<'table' | 'column', ResultColumn<ConversionRow>[]> = {
  table: [
    { key: 'before', header: '전환전 물리명칭', text: ({ physicalName }) => physicalName },
    {
      key: 'after',
      header: '전환후 물리명칭',
      // An empty converted name falls back to the present one as well, which ?? wouldn't do.
      text: ({ result, physicalName }) => result?.physicalName || physicalName,
    },
  ],
  column: [
    {
      key: 'before',
      header: '전환전내용',
      text: ({ physicalName, dataType }) => joined(physicalName, dataType),
      width: 2,
    },
    {
      key: 'after',
      header: '전환후내용',
      // The domain group has no fallback: it stays blank until there is a result that names one.
      text: ({ result, physicalName, dataType }) =>
        joined(result?.physicalName || physicalName, result?.domainGroup, result?.dataType || dataType),
      width: 2,
    },
  ],
};

/** The names of all tables, or of all columns, before and after their conversion. */
export function ConversionTable({
  isOfColumns,
  rows,
  targeted,
  onTarget,
  unwritten,
  onWrite,
  onConvert,
}: Props) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the functions only hand on what they get
  const columns = useMemo(() => {
    // The parent's callbacks spread its work as it was when they were made. A change of that work
    // arrives here as new rows, targeted or unwritten, so the columns are rebuilt and no outdated
    // callback is called.
    const common = { rowKey: keyOf, nameOf: ({ name }: ConversionRow) => name, isLasting: true };
    return [
      { key: 'entityName', header: '엔터티명', text: ({ entityName }) => entityName },
      ...(isOfColumns ? [{ key: 'name', header: '속성명', text: ({ name }: ConversionRow) => name }] : []),
      tickColumn({ ...common, ticked: targeted, onTick: onTarget, title: '전환대상' }),
      ...BEFORE_AND_AFTER[isOfColumns ? 'column' : 'table'],
      RESULT,
      {
        key: 'single',
        header: '개별전환',
        cell: (row) => (
          <Button size="xs" onClick={() => onConvert(row)}>
            개별전환
          </Button>
        ),
        width: '0 0 6.5rem',
      },
      tickColumn({ ...common, ...ticksOf(rows, unwritten, onWrite), title: '변경여부' }),
    ] satisfies ResultColumn<ConversionRow>[];
  }, [isOfColumns, rows, targeted, unwritten]);

  return (
    <ResultView
      label={isOfColumns ? '컬럼명 전환' : '테이블명 전환'}
      rows={rows}
      columns={columns}
      rowKey={keyOf}
      rowHeight={40}
      filters={FILTERS}
      emptyText={isOfColumns ? '전환할 컬럼이 없습니다' : '전환할 엔터티가 없습니다'}
    />
  );
}
