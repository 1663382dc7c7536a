import { API_PREFIX, askAccounts } from '@/account/client/askAccounts';
import { isExpiredStatus, isSuccess } from '@/account/client/keepSession';
import { logInfo, logWarn } from '@/core/support/logging';
import { endSession } from './endSession';

const FIRST_CALL_MS = 1000;
const INTERVAL_MS = 300_000;
/** How long the session is kept alive after the last sign of the user. */
const IDLE_MS = 1_200_000;
const TIMEOUT_MS = 10_000;
/** How often the server may stay silent. */
const MOST_FAILURES = 3;

const ACTIVITIES = ['mousedown', 'keydown', 'scroll', 'touchstart'];

/** Keeps the session of the signed-in user alive, and leads him out when it is gone. Gives back how to stop it. */
export function keepSessionAlive(): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  let failures = 0;
  let lastSuccess = Date.now();
  let interval: ReturnType<typeof setInterval> | undefined;
  let idle: ReturnType<typeof setTimeout> | undefined;

  const call = async () => {
    try {
      const options = { signal: AbortSignal.any([signal, AbortSignal.timeout(TIMEOUT_MS)]) };
      const { status } = await askAccounts(`${API_PREFIX}/keep-session`, options);
      if (isSuccess(status)) {
        failures = 0;
        lastSuccess = Date.now();
        return;
      }
      failures += 1;
      logWarn(`세션 유지 API 호출 실패: ${status}`);
      if (isExpiredStatus(status)) await endSession();
    } catch (error) {
      if (signal.aborted) return;
      // Without a network nothing is known of the session, and nobody could sign in again.
      if (!navigator.onLine) return;
      failures += 1;
      logWarn('세션 유지 API 호출 실패:', error);
      if (failures >= MOST_FAILURES) await endSession();
    }
  };
  const callRegularly = () => {
    clearInterval(interval);
    interval = setInterval(call, INTERVAL_MS);
  };
  const callNow = () => {
    void call();
    callRegularly();
  };

  const first = setTimeout(callNow, FIRST_CALL_MS);
  const on = (target: EventTarget, event: string, listener: () => void) =>
    target.addEventListener(event, listener, { signal, capture: true, passive: true });
  on(window, 'online', () => {
    logInfo('네트워크 연결이 복구되었습니다. 세션을 갱신합니다.');
    callNow();
  });
  on(window, 'offline', () => {
    logInfo('네트워크 연결이 끊겼습니다. 세션 갱신을 일시 중단합니다.');
    clearInterval(interval);
  });
  on(document, 'visibilitychange', () => {
    if (document.visibilityState === 'visible' && Date.now() - lastSuccess >= INTERVAL_MS) callNow();
  });
  for (const activity of ACTIVITIES) {
    on(window, activity, () => {
      clearTimeout(idle);
      idle = setTimeout(call, IDLE_MS);
    });
  }

  return () => {
    listening.abort();
    clearTimeout(first);
    clearInterval(interval);
    clearTimeout(idle);
  };
}
