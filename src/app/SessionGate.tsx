import { TriangleAlert } from 'lucide-react';
import { type ReactNode, useCallback, useEffect, useState } from 'react';
import { isExpiredStatus, isSuccess, isTimeout, keepSession } from '@/account/client/keepSession';
import { askToSignIn } from '@/account/session/signOut';
import { persistor, useAppSelector } from '@/core/state/store';
import { logInfo, logWarn } from '@/core/support/logging';
import { messageOf } from '@/core/support/UserError';
import { Button, Spinner } from '@/ui/kit';
import { ThemeFrame } from './ThemeFrame';
import { Views } from './Views';

type Session = 'checking' | 'valid' | 'expired' | { error: string };

/** One look at the server's answer. Only a plain "no" counts as an expired session. */
async function quickSessionCheck(): Promise<Session> {
  try {
    const status = await keepSession(5000);
    if (isSuccess(status)) return 'valid';
    if (isExpiredStatus(status)) return 'expired';
    return { error: `세션 확인 실패 (상태 코드: ${status})` };
  } catch (error) {
    if (isTimeout(error)) return { error: '세션 확인 시간 초과 (5초)\n서버 응답이 느립니다.' };
    return { error: `세션 확인 실패: ${messageOf(error)}` };
  }
}

async function forgetSession(): Promise<void> {
  // The server may answer first; the stored user would then come back after the sign-out.
  await persistor.whenRead();
  askToSignIn();
  try {
    await persistor.purge();
    logInfo('[SessionGate] 저장된 상태를 삭제했습니다.');
  } catch (error) {
    logWarn('[SessionGate] 저장된 상태를 삭제하지 못했습니다.', error);
  }
}

/** Shows its children once the server has confirmed the session, or the user has signed in. */
export function SessionGate({ children }: { children: ReactNode }) {
  const [session, setSession] = useState<Session>('checking');
  const signedIn = useAppSelector((state) => state.auth.session.signedIn);

  const check = useCallback(async () => {
    setSession('checking');
    const answer = await quickSessionCheck();
    if (answer === 'expired') await forgetSession();
    setSession(answer);
  }, []);

  useEffect(() => {
    void check();
  }, [check]);

  // From here on the application stays, whatever becomes of the session: its keeper leads to the sign-in page.
  useEffect(() => {
    if (session === 'expired' && signedIn) setSession('valid');
  }, [session, signedIn]);

  if (session === 'valid') return children;
  if (session === 'expired') {
    return (
      <ThemeFrame>
        <Views />
      </ThemeFrame>
    );
  }
  return (
    <main className="flex h-screen flex-col items-center justify-center gap-4">
      {session === 'checking' ? (
        <>
          <Spinner size={32} />
          <p>세션 확인 중...</p>
        </>
      ) : (
        <section className="flex w-96 flex-col items-center gap-4 rounded-lg bg-white p-6 text-center shadow-lg dark:bg-gray-800">
          <TriangleAlert className="size-8 text-amber-500" />
          <h1 className="text-lg">세션 확인 오류</h1>
          <p className="whitespace-pre-line">{session.error}</p>
          <Button variant="solid" onClick={() => void check()}>
            재시도
          </Button>
        </section>
      )}
    </main>
  );
}
