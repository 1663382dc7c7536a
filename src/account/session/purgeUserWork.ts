import { forgetHistories } from '@/core/history/historyStorage';
import { commonActions } from '@/core/state/commonSlice';
import { workflowActions } from '@/core/state/daExtensionSlice';
import { modelAutosave, persistor, store } from '@/core/state/store';
import { recentWorkbooks } from '@/core/storage/recentWorkbooks';
import { logInfo, logWarn } from '@/core/support/logging';

/** Whose work lies on this machine. Outlives an expired session, which leaves no user in the store. */
const OWNER_KEY = 'tarlowe_owner';

/** Empties everything that belongs to the user of now, in memory and on disk. Never fails. */
export async function purgeUserScopedStorage(): Promise<void> {
  const steps: Record<string, () => unknown> = {
    'model workspace': () => store.dispatch(commonActions.resetState()),
    analyses: () => store.dispatch(workflowActions.resetWorkflows()),
    'stored state': () => persistor.purge(),
    'browser storage': () => {
      localStorage.removeItem('admin');
      localStorage.removeItem(OWNER_KEY);
      recentWorkbooks.forget();
    },
    'undo histories': forgetHistories,
    'open models': () => modelAutosave.forget(),
  };
  for (const [name, step] of Object.entries(steps)) {
    try {
      await step();
    } catch (error) {
      logWarn(`[authPurge] ${name}:`, error);
    }
  }
}

/** To be awaited before a sign-in is stored: leaves nothing of the user before to another one. */
export async function purgeOnUserChange(incoming: string): Promise<void> {
  const previous = store.getState().auth.user.userId || localStorage.getItem(OWNER_KEY);
  if (previous && previous !== incoming) {
    logInfo(
      incoming
        ? `[authPurge] 사용자 변경 감지: ${previous} → ${incoming}. user-scoped 저장소 정리.`
        : `[authPurge] 기존 사용자(${previous}) 잔재 정리 (incoming user 미상)`,
    );
    await purgeUserScopedStorage();
  }
  if (incoming) localStorage.setItem(OWNER_KEY, incoming);
}
