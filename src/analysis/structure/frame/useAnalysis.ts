import { useEffect, useRef, useState } from 'react';
import type { WorkflowProgress } from '@/analysis/asking/progress';
import { tellUser } from '@/core/bus/tellUser';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store, useAppSelector } from '@/core/state/store';
import { logError } from '@/core/support/logging';
import { messageFor } from '@/core/support/UserError';
import { identityOf, type ModelRecord } from '@/model/records/model';

const KEEP = {
  coreEntityAnalysis: commonActions.setCoreEntityAnalysisResult,
  relationshipInference: commonActions.setRelationshipInferenceResult,
  entityClassification: commonActions.setEntityClassificationResult,
  candidateKeyAnalysis: commonActions.setCandidateKeyResult,
  domainCandidate: commonActions.setDomainCandidateResult,
  entitySummary: commonActions.setEntitySummaryResult,
};

type AnalysisName = keyof typeof KEEP;

/** What an analysis last gave for the model on show. */
export const useStoredResult = <Result extends object>(name: AnalysisName) =>
  // Nobody but the window of the analysis writes it.
  useAppSelector(({ base: { common } }) => common.analysisResults[identityOf(common.modelInfo)]?.[name]) as
    | (Result & { timestamp: string })
    | undefined;

export interface AnalysisJob {
  /** As it stood when the run began. */
  model: ModelRecord;
  /** Aborted when the user stops the run, or leaves. */
  signal: AbortSignal;
  report(progress: WorkflowProgress): void;
}

export interface AnalysisRun {
  progress?: WorkflowProgress;
  stop(): void;
}

interface Texts<Result> {
  /** What failed, for the log. */
  name: string;
  failure: string;
  done?: (result: Result) => string;
}

/** So long the page shows that it is at work before the work begins: some of it leaves no time for drawing. */
const BUSY_SHOWN_MS = 100;

/**
 * An analysis of the model on show: what it last gave, and how to run it. A run goes on while its window is closed or
 * shows another model, which can have one of its own.
 */
export function useAnalysis<Result extends object>(name: AnalysisName) {
  const result = useStoredResult<Result>(name);
  const [runs, setRuns] = useState<Record<string, AnalysisRun | undefined>>({});
  const shownKey = useAppSelector(({ base: { common } }) => identityOf(common.modelInfo));
  const controllers = useRef(new Map<string, AbortController>());
  useEffect(() => {
    const { current } = controllers;
    return () => {
      for (const controller of current.values()) controller.abort();
    };
  }, []);

  /** Stores what `work` gives with the model that the run began with. Stopped or failed, it leaves all as it was. */
  async function start(
    work: (job: AnalysisJob) => Result | Promise<Result>,
    texts: Texts<Result>,
  ): Promise<void> {
    const model = activeModel();
    const modelKey = identityOf(model);
    if (controllers.current.has(modelKey)) return;
    const running = new AbortController();
    const { signal } = running;
    const stop = () => running.abort();
    const setRun = (run?: AnalysisRun) => setRuns((others) => ({ ...others, [modelKey]: run }));
    controllers.current.set(modelKey, running);
    setRun({ stop });
    try {
      await new Promise((resolve) => setTimeout(resolve, BUSY_SHOWN_MS));
      signal.throwIfAborted();
      const given = await work({ model, signal, report: (progress) => setRun({ stop, progress }) });
      signal.throwIfAborted();
      const kept = given as Record<string, unknown>;
      store.dispatch(KEEP[name]({ modelKey, result: kept }));
      if (texts.done) tellUser(texts.done(given));
    } catch (error) {
      if (signal.aborted) return;
      logError(`${texts.name} 오류:`, error);
      tellUser(messageFor(error, texts.failure), 'warning');
    } finally {
      controllers.current.delete(modelKey);
      setRun(undefined);
    }
  }

  return { result, run: runs[shownKey], start };
}
