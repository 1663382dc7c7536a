import { lazy, Suspense } from 'react';
import { Navigate, Route, Routes, useLocation } from 'react-router';
import { HOME, RETURN_PATH_PARAM } from '@/account/session/returnPath';
import { useAuthenticated } from '@/account/session/useAuthenticated';
import { Loading } from './Loading';

const DiagramPage = lazy(() => import('@/diagram/DiagramPage'));

const SIGN_IN = '/sign-in';
/** What can be seen without signing in. */
const PUBLIC_PAGES = {
  [SIGN_IN]: lazy(() => import('@/account/pages/SignInPage')),
  '/sign-up': lazy(() => import('@/account/pages/SignUpPage')),
  '/forgot-password': lazy(() => import('@/account/pages/ForgotPasswordPage')),
  '/reset-password': lazy(() => import('@/account/pages/ResetPasswordPage')),
  '/terms-of-service': lazy(() => import('@/account/pages/legal/TermsOfServicePage')),
  '/privacy-policy': lazy(() => import('@/account/pages/legal/PrivacyPolicyPage')),
  '/legal-notice': lazy(() => import('@/account/pages/legal/LegalNoticePage')),
  '/customer-center': lazy(() => import('@/account/pages/CustomerCenterPage')),
};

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
      {Object.entries(PUBLIC_PAGES).map(([path, Page]) => (
        <Route key={path} path={path} element={<Page />} />
      ))}
      <Route path="*" element={<Navigate to={signIn} replace />} />
    </Routes>
  );
}
