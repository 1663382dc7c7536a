/*
 * Starts the workspace on one of two paths: standalone once at mounting, or with the server when a
 * user id appears. On both, `settleWhoSaves` is awaited first, because it must be settled which
 * window saves before stored models are read. The outcome goes into `result`, whose notice stays
 * in a dialog until it is confirmed.
 */
import { useEffect, useState } from 'react';
import { endSession } from '@/account/session/endSession';
import { store, useAppSelector } from '@/core/state/store';
import { getEditionConfig } from '@/core/support/edition';
import { Button, Dialog, Spinner } from '@/ui/kit';
import { noticeOfSecondWindow, settleWhoSaves } from './secondWindow';
import { type InitProgress, type StartResult, startCloud, TOTAL_STEPS } from './startCloud';
import { startStandalone } from './startStandalone';

const { isStandalone } = getEditionConfig();

/** Brings the user's models into the workspace, once for each user who comes. */
export function AppInitializer() {
  const userId = useAppSelector((state) => state.auth.user.userId);
  const [progress, setProgress] = useState<InitProgress | null>(null);
  const [result, setResult] = useState<StartResult | null>(null);

  useEffect(() => {
    if (!isStandalone) return;
    // The dialog has room for one notice, and that of a window that saves nothing goes before the
    // one from the start.
    void settleWhoSaves()
      .then(startStandalone)
      .then((notice) => setResult({ notice: noticeOfSecondWindow() ?? notice, mustSignOut: false }));
  }, []);

  useEffect(() => {
    // The list of operations is there when this page has started for the user before.
    if (isStandalone || !userId || store.getState().base.common.apiListLoaded) return;
    // Belongs to this one start: the cleanup aborts it when the user changes or the component
    // goes.
    const abort = new AbortController();
    // Nothing may be done yet in a workspace whose models are still to come.
    setProgress({ step: 1, message: '사용자 정보 확인 중...' });
    void settleWhoSaves()
      .then(() => startCloud(userId, setProgress, abort.signal))
      .then((end) => {
        // A start for the former user may end after the next one has begun. Its result must not
        // take away the new progress screen or open a dialog.
        if (abort.signal.aborted) return;
        // Who has to sign out is told only why; the word about the second window would be of no
        // use to him.
        const notice = end.mustSignOut ? null : noticeOfSecondWindow();
        setProgress(null);
        setResult(notice ? { ...end, notice } : end);
      });
    return () => {
      abort.abort();
      setProgress(null);
    };
  }, [userId]);

  const confirm = () => {
    setResult(null);
    // `result` still holds the confirmed value here, since `setResult(null)` takes effect only at
    // the next rendering.
    if (result?.mustSignOut) void endSession();
  };

  return (
    <>
      {progress && <ProgressScreen {...progress} />}
      <Dialog isOpen={!!result?.notice} closable={false} width={400}>
        <p className="mb-6 whitespace-pre-line">{result?.notice}</p>
        <div className="flex justify-end">
          <Button variant="solid" autoFocus onClick={confirm}>
            확인
          </Button>
        </div>
      </Dialog>
    </>
  );
}

/**
 * The bar counts the step under way as done, so it is full while the last step is still running.
 */
function ProgressScreen({ step, message }: InitProgress) {
  return (
    <div className="fixed inset-0 z-30 flex flex-col items-center justify-center gap-4 bg-gray-50 dark:bg-gray-900">
      <Spinner size={32} />
      <p>{message}</p>
      <div className="h-1 w-64 overflow-hidden rounded-full bg-gray-200 dark:bg-gray-700">
        <div
          className="h-full bg-blue-600 transition-all"
          style={{ width: `${Math.round((step / TOTAL_STEPS) * 100)}%` }}
        />
      </div>
      <p className="text-quiet">
        {step} / {TOTAL_STEPS}
      </p>
    </div>
  );
}
