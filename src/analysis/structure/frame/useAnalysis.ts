import { useEffect, useRef, useState } from 'react';
import type { WorkflowProgress } from '@/analysis/asking/progress';
import { type AnalysisName, workflowActions } from '@/core/state/daExtensionSlice';
import { canComeBack, keptKeyOf } from '@/core/state/keptPlaces';
import { activeModel, findModel, store, useAppSelector } from '@/core/state/store';
import { tellAbout } from '@/core/state/tellAbout';
import { breathe, giveWay } from '@/core/support/breathe';
import { logError } from '@/core/support/logging';
import { messageFor } from '@/core/support/UserError';
import { identityOf, type ModelRecord } from '@/model/records/model';

/** What an analysis last gave for the model on show. */
export const useStoredResult = <Result extends object>(name: AnalysisName) =>
  // The type holds: only the window of the analysis writes this result.
  useAppSelector(({ base }) => base.daExtension[name][identityOf(base.common.modelInfo)]) as
    | (Result & { timestamp: string })
    | undefined;

interface Kept<Result> {
  result: Result;
  /** Tells the user who stopped the run what he has. */
  message: string;
}

export interface AnalysisJob<Result> {
  /** As it stood when the run began. */
  model: ModelRecord;
  /** What the last run gave for it. */
  earlier?: Result;
  /** Aborted when the user stops the run, or leaves. */
  signal: AbortSignal;
  /** Await it every few hundred rows of long work: it gives way to the page, and throws once the run is stopped. */
  breathe(): Promise<void>;
  report(progress: WorkflowProgress): void;
  /** Takes a function that gives the result so far. It is called when the run doesn't come to its end. */
  keep(soFar: () => Kept<Result>): void;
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

  /**
   * Stores what `work` gives with the model that the run began with. Stopped or failed, it leaves all as it was, but
   * for what the work has kept.
   */
  async function start(
    work: (job: AnalysisJob<Result>) => Result | Promise<Result>,
    texts: Texts<Result>,
  ): Promise<{ isDone: boolean }> {
    const model = activeModel();
    const modelKey = identityOf(model);
    if (controllers.current.has(modelKey)) return { isDone: false };
    const running = new AbortController();
    const { signal } = running;
    const stop = () => running.abort();
    const setRun = (run?: AnalysisRun) => setRuns((others) => ({ ...others, [modelKey]: run }));
    controllers.current.set(modelKey, running);
    setRun({ stop });
    const storeResult = (given: object) =>
      store.dispatch(workflowActions.storeResult({ name, modelKey: keptKeyOf(model), result: given }));
    let giveSoFar: (() => Kept<Result>) | undefined;
    // Nobody will see what is found in a model that was closed for good. Its record tells, for it may have got to the
    // server since the run began.
    let open = findModel(modelKey);
    let isGone = false;
    const unsubscribe = store.subscribe(() => {
      const now = findModel(modelKey);
      if (open && !now && !canComeBack(open)) {
        isGone = true;
        stop();
      }
      open = now;
    });
    try {
      // Lets the page show the run before its work begins.
      await giveWay();
      const given = await work({
        model,
        earlier: store.getState().base.daExtension[name][modelKey] as Result | undefined,
        signal,
        breathe: () => breathe(signal),
        report: (progress) => setRun({ stop, progress }),
        keep(soFar) {
          giveSoFar = soFar;
          // The result so far is stored at once: it may have been paid for, and the program may end at any moment.
          if (!signal.aborted) storeResult(soFar().result);
        },
      });
      signal.throwIfAborted();
      storeResult(given);
      if (texts.done) tellAbout(model, texts.done(given));
      return { isDone: true };
    } catch (error) {
      if (isGone) return { isDone: false };
      const kept = giveSoFar?.();
      if (kept) storeResult(kept.result);
      if (signal.aborted) {
        if (kept) tellAbout(model, kept.message);
        return { isDone: false };
      }
      logError(`${texts.name} 오류:`, error);
      tellAbout(model, messageFor(error, texts.failure), 'warning');
      return { isDone: false };
    } finally {
      unsubscribe();
      controllers.current.delete(modelKey);
      setRun(undefined);
    }
  }

  return { result, run: runs[shownKey], start };
}
