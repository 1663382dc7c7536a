/*
 * Runs the candidate key analysis on the entities of a model, shows the stored result and turns
 * ticked recommendations into unique keys. An analysis builds one question from the job's entities
 * and stores each answer with the id and name of its entity. The ids carry everything that
 * follows: current names are looked up by them, ticks are kept by them, and applying checks them
 * against the model as it is by then. The ticks live here and are shared by the list, the footer
 * and the apply step.
 */
import { KeyRound } from 'lucide-react';
import { useMemo, useState } from 'react';
import { LlmBar } from '@/analysis/asking/LlmBar';
import { useLlm } from '@/analysis/criteria/useLlm';
import {
  type EntityClassificationResult,
  namesIn,
} from '@/analysis/structure/classification/classifyEntities';
import { AnalysisWindow, type AnalysisWindowProps } from '@/analysis/structure/frame/AnalysisWindow';
import {
  askAboutEntities,
  BATCH_SIZE,
  tellMissing,
  tellRest,
} from '@/analysis/structure/frame/askAboutEntities';
import { useAnalysis, useStoredResult } from '@/analysis/structure/frame/useAnalysis';
import { useEntityNames } from '@/analysis/structure/frame/useEntityNames';
import { useStateFor } from '@/analysis/structure/frame/useStateFor';
import { nameOf, readEntities } from '@/analysis/structure/readEntities';
import { tellUser } from '@/core/bus/tellUser';
import { activeModel } from '@/core/state/store';
import { declareUnique } from '@/editing/attributes';
import { listFirst } from '@/model/records/names';
import { Blank, Button } from '@/ui/kit';
import type { Sorting } from '@/ui/table/useSorted';
import { type CandidateKeyAnalysisResult, candidateKeyQuestion, sortOutKeys } from './findCandidateKeys';
import { KeyList } from './KeyList';

const NOTHING: ReadonlySet<string> = new Set();

function writePreview(): string {
  const entities = readEntities(activeModel());
  if (entities.length === 0) return '분석할 엔터티가 없습니다.';
  const { system, prompt } = candidateKeyQuestion(entities);
  // The prompt states how many entities it was given, so the preview names the size of the first
  // batch and not of the whole model.
  return `=== 시스템 프롬프트 ===\n${system}\n\n=== 사용자 프롬프트 ===\n${prompt(entities.slice(0, BATCH_SIZE))}`;
}

/** Looks for attributes that could identify the entities of the model on show, and declares them unique. */
export default function CandidateKeyDialog({ isOpen, onClose }: AnalysisWindowProps) {
  const { result, run, start } = useAnalysis<CandidateKeyAnalysisResult>('candidateKeyAnalysis');
  const classes = useStoredResult<EntityClassificationResult>('entityClassification');
  const { llm, setLlm } = useLlm('candidateKeyCriteria', result?.model);
  const [sorting, setSorting] = useState<Sorting>({ key: 'entityName', order: 'asc' });
  // Holds entity ids, not keys: one tick stands for all alternate keys of that entity.
  const [ticked, setTicked] = useStateFor(result, NOTHING);
  const names = useEntityNames();
  // An entity without a current name keeps the one stored with its analysis. Entries are copied,
  // so the stored result stays as it was.
  const results = useMemo(
    () =>
      (result?.results ?? []).map((entry) => ({
        ...entry,
        entityName: names.get(entry.entityId) ?? entry.entityName,
      })),
    [result, names],
  );

  const analyse = () =>
    start(
      (job) => {
        const entities = readEntities(job.model);
        // Needs all entities, not just a batch: the local rules do not recommend an attribute that
        // bears the name of another entity's identifier.
        const question = {
          ...candidateKeyQuestion(entities),
          namesOf: namesIn(classes),
        };
        return askAboutEntities(entities, question, llm, job, ({ answers, ...asked }) => ({
          ...asked,
          results: answers.map(({ entity, answer }) => ({
            entityId: entity.id,
            entityName: nameOf(entity),
            analysis: answer,
          })),
        }));
      },
      {
        name: '후보키 분석',
        failure: '분석 중 오류가 발생했습니다.',
        done: (given) => `${given.results.length}개 엔터티 분석 완료${tellMissing(given)}`,
      },
    );

  const apply = () => {
    const chosen = results.filter(({ entityId }) => ticked.has(entityId));
    // The model is read afresh, since attributes may have gone after the analysis. Keys are
    // matched by attribute id, so a renamed attribute still counts as present.
    const { keys, gone } = sortOutKeys(chosen, readEntities(activeModel()));
    // Is false when no key was dropped, and the filter below then leaves it out of the message.
    const missing = gone.length > 0 && `분석한 뒤에 속성이 없어진 대체키는 제외했습니다: ${listFirst(gone)}`;
    const answer = declareUnique(keys);
    const text = answer.isDone
      ? `${answer.entityIds.length}개 엔터티에 대체키(UNIQUE 제약조건)가 적용됩니다.`
      : answer.reason;
    // Ticks are cleared only after success, so a refused choice stays ticked and can be tried
    // again.
    if (answer.isDone) setTicked(NOTHING);
    tellUser([text, missing].filter(Boolean).join(' '), answer.isDone ? undefined : 'warning');
  };

  // Uses the same condition as the list does for ticking, so this is the number of rows that can
  // be ticked.
  const withKeys = results.filter(({ analysis }) => analysis.alternateKeys.length > 0);
  return (
    <AnalysisWindow
      isOpen={isOpen}
      onClose={onClose}
      title="후보키 찾기"
      icon={KeyRound}
      width={1200}
      height={700}
      runLabel="분석 실행"
      busyText="엔터티 분석 중..."
      run={run}
      hint={tellRest(result)}
      onRun={() => void analyse()}
      settings={{
        title: '설정',
        content: (
          <LlmBar llm={llm} setLlm={setLlm} usageInfo={result?.usageInfo} writePrompt={writePreview} />
        ),
      }}
      footer={
        result && (
          <div className="flex items-center gap-3">
            <span className="grow">
              총 {results.length}개 엔터티 | 대체키 보유: {withKeys.length}개 | 선택됨: {ticked.size}개
            </span>
            {ticked.size > 0 && (
              <Button size="sm" variant="solid" onClick={apply}>
                선택한 대체키 적용 ({ticked.size}개)
              </Button>
            )}
          </div>
        )
      }
    >
      {results.length > 0 ? (
        <KeyList results={results} sorting={sorting} onSort={setSorting} ticked={ticked} onTick={setTicked} />
      ) : (
        <Blank icon={KeyRound} lines={[result ? '분석할 엔터티가 없습니다.' : '분석을 실행해주세요']} />
      )}
    </AnalysisWindow>
  );
}
