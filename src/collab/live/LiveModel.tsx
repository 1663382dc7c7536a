import { useEffect } from 'react';
import { SessionExpiredError } from '@/account/client/askInSession';
import { hasSessionEnded } from '@/account/client/keepSession';
import { LiveRefusal } from '@/account/client/liveAgent';
import { saveLiveModelUser } from '@/account/client/shareGroups';
import { tellFailure } from '@/account/session/serverFailure';
import { tellUser } from '@/core/bus/tellUser';
import { useEvent } from '@/core/bus/useEvent';
import { listModels, store, useAppSelector } from '@/core/state/store';
import { browserStorage } from '@/core/storage/browserStorage';
import { modelDataDB } from '@/core/storage/modelDataDB';
import { logError } from '@/core/support/logging';
import { wait } from '@/core/support/wait';
import { LiveExchange } from './LiveExchange';
import { keepLiveStates, leaveLiveModel, whileLive } from './participation';

const LOOK_MS = 250;
const SEND_MS = 1000;
const POLL_MS = 4750;

/**
 * Names who took part until his window was closed or loaded anew, or his session ran out. He finds the model as it
 * was and would think that he still does. It lasts as long as the models do: the tab keeps it, and beyond its end the
 * window that keeps them.
 */
const ENTRY = 'liveModel';

function noteEntry(userId: string): void {
  sessionStorage.setItem(ENTRY, userId);
  if (!modelDataDB.isReadOnly) browserStorage.set(ENTRY, userId);
}

/** Forgets the entry. Answers whether it was this user's. */
function dropEntry(userId: string): boolean {
  const entries = [sessionStorage.getItem(ENTRY)];
  sessionStorage.removeItem(ENTRY);
  if (!modelDataDB.isReadOnly) {
    entries.push(browserStorage.get(ENTRY));
    browserStorage.remove(ENTRY);
  }
  return entries.includes(userId);
}

/** Exchanges the model with the others until `signal` ends it: one request at a time. */
async function follow(exchange: LiveExchange, signal: AbortSignal): Promise<void> {
  let asked = Number.NEGATIVE_INFINITY;
  while (!signal.aborted) {
    if (!exchange.find()) {
      if (exchange.isOpen()) tellUser('새 모델로 저장되어 라이브 참여가 끝났습니다.', 'warning');
      return leaveLiveModel();
    }
    const since = performance.now() - asked;
    if (since >= POLL_MS || (since >= SEND_MS && exchange.hasNews())) {
      asked = performance.now();
      try {
        if ((await exchange.exchange(signal)) === 'edited') {
          tellUser('내 수정이 있어 라이브 갱신을 멈췄습니다.', 'warning');
          return leaveLiveModel();
        }
      } catch (error) {
        if (signal.aborted) return;
        if (error instanceof LiveRefusal) {
          const isExpired = await hasSessionEnded();
          if (signal.aborted) return;
          if (isExpired) return tellFailure(new SessionExpiredError(), '');
          tellUser('권한이 없어져 라이브 참여가 끝났습니다. 모델과 내 수정은 그대로 있습니다.', 'warning');
          return leaveLiveModel();
        }
        logError('Error updating data:', error);
      }
    }
    await wait(LOOK_MS);
  }
}

/** Keeps the model that the user takes part in live as the others have it. Shows nothing. */
export function LiveModel() {
  const { mdlrmdlId, canWrite, isOpen } = useAppSelector((state) => state.base.common.liveParticipation);
  const userId = useAppSelector((state) => state.auth.user.userId);
  const isStarted = useAppSelector((state) => state.base.common.persistLoaded);

  useEffect(() => {
    if (!isStarted || !userId || !dropEntry(userId)) return;
    const message = '라이브 참여가 끝났습니다. 공유모델 검색에서 다시 여세요.';
    // The part of the page that shows messages is drawn together with this one, and hears them only then.
    queueMicrotask(() => tellUser(message, 'warning'));
  }, [isStarted, userId]);

  // The server knows who takes part. Nothing here waits for it, and the service logs its failures.
  useEffect(() => {
    if (!mdlrmdlId || !userId) return;
    const tell = (저장구분: '신규' | '삭제') =>
      void saveLiveModelUser({ mdlrmdlId, usrid: userId, 저장구분 }).catch(() => undefined);
    const leavePage = () => tell('삭제');
    tell('신규');
    noteEntry(userId);
    addEventListener('pagehide', leavePage);
    return () => {
      removeEventListener('pagehide', leavePage);
      if (store.getState().auth.session.signedIn) dropEntry(userId);
      tell('삭제');
    };
  }, [mdlrmdlId, userId]);

  useEffect(() => {
    const opened = isOpen && listModels().find((model) => model.mdlrmdlId === mdlrmdlId);
    if (!opened) return;
    const ending = new AbortController();
    const exchange = new LiveExchange(opened, canWrite);
    whileLive(() => exchange.keepStates());
    void follow(exchange, ending.signal);
    return () => {
      keepLiveStates();
      ending.abort();
    };
  }, [mdlrmdlId, canWrite, isOpen]);

  useEvent('FLOW-SAVE', keepLiveStates);

  // Whoever signs in next takes part in nothing.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another user is another life
  useEffect(() => leaveLiveModel, [userId]);
  return null;
}
