import { useEffect, useRef } from 'react';
import { LiveRefusal } from '@/account/client/liveAgent';
import { saveLiveModelUser } from '@/account/client/shareGroups';
import { tellUser } from '@/core/bus/tellUser';
import { listModels, useAppSelector } from '@/core/state/store';
import { logError } from '@/core/support/logging';
import { wait } from '@/core/support/wait';
import { LiveExchange } from './LiveExchange';
import { leaveLiveModel } from './participation';

const LOOK_MS = 250;
const SEND_MS = 1000;
const POLL_MS = 4750;

/** Tells this page after a reload that the user took part before. */
const TAB_ENTRY = 'liveModel';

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

  const tookPart = useRef(false);
  useEffect(() => {
    tookPart.current = !!sessionStorage.getItem(TAB_ENTRY);
    sessionStorage.removeItem(TAB_ENTRY);
  }, []);
  useEffect(() => {
    if (!isStarted || !tookPart.current) return;
    tookPart.current = false;
    tellUser('페이지를 새로 열어 라이브 참여가 끝났습니다. 공유모델 검색에서 다시 여세요.', 'warning');
  }, [isStarted]);

  // The server knows who takes part. Nothing here waits for it, and the service logs its failures.
  useEffect(() => {
    if (!mdlrmdlId || !userId) return;
    const tell = (저장구분: '신규' | '삭제') =>
      void saveLiveModelUser({ mdlrmdlId, usrid: userId, 저장구분 }).catch(() => undefined);
    const leavePage = () => tell('삭제');
    tell('신규');
    sessionStorage.setItem(TAB_ENTRY, mdlrmdlId);
    addEventListener('pagehide', leavePage);
    return () => {
      removeEventListener('pagehide', leavePage);
      sessionStorage.removeItem(TAB_ENTRY);
      tell('삭제');
    };
  }, [mdlrmdlId, userId]);

  useEffect(() => {
    const opened = isOpen && listModels().find((model) => model.mdlrmdlId === mdlrmdlId);
    if (!opened) return;
    const ending = new AbortController();
    void follow(new LiveExchange(opened, canWrite), ending.signal);
    return () => ending.abort();
  }, [mdlrmdlId, canWrite, isOpen]);

  // Whoever signs in next takes part in nothing.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another user is another life
  useEffect(() => leaveLiveModel, [userId]);
  return null;
}
