import { useEffect } from 'react';
import { keepSessionAlive } from '@/account/session/keepSessionAlive';
import { useAppSelector } from '@/core/state/store';

/** What runs beside the workspace while a user of the server works in it. Shows nothing. */
export function SignedInServices() {
  const userId = useAppSelector((state) => state.auth.user.userId);
  const hasServer = useAppSelector((state) => state.base.common.apiListLoaded);

  useEffect(() => (userId && hasServer ? keepSessionAlive() : undefined), [userId, hasServer]);

  return null;
}
