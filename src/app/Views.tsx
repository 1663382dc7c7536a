import { AuthLayout } from '@/account/pages/frame/AuthLayout';
import { useAuthenticated } from '@/account/session/useAuthenticated';
import { ModernLayout } from '@/workspace/frame/ModernLayout';
import { AppRoutes } from './AppRoutes';

/** The routed page, inside the page frame once there is a user to work in it. */
export function Views() {
  const routes = <AppRoutes />;
  return useAuthenticated() ? <ModernLayout>{routes}</ModernLayout> : <AuthLayout>{routes}</AuthLayout>;
}
