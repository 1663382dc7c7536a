/*
 * Converts the logical names of a model's tables and columns into physical ones and writes the
 * accepted results into the model. Results, targets and ticks are gathered as Work per model; a
 * run over one tab or the window for a single name adds results, and nothing enters the model
 * before apply. Rows join each name with its result only while that result still fits the name and
 * the rule, and the tables as well as apply read from these rows. Work is treated as immutable:
 * each change hands on a new object with copied maps and sets.
 */
import { ArrowRightLeft, Play, SlidersHorizontal } from 'lucide-react';
import { useEffect, useMemo, useRef, useState } from 'react';
import {
  fetchStandardDomainGroup,
  fetchStandardInfotype,
  fetchStandardTerms,
  fetchStandardWords,
} from '@/account/client/dictionary';
import { progressOf } from '@/analysis/asking/progress';
import { AnalysisFrame, type AnalysisWindowProps } from '@/analysis/structure/frame/AnalysisWindow';
import type { AnalysisRun } from '@/analysis/structure/frame/useAnalysis';
import { useStateFor } from '@/analysis/structure/frame/useStateFor';
import { WorkflowProgressOverlay } from '@/analysis/workflow/WorkflowProgressOverlay';
import { tellUser } from '@/core/bus/tellUser';
import type { DictionaryCache } from '@/core/state/commonState';
import { openSettings } from '@/core/state/settingsSlice';
import { activeModel, useAppDispatch, useAppSelector } from '@/core/state/store';
import { useNameDecomposition } from '@/core/state/useNameDecomposition';
import { breathe, giveWay } from '@/core/support/breathe';
import { getEditionConfig } from '@/core/support/edition';
import { editOpenModel, inStepNamed } from '@/editing/editModel';
import { NAMING_OPTIONS, type NamingRule, optionOf } from '@/model/attributes/decomposeName';
import { listFirst } from '@/model/records/names';
import { Button, Tabs } from '@/ui/kit';
import { ConversionTable } from './ConversionTable';
import {
  type Conversion,
  type ConversionRow,
  converter,
  isCurrent,
  isTargetAtFirst,
  listColumns,
  listTables,
  type NameToConvert,
  planNames,
  writeNames,
} from './convertNames';
import { IndividualConversionDialog } from './IndividualConversionDialog';

/** What the user has worked out for one model and not written yet. */
interface Work {
  /**
   * By the key of the name. Outdated results may remain in here; they are sorted out when the rows
   * are built.
   */
  results: ReadonlyMap<string, Conversion>;
  /** The user's own choice whether a run over all takes a name. */
  targets: ReadonlyMap<string, boolean>;
  /** Results that aren't written. */
  unwritten: ReadonlySet<string>;
}

/**
 * Names converted between two pauses. A run over 450 names pauses before numbers 0, 200 and 400.
 */
const ROWS_AT_ONCE = 200;

const NO_WORK: Work = { results: new Map(), targets: new Map(), unwritten: new Set() };

const TABS = { table: '테이블명 전환', column: '컬럼명 전환' };
type Tab = keyof typeof TABS;

/** Gives tables and columns the physical names that the company's standard has for them. */
export default function PhysicalConversionDialog({ isOpen, onClose }: AnalysisWindowProps) {
  const modelKey = useAppSelector(({ base }) => base.common.modelInfo.key);
  // Work and tab live above the frame, so they don't depend on whether its content stays mounted.
  // The model's key decides whose work is shown.
  const [work, setWork] = useStateFor(modelKey, NO_WORK);
  const [tab, setTab] = useState<Tab>('table');
  return (
    <AnalysisFrame isOpen={isOpen} onClose={onClose} width={1160} height={760}>
      <PhysicalConversion work={work} onWork={setWork} tab={tab} onTab={setTab} onClose={onClose} />
    </AnalysisFrame>
  );
}

function statusOf({ words, domainGroup, infotype, loads }: DictionaryCache): string {
  // One load under way outweighs a failed one, and a failed one hides the counts, even though
  // words from an earlier load may still be in use.
  const states = Object.values(loads);
  if (states.includes('loading')) return '표준사전 로딩 중...';
  if (states.includes('failed')) {
    return `표준사전 로딩 오류${getEditionConfig().isStandalone ? ' (이 사전은 회사 서버에서 가져옵니다.)' : ''}`;
  }
  const [w, d, i] = [words, domainGroup, infotype].map(({ length }) => length.toLocaleString());
  return `단어사전 ${w}건, 도메인그룹 ${d}건, 인포타입 ${i}건`;
}

interface Props {
  work: Work;
  onWork: (work: Work) => void;
  tab: Tab;
  onTab: (tab: Tab) => void;
  onClose: () => void;
}

function PhysicalConversion({ work, onWork, tab, onTab, onClose }: Props) {
  const dispatch = useAppDispatch();
  const { key, modelName, nodes, attrs } = useAppSelector(({ base }) => base.common.modelInfo);
  const dictionary = useAppSelector(({ base }) => base.common.dictionary);
  const userId = useAppSelector(({ auth }) => auth.user.userId);
  const { decomposeTableName, decomposeColumnName, tableRule, columnRule } = useNameDecomposition();
  const [single, setSingle] = useState<ConversionRow>();
  const [run, setRun] = useState<AnalysisRun>();
  // A ref and not a state, since a second press may come before the next render and has to see the
  // change at once.
  const isWriting = useRef(false);
  // The cleanup of the effect below reads the stop of the latest run through this ref. A value
  // captured when the effect ran would be that of an earlier run or none.
  const stopRun = useRef<() => void>(undefined);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another model or user may find another standard
  useEffect(() => {
    // The four loads run side by side and nobody waits for them here; their outcome shows through
    // the dictionary in the store.
    void fetchStandardWords();
    void fetchStandardTerms();
    void fetchStandardDomainGroup();
    void fetchStandardInfotype();
  }, [key, userId]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a run ends with the window, and with its model on show
  useEffect(() => () => stopRun.current?.(), [key]);

  // Tables depend on the nodes, columns on nodes and attributes. Other changes of the model don't
  // list the names anew.
  const names = useMemo(
    () => ({ table: listTables({ nodes }), column: listColumns({ nodes, attrs }) }),
    [nodes, attrs],
  );
  const rows = useMemo(() => {
    const withResult = (name: NameToConvert, rule: NamingRule): ConversionRow => {
      const result = work.results.get(name.key);
      // A result that no longer fits is left off the row but not deleted. As apply works on these
      // rows, a name that was typed after the conversion isn't overwritten.
      return result && isCurrent(name, result, rule) ? { ...name, result } : name;
    };
    return {
      table: names.table.map((name) => withResult(name, tableRule)),
      column: names.column.map((name) => withResult(name, columnRule)),
    };
  }, [names, work.results, tableRule, columnRule]);

  const rule = tab === 'table' ? tableRule : columnRule;
  const targeted = useMemo(() => {
    // The user's own choice comes first, including an explicit false. Only a name without one
    // follows the default, which depends on the rule.
    const isTarget = (row: ConversionRow) => work.targets.get(row.key) ?? isTargetAtFirst(row, rule);
    return new Set(rows[tab].filter(isTarget).map(({ key }) => key));
  }, [rows, tab, rule, work.targets]);

  const chooseTargets = (next: ReadonlySet<string>) => {
    // Only the rows whose tick has changed are remembered as choices. With targeted {a, b} and
    // next {a}, just b is stored as false; a goes on following the default when the rule changes.
    const changed = rows[tab].filter(({ key }) => next.has(key) !== targeted.has(key));
    const choices = changed.map(({ key }) => [key, next.has(key)] as const);
    onWork({ ...work, targets: new Map([...work.targets, ...choices]) });
  };
  // Converts the targets of the tab on show. The results are gathered in a copy and handed over at
  // the end, so a stopped run leaves the work as it was.
  const convertAll = async () => {
    if (targeted.size === 0) return tellUser('전환대상을 선택해주세요.', 'warning');
    const convert = converter(tab === 'table' ? decomposeTableName : decomposeColumnName, dictionary);
    // Complete results made by hand are skipped; those that miss a word's name are converted
    // again.
    const isKept = ({ result }: ConversionRow) => result?.isByHand && result.isComplete;
    const wanted = rows[tab].filter((row) => targeted.has(row.key) && !isKept(row));
    const running = new AbortController();
    const { signal } = running;
    const stop = () => running.abort();
    // Lets the effect above end the run when the window goes away or another model is shown.
    stopRun.current = stop;
    const results = new Map(work.results);
    try {
      for (const [i, row] of wanted.entries()) {
        // True for the first row as well, so the progress is on show before any work is done. The
        // pause gets the signal, which gives a stopped run its chance to end here.
        if (i % ROWS_AT_ONCE === 0) {
          setRun({ stop, progress: progressOf(i, wanted.length) });
          await breathe(signal);
        }
        // The rule is kept with the result, so that isCurrent can compare it with the rule that
        // holds later.
        results.set(row.key, { ...convert(row), rule });
      }
      // Spreads the work as it was at the press. The tabs are inert during a run, so no tick of
      // the user can get lost by this.
      onWork({ ...work, results });
    } catch (error) {
      // Stopping is no error. Anything thrown without an abort is passed on.
      if (!signal.aborted) throw error;
    } finally {
      // Runs after success, stop and error alike, or the overlay would stay and the buttons remain
      // disabled.
      setRun(undefined);
    }
  };
  const takeSingle = (row: ConversionRow, result: Conversion) => {
    // Confirming a name by hand also ticks it for writing, even if its tick was taken away before.
    const unwritten = new Set(work.unwritten);
    unwritten.delete(row.key);
    onWork({ ...work, unwritten, results: new Map(work.results).set(row.key, result) });
  };
  const apply = async () => {
    // Two quick presses are one.
    if (isWriting.current) return;
    const before = activeModel();
    // Takes both tabs, not just the one on show.
    const accepted = [...rows.table, ...rows.column].filter((row) => !work.unwritten.has(row.key));
    const { changed, refused } = planNames(before, accepted);
    // The rows still carry the names from before the writing, so a name that isn't empty here is
    // one that gets replaced.
    const replaced = changed.filter(({ physicalName }) => physicalName).length;
    // Worked out before the pause, together with the plan, from the same model and rows.
    const written = writeNames(before, accepted);
    // Drawing so many new names takes its time: the page gets to answer the user before that.
    isWriting.current = true;
    await giveWay();
    isWriting.current = false;
    // If the model is still the very object from before the pause, the prepared one is put in its
    // place. Otherwise the names are written anew into the current model, so that an edit made
    // meanwhile isn't lost. The named step puts both tabs into one entry of the history.
    inStepNamed('물리 전환', () =>
      editOpenModel(before.key, (model) => (model === before ? written : writeNames(model, accepted))),
    );
    const count = `${changed.length.toLocaleString()}개의 물리명을 반영했습니다.`;
    const ofThem = replaced > 0 ? ` 그중 ${replaced.toLocaleString()}개는 있던 물리명을 바꾼 것입니다.` : '';
    // A column is told with its table, as in 고객.고객번호 (CUST_NO), while a table stands by its own
    // name.
    const twins = refused.map(
      ({ attrId, entityName, name, result }) =>
        `${attrId === undefined ? name : `${entityName}.${name}`} (${result?.physicalName})`,
    );
    const left = ` 물리명이 겹치는 테이블·컬럼 ${refused.length.toLocaleString()}개는 그대로 두었습니다: ${listFirst(twins)}`;
    // The parts combine: with no change but refused names, the text says that nothing was changed,
    // then lists the refused ones, and comes as a warning.
    tellUser(
      (changed.length > 0 ? `${count}${ofThem}` : '바뀐 물리명이 없습니다.') +
        (refused.length > 0 ? left : ''),
      refused.length > 0 ? 'warning' : undefined,
    );
    onClose();
  };

  // During a run the tabs are inert and the buttons for settings, running and writing disabled,
  // while cancelling stays possible. The key on ConversionTable mounts a new table for each tab,
  // so state kept inside it doesn't pass from tables to columns.
  return (
    <>
      <header className="analysis-header">
        <ArrowRightLeft size={18} className="title-icon" aria-hidden />
        <h4>물리 전환</h4>
        <span className="text-quiet">논리명을 물리명으로 변환합니다</span>
      </header>
      <div className="analysis-header max-lg:flex-wrap">
        <span className="shrink-0 text-quiet">모델명</span>
        <strong className="truncate max-lg:basis-4/5" title={modelName}>
          {modelName}
        </strong>
        <span className="min-w-0 grow text-quiet ps-3" role="status">
          {statusOf(dictionary)}
        </span>
        <span className="shrink-0 text-quiet">
          {tab === 'table' ? '테이블명' : '컬럼명'} 규칙: {NAMING_OPTIONS[optionOf(rule)]}
        </span>
        <Button
          size="sm"
          icon={<SlidersHorizontal />}
          disabled={!!run}
          onClick={() => dispatch(openSettings({ menu: 'physicalConversion' }))}
        >
          전환규칙설정
        </Button>
        <Button size="sm" variant="solid" icon={<Play />} disabled={!!run} onClick={() => void convertAll()}>
          일괄전환
        </Button>
      </div>
      <div className="analysis-body">
        <Tabs
          className="flex min-h-0 grow flex-col gap-3"
          inert={!!run}
          value={tab}
          onChange={(next) => onTab(next as Tab)}
        >
          <Tabs.TabList className="shrink-0">
            {Object.entries(TABS).map(([value, label]) => (
              <Tabs.TabNav key={value} value={value}>
                {label}
              </Tabs.TabNav>
            ))}
          </Tabs.TabList>
          <Tabs.TabContent value={tab} className="flex min-h-0 grow flex-col gap-3">
            <ConversionTable
              key={tab}
              isOfColumns={tab === 'column'}
              rows={rows[tab]}
              targeted={targeted}
              onTarget={chooseTargets}
              unwritten={work.unwritten}
              onWrite={(unwritten) => onWork({ ...work, unwritten })}
              onConvert={setSingle}
            />
          </Tabs.TabContent>
        </Tabs>
        <WorkflowProgressOverlay
          isVisible={!!run}
          message="물리명으로 전환 중..."
          progress={run?.progress}
          canStop
          onStop={run?.stop}
        />
      </div>
      <footer className="analysis-footer justify-end">
        <Button size="sm" onClick={onClose}>
          취소
        </Button>
        <Button size="sm" variant="solid" disabled={!!run} onClick={() => void apply()}>
          반영
        </Button>
      </footer>
      {single && (
        <IndividualConversionDialog
          row={single}
          onClose={() => setSingle(undefined)}
          onConfirm={(result) => takeSingle(single, result)}
        />
      )}
    </>
  );
}
