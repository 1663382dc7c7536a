/*
 * Draws the window that scores and ranks the model's entities, and holds what the user sets there:
 * the ruleset, whether inferred relationships count, and the sort order. A press on the run button
 * turns the inferred relationships into pairs and hands them with the ruleset to
 * `analyzeCoreEntities` through `start`; the result comes back from `useAnalysis` and goes to
 * `Ranking`. Changed settings therefore reach the ranking on the next run, whereas sorting works
 * on the result already there.
 */
import { Activity, TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { readCriteria } from '@/analysis/criteria/analysisCriteria';
import { defaultCoreEntityCriteria } from '@/analysis/criteria/coreEntityCriteria';
import { useCriteriaState } from '@/analysis/criteria/useCriteriaState';
import { AnalysisWindow, type AnalysisWindowProps } from '@/analysis/structure/frame/AnalysisWindow';
import { useAnalysis } from '@/analysis/structure/frame/useAnalysis';
import { useSuggestions } from '@/analysis/structure/relationships/useSuggestions';
import { EventBus } from '@/core/bus/EventBus';
import { useAppSelector } from '@/core/state/store';
import { Blank, Button, Checkbox } from '@/ui/kit';
import type { Sorting } from '@/ui/table/useSorted';
import { analyzeCoreEntities, type CoreEntityResult } from './analyzeCoreEntities';
import { Ranking } from './Ranking';
import { RulesetPanel, weightsOf } from './RulesetPanel';

/** Ranks the entities of the model on show by how much hangs on them. */
export default function CoreEntityAnalysisDialog({ isOpen, onClose }: AnalysisWindowProps) {
  const { result, run, start } = useAnalysis<CoreEntityResult>('coreEntityAnalysis');
  const inferred = useSuggestions();
  const lineCount = useAppSelector((state) => state.base.common.modelInfo.edges.length);
  /** Changes count in this window only, and until the user changes the model's own ruleset. */
  const [ruleset, setRuleset] = useCriteriaState('analysisRuleset', (config) =>
    readCriteria(config, 'analysisRuleset'),
  );
  // Starts switched on even where there are no suggestions: `analyse` then passes an empty list,
  // and the checkbox is disabled.
  const [usesInferred, setUsesInferred] = useState(true);
  // Kept here rather than in `Ranking`, which is mounted just while there is a result and would
  // lose its own state on unmounting.
  const [sorting, setSorting] = useState<Sorting>({ key: 'rank', order: 'asc' });

  const analyse = () => {
    // Suggestions of low confidence are left out, so they don't move any score. Without
    // suggestions this is an empty list, so the mapping below needs no check.
    const likely = inferred?.filter(({ confidence }) => confidence !== 'low') ?? [];
    // The source takes the parent's side. A pair of type 'IR' adds 1 to the source's
    // `identifyingChildren`, another type adds 1 to its `otherChildren`; either way the target
    // gains a parent.
    const pairs = likely.map((found) => ({
      source: found.sourceEntityId,
      target: found.targetEntityId,
      isIdentifying: found.suggestedRelationType === 'IR',
    }));
    // The callback closes over the ruleset and pairs as they are at the click, so edits made
    // during a run wait for the next one.
    void start(
      ({ model, breathe }) => analyzeCoreEntities(model, ruleset, usesInferred ? pairs : [], breathe),
      {
        name: '핵심엔터티 분석',
        failure: '분석 중 오류가 발생했습니다.',
      },
    );
  };

  // The weights stand in the title of the settings so that they can be read while those are
  // folded. `hint` compares with undefined because a wanted score of 0 would be falsy. The advice
  // to infer relationships first needs both to be absent, suggestions and lines: the structural
  // rules then have nothing to count.
  return (
    <AnalysisWindow
      isOpen={isOpen}
      onClose={onClose}
      title="핵심엔터티 분석"
      icon={Activity}
      note={lineCount > 0 && `(관계선 ${lineCount}개)`}
      width={1100}
      height={750}
      runLabel="분석 실행"
      busyText="핵심엔터티를 분석하고 있습니다..."
      run={run}
      onRun={analyse}
      hint={
        result?.unreachedScore !== undefined &&
        `최소 점수 ${result.unreachedScore}점에 이르는 엔터티가 없어, 그보다 낮은 상위 ${result.entities.length}개를 보여 줍니다.`
      }
      settings={{
        title: (
          <>
            분석 룰셋 설정 <span className="font-normal text-quiet">({weightsOf(ruleset)})</span>
          </>
        ),
        aside: (
          <Button size="xs" onClick={() => setRuleset(defaultCoreEntityCriteria)}>
            초기화
          </Button>
        ),
        content: <RulesetPanel ruleset={ruleset} onChange={setRuleset} />,
      }}
      footer={
        <ul className="core-legend">
          <li className="core-structural">구조</li>
          <li className="core-semantic">의미</li>
          <li className="core-attribute">속성</li>
        </ul>
      }
    >
      <div className="flex flex-wrap items-center gap-x-4 gap-y-1">
        <Checkbox checked={usesInferred} disabled={!inferred} onChange={setUsesInferred}>
          관계 추정 결과 사용
        </Checkbox>
        <span className="min-w-0 grow text-quiet">
          {inferred ? (
            `✓ 추정 결과 있음 (${inferred.length}개)`
          ) : (
            <>
              <TriangleAlert size={14} className="me-1 inline text-amber-500" aria-hidden />
              추정 결과 없음
            </>
          )}
        </span>
        <Button size="xs" onClick={() => EventBus.emit('toolBarSelect', 'RI')}>
          관계 추정 실행
        </Button>
        {!inferred && lineCount === 0 && (
          <p className="w-full text-amber-700 dark:text-amber-300">
            관계선이 없습니다. 구조 분석의 정확도를 위해 먼저 관계 추정을 실행하는 것을 권장합니다.
          </p>
        )}
      </div>
      {result ? (
        <Ranking result={result} sorting={sorting} onSort={setSorting} onClose={onClose} />
      ) : (
        <Blank
          icon={Activity}
          lines={[
            '분석 실행 버튼을 클릭하여',
            '핵심엔터티를 분석하세요.',
            '룰셋 설정을 펼쳐 가중치를 조정할 수 있습니다.',
          ]}
        />
      )}
    </AnalysisWindow>
  );
}
