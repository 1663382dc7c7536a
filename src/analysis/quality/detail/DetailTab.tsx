/*
 * Reads the rows of one file when its tab is first shown, runs the user's query over them and
 * hands the outcome to DetailGrid. QueryForm changes the query piece by piece through change;
 * search sends it with all loaded rows to runDetailQuery and stores the result, and until then the
 * grid is empty. Columns are known by their place in the file throughout: for hiding, pinning,
 * sorting and the chosen column. Each await is followed by a check, since the tab may be gone or
 * the query reset by then.
 */
import { Search } from 'lucide-react';
import { useCallback, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { loadQualityCsvData } from '@/analysis/quality/files/qualityCsvData';
import type { RecentCsvFile } from '@/analysis/quality/files/records';
import { SaveButton } from '@/analysis/results/SaveButton';
import { datedName } from '@/analysis/results/saveResult';
import { tellUser } from '@/core/bus/tellUser';
import { writeLongCsv } from '@/core/csv/writeCsv';
import { saveFile } from '@/core/host/saveFile';
import { logError } from '@/core/support/logging';
import { messageFor } from '@/core/support/UserError';
import { Button, Checkbox, Fold, Select } from '@/ui/kit';
import { findPlaces } from './columnPlaces';
import { DetailGrid, type DetailView } from './DetailGrid';
import { findUnusedColumns, NO_STATS } from './findUnusedColumns';
import { QueryForm } from './QueryForm';
import { type DetailQuery, type DetailResult, type DetailRow, runDetailQuery } from './runDetailQuery';

/**
 * The most rows that are asked for. The file may have more in store, which is why load returns
 * storedCount beside the rows.
 */
const MOST_ROWS = 500_000;
const MOST_CONDITIONS = 10;
/**
 * One shared array, so that rows stays the same object while there is no result. A new [] at each
 * render would renew listRows and all that DetailGrid has memoized from the rows.
 */
const NO_ROWS: DetailRow[] = [];

/**
 * null stands for no limit and is labelled 없음; it is also what switches the sample checkbox off.
 */
const LIMIT_CHOICES = [null, 100, 500, 1000, 5000, 10_000].map((value) => ({
  value,
  label: value ? `${value.toLocaleString()}건` : '없음',
}));

/**
 * The query at the start and after a reset. All checks are on, but they have no effect until a
 * column is selected.
 */
const NEW_QUERY: DetailQuery = {
  selectedColumn: null,
  checks: ['null', 'blank', 'zero', 'negative'],
  customCondition: '',
  groupByClause: '',
  aggregateClause: '',
  additionalRowLimit: null,
  isSampling: false,
};
const NEW_VIEW: DetailView = { pinnedColumns: [], pinnedRows: [] };

/**
 * Gives undefined if nothing is stored under the id. The usage of the columns is worked out once
 * here, from the rows that were loaded, so with a longer file it says nothing about the rows
 * beyond MOST_ROWS.
 */
async function load(id: string) {
  const data = await loadQualityCsvData(id, MOST_ROWS);
  if (!data) return undefined;
  const usage = await findUnusedColumns(data.rows, data.headerRow.length);
  return { headerRow: data.headerRow, rows: data.rows, storedCount: data.rowCount, usage };
}

interface Props {
  file: RecentCsvFile;
  isShown: boolean;
  onLoading: (isLoading: boolean) => void;
  /**
   * Called after a query that succeeded and wasn't reset meanwhile, not after a failed one.
   */
  onQueried: (query: DetailQuery, counts: { filteredCount: number; totalCount: number }) => void;
}

/** The rows of one file, to be looked into. It keeps its query while others are on show. */
export function DetailTab({ file, isShown, onLoading, onQueried }: Props) {
  const [data, setData] = useState<Awaited<ReturnType<typeof load>>>();
  const [isLoading, setIsLoading] = useState(false);
  const [isFormOpen, setIsFormOpen] = useState(true);
  const [query, setQuery] = useState(NEW_QUERY);
  const [result, setResult] = useState<DetailResult>();
  const [isBusy, setIsBusy] = useState(false);
  const [error, setError] = useState<string>();
  const [history, setHistory] = useState<string[]>([]);
  const [view, setView] = useState(NEW_VIEW);
  const [hidden, setHidden] = useState<number[]>([]);
  const [isUnusedHidden, setIsUnusedHidden] = useState(true);
  const [isSuspectHidden, setIsSuspectHidden] = useState(true);
  // Set once the tab is unmounted, for loadRows to see when its await ends. A ref, because the
  // running call would see a state as it was when the call began.
  const isGone = useRef(false);
  /** Counts how often the user has reset the query: what ends after a reset has nothing to show any more. */
  const resets = useRef(0);

  // An effect event reads the current data and isLoading without making them dependencies, so the
  // effect below runs when isShown changes and not after each load.
  const loadRows = useEffectEvent(async () => {
    // Coming back to a loaded tab reads nothing again. If nothing was stored, data is still
    // undefined and the next showing asks once more.
    if (data || isLoading) return;
    setIsLoading(true);
    onLoading(true);
    const loaded = await load(file.id);
    if (isGone.current) return;
    setIsLoading(false);
    onLoading(false);
    setData(loaded);
    // Covers both a file with nothing stored and one that is stored without rows.
    if (!loaded?.rows.length) {
      tellUser('저장된 CSV 데이터가 없습니다. 1. 대상선정에서 파일을 다시 로드해주세요.', 'warning');
    } else if (loaded.storedCount > MOST_ROWS) {
      const [most, all] = [MOST_ROWS, loaded.storedCount].map((count) => count.toLocaleString());
      tellUser(`상세 데이터는 ${most}건으로 제한됩니다. (원본: ${all}건)`);
    }
  });
  useEffect(() => {
    if (isShown) void loadRows();
  }, [isShown]);
  // The flag is lowered again on mount, because React's strict mode runs the cleanup once and then
  // mounts anew; left raised, it would make loadRows drop what it has read.
  useEffect(() => {
    isGone.current = false;
    return () => {
      isGone.current = true;
    };
  }, []);

  const { headerRow = [], rows: allData = [], usage = NO_STATS } = data ?? {};
  // The places of the columns to leave out. A column can be in several lists, such as one that is
  // nearly empty with a single value, and the set counts it once. With allNull [0], singleValue
  // [2] and hidden [4] it holds 0, 2 and 4; unticking the unused ones leaves 2 and 4.
  const away = useMemo(() => {
    const unused = isUnusedHidden ? [...usage.allNull, ...usage.allBlank] : [];
    const suspect = isSuspectHidden ? [...usage.mostlyNull, ...usage.allZero, ...usage.singleValue] : [];
    return new Set([...unused, ...suspect, ...hidden]);
  }, [usage, isUnusedHidden, isSuspectHidden, hidden]);
  // One entry for each heading, undefined where no column of the table is matched to that place,
  // so its index can be used like that of headerRow.
  const tableNames = headerRow.map(
    (_, place) => file.columns.find(({ csvIndex }) => csvIndex === place)?.columnName,
  );
  const labelOf = (place: number) => tableNames[place] || headerRow[place];
  const rows = result?.rows ?? NO_ROWS;
  const listRows = useCallback(() => rows, [rows]);
  // Set when the result consists of groups, and used as the sign for it. The places in away mean
  // columns of the file, so they aren't applied to groups.
  const grouped = result?.groupedHeaderRow;
  const shownHeader = grouped ?? headerRow;
  const places = shownHeader.map((_, place) => place);

  // Starts from the query of this render, so fields that change together must come in one call, as
  // the limit and the sampling do; a second call would undo the first.
  const change = (part: Partial<DetailQuery>) => setQuery({ ...query, ...part });
  const search = async () => {
    // Enter in a text field comes here too, past the disabled state of the buttons.
    if (!data || isBusy) return;
    setIsBusy(true);
    setError(undefined);
    // Remembered before the await and compared after it. A search begun in round 0 that ends after
    // a reset finds 1 and drops its result.
    const { current: round } = resets;
    try {
      const found = await runDetailQuery(allData, findPlaces(headerRow, tableNames), query);
      if (resets.current !== round) return;
      // Groups have other columns than the file, so what was pinned and sorted before doesn't fit them.
      const isSameKind = !found.groupedHeaderRow && !grouped;
      setResult(found);
      // Sorting and pinned columns outlive a new search in the file's own columns, but pinned rows
      // don't, as the new result may lack them. The function form picks up what was pinned or
      // sorted during the await.
      setView((now) => (isSameKind ? { ...now, pinnedRows: [] } : NEW_VIEW));
      const condition = query.customCondition.trim();
      if (condition) {
        // The condition moves to the front and isn't listed twice: b used after [a, b] was stored
        // gives [b, a]. The eleventh falls off the end. Conditions that failed don't get here.
        setHistory((now) =>
          [condition, ...now.filter((other) => other !== condition)].slice(0, MOST_CONDITIONS),
        );
      }
      // This is the query as it was when the search began, so it belongs to these counts even if
      // the form was edited since.
      onQueried(query, { filteredCount: found.keptCount, totalCount: allData.length });
    } catch (failure) {
      logError('조회 오류:', failure);
      if (resets.current !== round) return;
      // The result of the search before stays in the grid beside the message.
      setError(messageFor(failure, `조건 처리 중 오류가 발생했습니다: ${String(failure)}`));
      // The message stands in the form.
      setIsFormOpen(true);
    }
    // Not in a finally: after a reset, isBusy is already cleared and may have been set again by a
    // newer search, which the old one must not end.
    setIsBusy(false);
  };
  // Raising the counter cuts off a search that is still running. The history and the hidden
  // columns stay.
  const reset = () => {
    resets.current++;
    setIsBusy(false);
    setQuery(NEW_QUERY);
    setResult(undefined);
    setError(undefined);
    setView({ ...view, sorting: undefined });
  };
  const download = async () => {
    try {
      // The whole result is written, with hidden columns and in the order of the result, whatever
      // the sorting in the grid.
      const cells = rows.map(({ row }) => row);
      const name = datedName(grouped ? 'grouped' : 'filtered', file.fileName);
      await saveFile(await writeLongCsv(shownHeader, cells), name, '.csv');
    } catch (failure) {
      logError('CSV 다운로드 오류:', failure);
      tellUser('CSV 다운로드 중 오류가 발생했습니다.', 'warning');
    }
  };

  const summary = () => {
    const { selectedColumn, customCondition } = query;
    // Place 0 is a column too, hence the comparison with null. A condition of 25 letters is cut to
    // its first 20 and '...', and parts that don't apply are filtered out before joining.
    const parts = [
      selectedColumn !== null && `컬럼: ${labelOf(selectedColumn)}`,
      customCondition && `조건: ${customCondition.slice(0, 20)}${customCondition.length > 20 ? '...' : ''}`,
    ];
    return parts.filter(Boolean).join(' | ');
  };

  return (
    <div className="detail-tab" hidden={!isShown}>
      <Fold
        isOpen={isFormOpen}
        onToggle={setIsFormOpen}
        title={
          <>
            {file.fileName}
            <span className="text-quiet">
              {isLoading
                ? '로딩 중...'
                : `${headerRow.length}컬럼 ${allData.length.toLocaleString()}건${
                    file.rowLimit ? ` (${file.rowLimit.toLocaleString()}건 제한)` : ''
                  } ${file.encoding}`}
              {!isFormOpen && ` ${summary()}`}
            </span>
          </>
        }
        aside={
          <span className="quality-bar">
            조회건수:
            <Select
              size="xs"
              className="w-28"
              aria-label="조회건수"
              isSearchable={false}
              options={LIMIT_CHOICES}
              value={LIMIT_CHOICES.find(({ value }) => value === query.additionalRowLimit)}
              onChange={(choice) =>
                choice && change({ additionalRowLimit: choice.value, isSampling: choice.value !== null })
              }
            />
            <Checkbox
              disabled={query.additionalRowLimit === null}
              checked={query.isSampling}
              onChange={(isSampling) => change({ isSampling })}
            >
              샘플
            </Checkbox>
            {!isFormOpen && (
              <Button
                size="xs"
                icon={<Search />}
                loading={isBusy}
                disabled={!data}
                onClick={() => void search()}
              >
                조회
              </Button>
            )}
          </span>
        }
      >
        <QueryForm
          query={query}
          onChange={change}
          columns={headerRow.map((_, value) => ({ value, label: labelOf(value), isHidden: away.has(value) }))}
          history={history}
          onHistory={setHistory}
          error={error}
          isBusy={isBusy}
          canQuery={!!data}
          onQuery={() => void search()}
          onReset={reset}
        >
          <Checkbox checked={isUnusedHidden} onChange={setIsUnusedHidden}>
            미사용 컬럼 제외 (모두 널 {usage.allNull.length}개, 전체 공백 {usage.allBlank.length}개)
          </Checkbox>
          <Checkbox checked={isSuspectHidden} onChange={setIsSuspectHidden}>
            미사용 의심 컬럼 제외 (거의 널 {usage.mostlyNull.length}개, 모두 0값 {usage.allZero.length}개,
            단일값 {usage.singleValue.length}개)
          </Checkbox>
          {hidden.length > 0 && (
            <>
              <span>수동 제외: {hidden.length}개</span>
              <Button size="xs" onClick={() => setHidden([])}>
                복원
              </Button>
            </>
          )}
        </QueryForm>
      </Fold>
      <div className="quality-bar">
        <strong>조회결과: {rows.length.toLocaleString()}건</strong>
        {view.pinnedRows.length > 0 && <span>(고정 {view.pinnedRows.length}건)</span>}
        {allData.length > 0 && <span>/ 전체 {allData.length.toLocaleString()}건</span>}
        {grouped && <span className="quality-chosen">그룹핑 적용됨</span>}
        {!grouped && hidden.length > 0 && (
          <>
            제외:
            {hidden.map((place) => (
              <Button
                key={place}
                size="xs"
                title={`${headerRow[place]} 복원`}
                onClick={() => setHidden(hidden.filter((other) => other !== place))}
              >
                {headerRow[place]}
              </Button>
            ))}
          </>
        )}
        <span className="grow" />
        <SaveButton disabled={rows.length === 0} onSave={download}>
          CSV 다운로드
        </SaveButton>
      </div>
      <DetailGrid
        listRows={listRows}
        headerRow={shownHeader}
        columns={grouped ? places : places.filter((place) => !away.has(place))}
        view={view}
        onView={(part) => setView({ ...view, ...part })}
        onHide={
          grouped
            ? undefined
            : (place) => {
                setHidden([...hidden, place]);
                // Without this, the column would come back pinned when it is restored.
                setView({
                  ...view,
                  pinnedColumns: view.pinnedColumns.filter((other) => other !== place),
                });
              }
        }
        emptyText={allData.length > 0 ? '조회 버튼을 클릭하여 데이터를 필터링하세요' : '데이터가 없습니다'}
      />
    </div>
  );
}
