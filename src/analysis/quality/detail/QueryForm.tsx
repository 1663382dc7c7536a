/*
 * Draws the fields of a query and keeps no state of its own. Each field reports just the part that
 * it changes, and the parent merges it into the query and passes the whole back in. Enter in one
 * of the text fields starts the same onQuery as the button, so the parent has to check for itself
 * whether a query can run.
 */
import { RotateCcw, Search } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button, Checkbox, Input, Select } from '@/ui/kit';
import { ConditionField } from './ConditionField';
import type { DetailQuery, QuickCheck } from './runDetailQuery';

/**
 * The checkboxes appear in this order; the order within the query's checks is that of ticking.
 */
const CHECKS: { check: QuickCheck; label: string }[] = [
  { check: 'null', label: '널값' },
  { check: 'blank', label: '공백값' },
  { check: 'zero', label: '0값' },
  { check: 'negative', label: '음수값' },
];

/**
 * A column to choose from, where value is its place in the file. A hidden one stays in the list
 * but can't be picked, so a column that was selected before it was hidden still shows its label.
 */
export interface ColumnChoice {
  value: number;
  label: string;
  isHidden: boolean;
}

interface Props {
  query: DetailQuery;
  /**
   * Gets the changed fields alone; what is left out must keep its value.
   */
  onChange: (change: Partial<DetailQuery>) => void;
  columns: ColumnChoice[];
  history: string[];
  /**
   * Handed through to ConditionField, which replaces the whole list.
   */
  onHistory: (history: string[]) => void;
  /**
   * Stands under the fields until the parent clears it; undefined or an empty text shows nothing.
   */
  error: string | undefined;
  isBusy: boolean;
  /**
   * False while there are no rows to search. It disables the button but not Enter.
   */
  canQuery: boolean;
  onQuery: () => void;
  onReset: () => void;
  /** The choice of columns to look at. */
  children: ReactNode;
}

/** Asks for rows: by a look at one column, by a condition, in groups. */
export function QueryForm({ query, onChange, columns, history, onHistory, error, ...rest }: Props) {
  const { isBusy, canQuery, onQuery, onReset, children } = rest;
  // The checks keep their ticks while no column is selected; they are just disabled, and apply
  // again with the next column.
  const { selectedColumn, checks, customCondition, groupByClause, aggregateClause } = query;
  return (
    <div className="detail-form">
      <span>컬럼:</span>
      <div className="quality-bar">
        <Select
          aria-label="컬럼"
          size="xs"
          className="w-60"
          isClearable
          placeholder="컬럼 선택"
          options={columns}
          isOptionDisabled={({ isHidden }) => isHidden}
          value={columns.find(({ value }) => value === selectedColumn) ?? null}
          onChange={(choice) => onChange({ selectedColumn: choice?.value ?? null })}
        />
        {CHECKS.map(({ check, label }) => (
          <Checkbox
            key={check}
            disabled={selectedColumn === null}
            checked={checks.includes(check)}
            onChange={(isOn) =>
              onChange({ checks: isOn ? [...checks, check] : checks.filter((other) => other !== check) })
            }
          >
            {label}
          </Checkbox>
        ))}
      </div>
      <span>조건절:</span>
      <ConditionField
        value={customCondition}
        onChange={(condition) => onChange({ customCondition: condition })}
        onEnter={onQuery}
        history={history}
        onHistory={onHistory}
      />
      <span>그룹핑:</span>
      <div className="quality-bar">
        <Input
          size="xs"
          className="min-w-0 flex-1"
          aria-label="그룹핑"
          placeholder="예: 컬럼1, 컬럼2, 컬럼3"
          value={groupByClause}
          onChange={({ target }) => onChange({ groupByClause: target.value })}
          onEnter={onQuery}
        />
        <span>집계절:</span>
        <Input
          size="xs"
          className="min-w-0 flex-1"
          aria-label="집계절"
          placeholder="예: count(*), sum(컬럼4), max(컬럼5)"
          value={aggregateClause}
          onChange={({ target }) => onChange({ aggregateClause: target.value })}
          onEnter={onQuery}
        />
      </div>
      {error && <p className="quality-warning col-span-2">{error}</p>}
      <div className="quality-bar col-span-2">
        {children}
        <span className="grow" />
        <Button size="xs" icon={<RotateCcw />} onClick={onReset}>
          초기화
        </Button>
        <Button
          size="xs"
          variant="solid"
          icon={<Search />}
          loading={isBusy}
          disabled={!canQuery}
          onClick={onQuery}
        >
          조회
        </Button>
      </div>
    </div>
  );
}
