/*
 * Lists single results in a table and saves the rows on show as CSV. The filter set in the heatmap
 * narrows the results first; ResultView then hands the rows it shows to the actions, and these are
 * what is counted and saved. Cells are formatted for reading, while the file gets the plain values
 * of toCsvCells with the ratio added at the end.
 */
import { useMemo } from 'react';
import { BARE_FROM, QUALITY_RESULT_CSV_HEADERS, toCsvCells } from '@/analysis/quality/results/resultCsv';
import { twoNames } from '@/analysis/quality/survey/columns';
import type { QualityResultFilter, QualityResultRow } from '@/analysis/quality/survey/records';
import { TypeBadge } from '@/analysis/quality/survey/TypeBadge';
import { ResultView } from '@/analysis/results/ResultView';
import { SaveButton } from '@/analysis/results/SaveButton';
import { datedName, saveCsv } from '@/analysis/results/saveResult';
import { CloseButton } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import { passesFilter, qualityResultRatio } from './heatmap';

/**
 * At most two decimals: '1234.567' is shown as 1,234.57.
 */
const NUMBERS = new Intl.NumberFormat('ko-KR', { maximumFractionDigits: 2 });
/**
 * Accepts plain decimal notation alone; blanks, grouping commas and exponents fail, and such a
 * text is shown unchanged. The type guard is what lets format take the text without a conversion
 * to number.
 */
const isNumber = (text: string): text is `${number}` => /^[+-]?(\d+\.?\d*|\.\d+)$/.test(text);

/** Numbers in groups of three, everything else as it is. A code such as "01" is a text, though made of digits. */
function formatValue({ ruleCode, columnType, resultValue }: QualityResultRow): string {
  // Under these two rules the result is a value out of the column itself, so the type of the
  // column decides. '01' from a string column stays '01', while '1234' under cmm1 becomes 1,234.
  const isCell = ruleCode === 'cmm3' || ruleCode === 'cmm4';
  const isText = isCell && columnType !== 'number';
  // Given as a text, a number with many digits keeps them all.
  return isNumber(resultValue) && !isText ? NUMBERS.format(resultValue) : resultValue;
}

/**
 * Serves both the table and the file, so the two agree: 1 row of 3 gives '33.33'.
 */
const inPercent = (row: QualityResultRow) => qualityResultRatio(row).toFixed(2);

const COLUMNS: ResultColumn<QualityResultRow>[] = [
  { key: 'modelName', header: '모델명', cell: (row) => row.modelName || '-', value: (row) => row.modelName },
  {
    key: 'tableName',
    header: '테이블명',
    text: (row) => twoNames(row.tableName, row.entityName),
    width: 1.3,
  },
  {
    key: 'columnName',
    header: '컬럼명',
    text: (row) => twoNames(row.columnName, row.attributeName),
    width: 1.3,
  },
  {
    key: 'columnType',
    header: '컬럼유형',
    cell: ({ columnType }) => (columnType ? <TypeBadge type={columnType} /> : '-'),
    value: (row) => row.columnType,
    width: 0.7,
  },
  { key: 'ruleCode', header: '규칙코드', text: (row) => row.ruleCode, width: 0.7 },
  { key: 'ruleName', header: '조사명', text: (row) => row.ruleName, width: 0.8 },
  {
    key: 'resultValue',
    header: '조사결과값',
    text: (row) => row.resultValue,
    cell: (row) => formatValue(row) || '-',
  },
  {
    key: 'resultCount',
    header: '결과개수',
    cell: (row) => row.resultCount?.toLocaleString() ?? '-',
    // A missing count becomes -1, which keeps it apart from a real count of 0 and below it.
    value: (row) => row.resultCount ?? -1,
    width: 0.8,
  },
  {
    key: 'totalCount',
    header: '조사대상건수',
    cell: (row) => row.totalCount.toLocaleString(),
    value: (row) => row.totalCount,
    width: 0.9,
  },
  { key: 'ratio', header: '비율(%)', cell: inPercent, value: qualityResultRatio, width: 0.7 },
];

interface Props {
  results: QualityResultRow[];
  filter: QualityResultFilter | undefined;
  onClearFilter: () => void;
}

/** The results one by one, or those that a cell of the heatmap counts. */
export function QualityResultList({ results, filter, onClearFilter }: Props) {
  // The filter is turned into a test once, which then runs over each row.
  const rows = useMemo(() => results.filter(passesFilter(filter)), [results, filter]);

  const save = (shown: QualityResultRow[]) => {
    const tables = [...new Set(shown.map(({ tableName }) => tableName).filter(Boolean))];
    // The table of the filter goes first. Without one, the file is named after a table if all
    // named rows on show belong to the same one; with two or more it is left out.
    const table = filter?.tableName ?? (tables.length === 1 ? tables[0] : undefined);
    const parts = [table, filter?.ruleCode, filter?.rangeKey].filter((part) => part !== undefined);
    // The ratio comes after the last column, so it lies beyond BARE_FROM like the other numbers.
    // When such a file is uploaded again, parseQualityResults reports this header as unknown,
    // which is a warning and does not make the file invalid.
    return saveCsv(
      datedName('품질조사_상세결과', ...parts),
      [...QUALITY_RESULT_CSV_HEADERS, '비율(%)'].join(),
      shown.map((row) => [...toCsvCells(row), inPercent(row)]),
      '',
      BARE_FROM,
    );
  };

  return (
    <ResultView
      label="상세 결과"
      rows={rows}
      columns={COLUMNS}
      rowKey={({ id }) => `${id}`}
      rowHeight={44}
      emptyText="데이터가 없습니다"
      figures={
        <>
          <span>상세 결과</span>
          {filter && (
            <span className="quality-chosen">
              히트맵: {filter.tableName && `${filter.tableName} / `}
              {filter.ruleCode} ({filter.rangeKey})
              <CloseButton title="필터 해제" onClick={onClearFilter} />
            </span>
          )}
        </>
      }
      actions={(shown) => (
        <>
          <span>(총 {shown.length.toLocaleString()}건)</span>
          <SaveButton disabled={shown.length === 0} onSave={() => save(shown)}>
            CSV 다운로드
          </SaveButton>
        </>
      )}
    />
  );
}
