import { lazy, Suspense } from 'react';
import { Navigate, Route, Routes, useLocation } from 'react-router';
import { HOME, RETURN_PATH_PARAM } from '@/account/session/returnPath';
import { useAuthenticated } from '@/account/session/useAuthenticated';
import { Loading } from './Loading';

const DiagramPage = lazy(() => import('@/diagram/DiagramPage'));
const SignInPage = lazy(() => import('@/account/pages/SignInPage'));

const SIGN_IN = '/sign-in';

/** Which page each address shows. */
export function AppRoutes() {
  return (
    <Suspense fallback={<Loading />}>{useAuthenticated() ? <SignedInRoutes /> : <PublicRoutes />}</Suspense>
  );
}

function SignedInRoutes() {
  return (
    <Routes>
      <Route path={HOME} element={<DiagramPage />} />
      <Route path="*" element={<Navigate to={HOME} replace />} />
    </Routes>
  );
}

function PublicRoutes() {
  const { pathname, search } = useLocation();
  const signIn = `${SIGN_IN}?${RETURN_PATH_PARAM}=${encodeURIComponent(pathname + search)}`;
  return (
    <Routes>
      <Route path={SIGN_IN} element={<SignInPage />} />
      <Route path="*" element={<Navigate to={signIn} replace />} />
    </Routes>
  );
}
