import { useEffect } from 'react';
import { keepSessionAlive } from '@/account/session/keepSessionAlive';
import { syncPreferences } from '@/account/session/syncPreferences';
import { useAppSelector } from '@/core/state/store';

/** What runs beside the workspace while a user of the server works in it. Shows nothing. */
export function SignedInServices() {
  const userId = useAppSelector((state) => state.auth.user.userId);
  const hasServer = useAppSelector((state) => state.base.common.apiListLoaded);

  useEffect(() => {
    if (!userId || !hasServer) return;
    const running = [keepSessionAlive(), syncPreferences(userId)];
    return () => {
      for (const stop of running) stop();
    };
  }, [userId, hasServer]);

  return null;
}
