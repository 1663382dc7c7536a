import { store } from '@/core/state/store';
import { browserStorage } from '@/core/storage/browserStorage';
import { forgetUser } from '@/core/storage/forgetUser';
import { logInfo } from '@/core/support/logging';

/** To be awaited before a sign-in is stored: leaves nothing of the user before to another one. */
export async function purgeOnUserChange(incoming: string): Promise<void> {
  const previous = store.getState().auth.user.userId || browserStorage.get('tarlowe_owner');
  if (previous && previous !== incoming) {
    logInfo(
      incoming
        ? `[authPurge] 사용자 변경 감지: ${previous} → ${incoming}. user-scoped 저장소 정리.`
        : `[authPurge] 기존 사용자(${previous}) 잔재 정리 (incoming user 미상)`,
    );
    await forgetUser();
  }
  if (incoming) browserStorage.set('tarlowe_owner', incoming);
}
