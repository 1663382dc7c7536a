/*
 * Leads the user through deleting cloud models one by one, and through resetting the status of a
 * single one. A deletion is a chain: askToDelete starts it, deleteAsked or skipAsked settles the
 * model at the current position and moves on through goOn, and stopDeleting drops the rest. Both
 * kinds of request go through change, which notes the new status and holds isRunning meanwhile.
 * The notice tells the outcome, and onDone is called when a chain of several ends or is stopped,
 * and after a reset.
 */
import { useState } from 'react';
import {
  type CloudModelSummary,
  deleteCloudModel,
  resetCloudModelStatus,
} from '@/account/client/cloudModels';
import { isSessionExpired, tellFailure } from '@/account/session/serverFailure';
import { store } from '@/core/state/store';
import { useFleeting } from '@/ui/useFleeting';
import { DELETED } from './cloudModelGroups';

interface Notice {
  text: string;
  isFailure?: boolean;
  /** A failure stays until the next attempt, or until the user closes it. */
  shownMs?: number;
}

/** The models that are to be deleted, asked about one after the other. */
interface Chain {
  models: CloudModelSummary[];
  /**
   * Index of the model being asked about. It equals succeeded plus failed, as each answer raises
   * one of the two along with it.
   */
  position: number;
  succeeded: number;
  failed: number;
}

const IN_USE = '001';
const SHORT_MS = 2000;
const LONG_MS = 3000;

/**
 * Read when a request is sent, not when the hook renders, so the request carries the user of that
 * moment.
 */
const userId = () => store.getState().auth.user.userId;

/** Withdraws models on the server, each after a question, and takes them back into use. */
export function useStatusChanges(onDone: () => void) {
  /** What this dialog has changed, by server id. */
  const [statuses, setStatuses] = useState<ReadonlyMap<string, string>>(new Map());
  const [notice, setNotice] = useFleeting<Notice>(({ shownMs }) => shownMs);
  const [chain, setChain] = useState<Chain>();
  const [resetting, setResetting] = useState<CloudModelSummary>();
  const [isRunning, setIsRunning] = useState(false);

  /** Whether the server has changed the status. */
  const change = async (
    { mdlrmdlId }: CloudModelSummary,
    request: typeof deleteCloudModel,
    status: string,
  ): Promise<boolean> => {
    setIsRunning(true);
    try {
      const { mdlrmdlId: changed } = await request(mdlrmdlId, userId());
      // An answer without an id counts as a refusal and leaves no note. The map is copied because
      // React only renders again for a new object.
      if (changed) setStatuses((before) => new Map(before).set(mdlrmdlId, status));
      return !!changed;
    } finally {
      // Also reached when the request throws. The error itself goes on to the caller, which
      // decides what to tell.
      setIsRunning(false);
    }
  };

  // Takes the new totals, not what to add. With three models, position 1 becomes 2 and the next
  // question comes; from 2 it becomes 3 and the chain ends.
  const goOn = (outcome: Pick<Chain, 'succeeded' | 'failed'>) => {
    if (!chain) return;
    const next = { ...chain, ...outcome, position: chain.position + 1 };
    const { models, position, succeeded, failed } = next;
    if (position < models.length) return setChain(next);
    setChain(undefined);
    onDone();
    // For a single model deleteAsked has already set its notice, which a summary would replace.
    if (models.length === 1) return;
    const text =
      failed > 0
        ? `${succeeded}개 모델 삭제 완료, ${failed}개 실패`
        : `${succeeded}개 모델이 성공적으로 삭제되었습니다.`;
    setNotice({ text, shownMs: LONG_MS });
  };

  return {
    statuses,
    notice,
    closeNotice: () => setNotice(undefined),
    chain,
    resetting,
    isRunning,
    /** To be called when a new list has come: the server's word counts, not what was noted here. */
    forget() {
      setStatuses(new Map());
      setNotice(undefined);
    },

    askToDelete(chosen: CloudModelSummary[]) {
      // Models already deleted are left out without a word: of three chosen with one deleted, two
      // are asked about. Only when none remain does a notice say why.
      const models = chosen.filter(({ mdlrmdlScd }) => mdlrmdlScd !== DELETED);
      if (models.length > 0) {
        setNotice(undefined);
        setChain({ models, position: 0, succeeded: 0, failed: 0 });
        return;
      }
      const text =
        chosen.length > 0 ? '선택한 모델이 모두 이미 삭제된 상태입니다.' : '삭제할 모델을 선택해주세요.';
      setNotice({ text, isFailure: true });
    },
    async deleteAsked() {
      if (!chain) return;
      const { models, position, succeeded, failed } = chain;
      const isSingle = models.length === 1;
      try {
        const isDone = await change(models[position], deleteCloudModel, DELETED);
        if (isSingle) {
          if (isDone) setNotice({ text: '모델이 성공적으로 삭제되었습니다.', shownMs: SHORT_MS });
          else setNotice({ text: '모델 삭제 중 오류가 발생하였습니다.', isFailure: true });
        }
        // A boolean counts as 1 or 0: after one success, a refusal gives one succeeded and one
        // failed.
        goOn({ succeeded: succeeded + Number(isDone), failed: failed + Number(!isDone) });
      } catch (error) {
        // An expired session ends the whole chain, so no further model is asked about. Neither a
        // summary nor onDone follows.
        if (isSessionExpired(error)) {
          setChain(undefined);
          return tellFailure(error, '');
        }
        if (isSingle) setNotice({ text: '모델 삭제 중 오류가 발생하였습니다.', isFailure: true });
        // Any other error only counts as a failure, and the remaining models still get their
        // question.
        goOn({ succeeded, failed: failed + 1 });
      }
    },
    skipAsked() {
      // A skipped model is counted with the failed ones, so two deleted and one skipped are told
      // as 2 and 1.
      if (chain) goOn({ succeeded: chain.succeeded, failed: chain.failed + 1 });
    },
    /** Leaves this model and all that were to follow. */
    stopDeleting() {
      setChain(undefined);
      // The chain can still be read here, because setting the state only shows in the next render.
      // A single model that is called off ends without a notice and without onDone.
      if (!chain || chain.models.length === 1) return;
      onDone();
      const { succeeded, failed } = chain;
      if (succeeded + failed === 0) return;
      const text =
        failed > 0
          ? `${succeeded}개 삭제 완료, ${failed}개 실패 (나머지 취소됨)`
          : `${succeeded}개 모델 삭제 완료 (나머지 취소됨)`;
      setNotice({ text, shownMs: LONG_MS });
    },

    askToReset: setResetting,
    stopResetting: () => setResetting(undefined),
    async resetAsked() {
      if (!resetting) return;
      try {
        if (await change(resetting, resetCloudModelStatus, IN_USE)) {
          setNotice({ text: '모델 상태가 성공적으로 초기화되었습니다.', shownMs: SHORT_MS });
        } else {
          setNotice({ text: '모델 상태 초기화에 실패하였습니다.', isFailure: true });
        }
      } catch (error) {
        if (isSessionExpired(error)) tellFailure(error, '');
        else setNotice({ text: '모델 상태 초기화 중 오류가 발생하였습니다.', isFailure: true });
      }
      // Reached after success, refusal and error alike, so the question never stays open once its
      // request has ended.
      setResetting(undefined);
      onDone();
    },
  };
}

export type StatusChanges = ReturnType<typeof useStatusChanges>;
