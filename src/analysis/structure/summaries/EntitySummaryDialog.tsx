/*
 * Lets the user choose entities, has a language model sum them up and shows the summaries beside
 * the choice. A run reads the chosen entities from its job's model, asks about them and adds the
 * fresh answers to those of earlier runs; the stored result then feeds both the list and the
 * cards. The choice is kept under a key made of the model and its number of completed runs, so
 * that switching models or finishing a run starts a new one.
 */
import { Layers } from 'lucide-react';
import { useState } from 'react';
import { LlmBar } from '@/analysis/asking/LlmBar';
import { useLlm } from '@/analysis/criteria/useLlm';
import type { CandidateKeyAnalysisResult } from '@/analysis/structure/candidateKeys/findCandidateKeys';
import { AnalysisWindow, type AnalysisWindowProps } from '@/analysis/structure/frame/AnalysisWindow';
import { askAboutEntities, tellMissing, tellRest } from '@/analysis/structure/frame/askAboutEntities';
import { useAnalysis, useStoredResult } from '@/analysis/structure/frame/useAnalysis';
import { useStateFor } from '@/analysis/structure/frame/useStateFor';
import { nameOf, readEntities } from '@/analysis/structure/readEntities';
import { activeModel, useAppSelector } from '@/core/state/store';
import { UserError } from '@/core/support/UserError';
import { identityOf } from '@/model/records/model';
import { Blank } from '@/ui/kit';
import { EntityChoice } from './EntityChoice';
import { SettingsStrip } from './SettingsStrip';
import { SummaryCards } from './SummaryCards';
import {
  addSummaries,
  type EntitySummaryResult,
  summaryQuestion,
  writeSummaryPreview,
} from './summarizeEntities';

/**
 * One set shared by all renders, so that an empty choice keeps the same identity.
 */
const NOTHING: ReadonlySet<string> = new Set();

/** Sums up each chosen entity of the model on show in a few lines, and makes entities of the summaries. */
export default function EntitySummaryDialog({ isOpen, onClose }: AnalysisWindowProps) {
  const { result, run, start } = useAnalysis<EntitySummaryResult>('entitySummary');
  const knownKeys = useStoredResult<CandidateKeyAnalysisResult>('candidateKeyAnalysis');
  const { llm, setLlm } = useLlm('summaryCriteria', result?.model);
  const modelKey = useAppSelector(({ base: { common } }) => identityOf(common.modelInfo));
  /** How many runs have come to their end, by model. */
  const [doneRuns, setDoneRuns] = useState<Record<string, number | undefined>>({});
  /** A run that was cut short leaves the choice: the next one goes on with it. */
  const [chosen, setChosen] = useStateFor(`${modelKey} ${doneRuns[modelKey] ?? 0}`, NOTHING);

  // The choice is cleared by hand here, because closing changes neither the model nor the count of
  // runs in its key.
  const close = () => {
    setChosen(NOTHING);
    onClose();
  };

  // `count` and `isCutShort` are filled in by the callbacks given to `start` and read after them:
  // by the closing message and by the check below the await.
  const summarise = async () => {
    let count = 0;
    let isCutShort = false;
    const { isDone } = await start(
      (job) => {
        // The entities are read from the job's model, not from the one on show, which may be
        // another by the time an answer arrives.
        const entities = readEntities(job.model, [...chosen]);
        count = entities.length;
        if (entities.length === 0) throw new UserError('선택된 엔터티가 없습니다.');
        return askAboutEntities(entities, summaryQuestion(knownKeys), llm, job, ({ answers, ...asked }) => {
          isCutShort = asked.isCutShort;
          const fresh = answers.map(({ entity, answer }) => ({
            ...answer,
            entityId: entity.id,
            entityName: nameOf(entity),
          }));
          // Fresh answers are merged with the earlier results, so a run over two entities doesn't
          // discard the summaries of the others.
          return { ...asked, modelType: llm.model, results: addSummaries(job.earlier?.results, fresh) };
        });
      },
      {
        name: '엔터티 요약',
        failure: '분석 중 오류가 발생했습니다.',
        done: (given) => `${count}개 엔터티 요약 분석이 완료되었습니다.${tellMissing(given)}`,
      },
    );
    // Both conditions matter: a run that failed or was cut short must leave the count alone, or
    // the choice needed to go on would be lost.
    if (isDone && !isCutShort) {
      // `modelKey` is the one from when the run was started, so the run counts for its own model
      // even if another is on show by now. The count goes from 0 to 1, say, and the key of the
      // choice from "key 0" to "key 1". The updater form keeps counts that were added during the
      // wait.
      setDoneRuns((counts) => ({ ...counts, [modelKey]: (counts[modelKey] ?? 0) + 1 }));
    }
  };

  // The model is read when the preview is asked for, so the text follows its state at that moment.
  const writePreview = () => writeSummaryPreview(readEntities(activeModel(), [...chosen]), knownKeys);
  return (
    <AnalysisWindow
      isOpen={isOpen}
      onClose={close}
      title="엔터티 요약"
      icon={Layers}
      width={1200}
      height={750}
      runLabel={`요약 분석 (${chosen.size}개)`}
      busyText="엔터티를 요약하고 있습니다..."
      canRun={chosen.size > 0}
      run={run}
      hint={tellRest(result)}
      onRun={() => void summarise()}
      settings={{
        title: '설정',
        content: (
          <>
            <LlmBar
              llm={llm}
              setLlm={setLlm}
              usageInfo={result?.usageInfo}
              writePrompt={chosen.size > 0 ? writePreview : undefined}
            />
            <SettingsStrip />
          </>
        ),
      }}
    >
      <div className="analysis-sides analysis-thirds">
        <EntityChoice summaries={result?.results ?? []} chosen={chosen} onChoose={setChosen} />
        {result && result.results.length > 0 ? (
          <SummaryCards result={result} />
        ) : (
          <section className="analysis-details">
            <Blank
              icon={Layers}
              lines={[
                '엔터티를 선택하고 요약 분석을 실행해주세요.',
                '선택한 각 엔터티를 개별적으로 분석하여 요약 정보를 생성합니다.',
                '(최대 10개씩 배치 처리)',
              ]}
            />
          </section>
        )}
      </div>
    </AnalysisWindow>
  );
}
