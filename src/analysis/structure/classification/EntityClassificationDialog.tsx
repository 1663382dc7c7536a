/*
 * Runs the classification of a model's entities and shows its outcome. Starting a run reads the
 * entities of the job's model, has them classified by language model or keywords, and turns the
 * answers into entries with suggested names. The result comes back through useAnalysis and is
 * handed to ClassificationList, along with the sorting and ticks kept here. The criteria are read
 * from the model's configuration and serve the question, the naming, the hint and the display
 * alike.
 */
import { Shapes } from 'lucide-react';
import { useMemo, useState } from 'react';
import { LlmBar } from '@/analysis/asking/LlmBar';
import { llmLabelOf } from '@/analysis/asking/llmModels';
import { readCriteria } from '@/analysis/criteria/analysisCriteria';
import { useLlm } from '@/analysis/criteria/useLlm';
import { AnalysisWindow, type AnalysisWindowProps } from '@/analysis/structure/frame/AnalysisWindow';
import { askAboutEntities, tellMissing, tellRest } from '@/analysis/structure/frame/askAboutEntities';
import { Chip } from '@/analysis/structure/frame/Chip';
import { useAnalysis } from '@/analysis/structure/frame/useAnalysis';
import { useStateFor } from '@/analysis/structure/frame/useStateFor';
import { nameOf, readEntities } from '@/analysis/structure/readEntities';
import { useAppSelector } from '@/core/state/store';
import { Blank } from '@/ui/kit';
import type { Sorting } from '@/ui/table/useSorted';
import { ClassificationList } from './ClassificationList';
import { CriteriaChips } from './CriteriaChips';
import {
  classificationQuestion,
  type EntityClassificationResult,
  namesIn,
  suggestName,
} from './classifyEntities';

/**
 * One shared set for all renders, so the initial value keeps its identity; it must not be changed
 * in place.
 */
const NOTHING: ReadonlySet<string> = new Set();

/** Sorts the entities of the model on show into business areas and kinds, and names them after these. */
export default function EntityClassificationDialog({ isOpen, onClose }: AnalysisWindowProps) {
  const { result, run, start } = useAnalysis<EntityClassificationResult>('entityClassification');
  const { llm, setLlm } = useLlm('entityClassificationCriteria', result?.model);
  const [sorting, setSorting] = useState<Sorting>({ key: 'entityName', order: 'asc' });
  // Ticks are bound to the list of results, as they hold ids of entities from that list.
  const [ticked, setTicked] = useStateFor(result?.results, NOTHING);
  const modelConfig = useAppSelector((state) => state.base.common.modelInfo.modelConfig);
  // Read anew only when the configuration object changes, which keeps the criteria stable across
  // other renders.
  const criteria = useMemo(() => readCriteria(modelConfig, 'entityClassificationCriteria'), [modelConfig]);

  // Question and suggestions use the criteria captured at the start, so that classes and names of
  // a run fit together even if the configuration changes meanwhile. The names from the earlier
  // result go along through namesIn, which covers both the names entities had and those suggested
  // for them.
  const classify = () =>
    start(
      (job) =>
        askAboutEntities(
          readEntities(job.model),
          {
            ...classificationQuestion(criteria),
            namesOf: namesIn(job.earlier),
          },
          llm,
          job,
          ({ answers, ...asked }) => ({
            ...asked,
            results: answers.map(({ entity, answer }) => {
              // Empty for answers found by keywords, and for all answers when naming is switched
              // off.
              const suggestion = suggestName(answer, criteria.namingSuggestion);
              // The entry keeps the name at the time of the run; the list replaces it with the
              // current one as long as the entity exists. A suggestion equal to the present name
              // is emptied: 고객 classified as 고객 of the basic kind has nothing to change.
              return {
                entityId: entity.id,
                entityName: nameOf(entity),
                classification: answer,
                namingSuggestion: suggestion === entity.name ? '' : suggestion,
              };
            }),
          }),
        ),
      {
        name: '엔터티 분류',
        failure: '분류 중 오류가 발생했습니다.',
        done: (given) => `${given.results.length}개 엔터티 분류 완료${tellMissing(given)}`,
      },
    );

  // The hint compares the last result with a question built from the present criteria, so a change
  // of criteria shows up here before the next run.
  return (
    <AnalysisWindow
      isOpen={isOpen}
      onClose={onClose}
      title="엔터티 분류"
      icon={Shapes}
      note={llm.useLLM && <Chip tone="purple">LLM</Chip>}
      width={1100}
      height={750}
      runLabel="분류 실행"
      busyLabel="분류 중..."
      busyText="엔터티를 분류하고 있습니다..."
      run={run}
      hint={tellRest(result, classificationQuestion(criteria))}
      onRun={() => void classify()}
      settings={{
        title: (
          <>
            분류 설정{' '}
            <span className="font-normal text-quiet">
              ({llm.useLLM ? `LLM: ${llmLabelOf(llm.model)}` : '키워드 기반'})
            </span>
          </>
        ),
        content: (
          <>
            <LlmBar llm={llm} setLlm={setLlm} usageInfo={result?.usageInfo} />
            <CriteriaChips criteria={criteria} />
          </>
        ),
      }}
    >
      {result ? (
        <ClassificationList
          result={result}
          criteria={criteria}
          sorting={sorting}
          onSort={setSorting}
          ticked={ticked}
          onTick={setTicked}
          onClose={onClose}
        />
      ) : (
        <Blank
          icon={Shapes}
          lines={[
            "'분류 실행' 버튼을 클릭하여",
            '엔터티를 분류하세요.',
            'LLM을 사용하면 더 정확한 분류가 가능합니다.',
          ]}
        />
      )}
    </AnalysisWindow>
  );
}
