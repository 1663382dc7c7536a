import { ArrowRightLeft, Play, SlidersHorizontal } from 'lucide-react';
import { useEffect, useMemo, useState } from 'react';
import {
  fetchStandardDomainGroup,
  fetchStandardInfotype,
  fetchStandardTerms,
  fetchStandardWords,
} from '@/account/client/dictionary';
import { AnalysisFrame, type AnalysisWindowProps } from '@/analysis/structure/frame/AnalysisWindow';
import { useStateFor } from '@/analysis/structure/frame/useStateFor';
import { tellUser } from '@/core/bus/tellUser';
import type { DictionaryCache } from '@/core/state/commonState';
import { openSettings } from '@/core/state/settingsSlice';
import { useAppDispatch, useAppSelector } from '@/core/state/store';
import { useNameDecomposition } from '@/core/state/useNameDecomposition';
import { editModel } from '@/editing/editModel';
import { Button, Tabs } from '@/ui/kit';
import { ConversionTable } from './ConversionTable';
import {
  type Conversion,
  type ConversionRow,
  changedRows,
  converter,
  listColumns,
  listTables,
  type NameToConvert,
  writeNames,
} from './convertNames';
import { IndividualConversionDialog } from './IndividualConversionDialog';

/** What the user has worked out for one model and not written yet. */
interface Work {
  results: ReadonlyMap<string, Conversion>;
  /** Names that a run over all leaves out, and results that aren't written. */
  untargeted: ReadonlySet<string>;
  unwritten: ReadonlySet<string>;
}

const NOTHING: ReadonlySet<string> = new Set();
const NO_WORK: Work = { results: new Map(), untargeted: NOTHING, unwritten: NOTHING };

const TABS = { table: '테이블명 전환', column: '컬럼명 전환' };
type Tab = keyof typeof TABS;

/** Gives tables and columns the physical names that the company's standard has for them. */
export default function PhysicalConversionDialog({ isOpen, onClose }: AnalysisWindowProps) {
  const modelKey = useAppSelector(({ base }) => base.common.modelInfo.key);
  const [work, setWork] = useStateFor(modelKey, NO_WORK);
  const [tab, setTab] = useState<Tab>('table');
  return (
    <AnalysisFrame isOpen={isOpen} onClose={onClose} width={1160} height={760}>
      <PhysicalConversion work={work} onWork={setWork} tab={tab} onTab={setTab} onClose={onClose} />
    </AnalysisFrame>
  );
}

function statusOf({ words, domainGroup, infotype, loads }: DictionaryCache): string {
  const states = Object.values(loads);
  if (states.includes('loading')) return '표준사전 로딩 중...';
  if (states.includes('failed')) return '표준사전 로딩 오류';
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
  const { decomposeTableName, decomposeColumnName } = useNameDecomposition();
  const [single, setSingle] = useState<ConversionRow>();

  // biome-ignore lint/correctness/useExhaustiveDependencies: another model or user may find another standard
  useEffect(() => {
    void fetchStandardWords();
    void fetchStandardTerms();
    void fetchStandardDomainGroup();
    void fetchStandardInfotype();
  }, [key, userId]);

  const names = useMemo(
    () => ({ table: listTables({ nodes }), column: listColumns({ nodes, attrs }) }),
    [nodes, attrs],
  );
  const rows = useMemo(() => {
    const withResult = (name: NameToConvert): ConversionRow => {
      const result = work.results.get(name.key);
      return result?.name === name.name ? { ...name, result } : name;
    };
    return { table: names.table.map(withResult), column: names.column.map(withResult) };
  }, [names, work.results]);

  const convertAll = () => {
    const convert = converter(tab === 'table' ? decomposeTableName : decomposeColumnName, dictionary);
    const results = new Map(work.results);
    for (const row of rows[tab]) {
      const isKept = row.result?.isByHand && row.result.isComplete;
      if (!work.untargeted.has(row.key) && !isKept) results.set(row.key, convert(row));
    }
    onWork({ ...work, results });
  };
  const takeSingle = (row: ConversionRow, result: Conversion) => {
    const unwritten = new Set(work.unwritten);
    unwritten.delete(row.key);
    onWork({ ...work, unwritten, results: new Map(work.results).set(row.key, result) });
  };
  const apply = () => {
    const accepted = [...rows.table, ...rows.column].filter((row) => !work.unwritten.has(row.key));
    const { length } = changedRows(accepted);
    editModel((model) => writeNames(model, accepted), { description: '물리 전환' });
    tellUser(
      length > 0 ? `${length.toLocaleString()}개의 물리명을 반영했습니다.` : '바뀐 물리명이 없습니다.',
    );
    onClose();
  };

  return (
    <>
      <header className="analysis-header">
        <ArrowRightLeft size={18} className="title-icon" aria-hidden />
        <h4>물리 전환</h4>
        <span className="text-quiet">논리명을 물리명으로 변환합니다</span>
      </header>
      <div className="analysis-header">
        <span className="shrink-0 text-quiet">모델명</span>
        <strong className="truncate">{modelName}</strong>
        <span className="min-w-0 grow text-quiet ps-3" role="status">
          {statusOf(dictionary)}
        </span>
        <Button
          size="sm"
          icon={<SlidersHorizontal />}
          onClick={() => dispatch(openSettings({ menu: 'physicalConversion' }))}
        >
          전환규칙설정
        </Button>
        <Button size="sm" variant="solid" icon={<Play />} onClick={convertAll}>
          일괄전환
        </Button>
      </div>
      <Tabs className="flex min-h-0 grow flex-col gap-3" value={tab} onChange={(next) => onTab(next as Tab)}>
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
            untargeted={work.untargeted}
            onTarget={(untargeted) => onWork({ ...work, untargeted })}
            unwritten={work.unwritten}
            onWrite={(unwritten) => onWork({ ...work, unwritten })}
            onConvert={setSingle}
          />
        </Tabs.TabContent>
      </Tabs>
      <footer className="analysis-footer justify-end">
        <Button size="sm" onClick={onClose}>
          취소
        </Button>
        <Button size="sm" variant="solid" onClick={apply}>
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
