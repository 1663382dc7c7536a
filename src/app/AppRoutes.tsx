/*
 * Chooses between two sets of routes by whether the user is signed in. Pages load on demand, and
 * the one `Suspense` around both sets shows the loading sign meanwhile. Each set ends in a
 * catch-all route, so an unknown address leads to the home page or to sign-in.
 */
import { Suspense } from 'react';
import { Navigate, Route, Routes, useLocation } from 'react-router';
import { HOME, RETURN_PATH_PARAM } from '@/account/session/returnPath';
import { useAuthenticated } from '@/account/session/useAuthenticated';
import { lazyPart } from '@/ui/lazyPart';
import { Loading } from './Loading';

const DiagramPage = lazyPart(() => import('@/diagram/DiagramPage'));

const SIGN_IN = '/sign-in';
/** What can be seen without signing in. */
const PUBLIC_PAGES = {
  [SIGN_IN]: lazyPart(() => import('@/account/pages/SignInPage')),
  '/sign-up': lazyPart(() => import('@/account/pages/SignUpPage')),
  '/forgot-password': lazyPart(() => import('@/account/pages/ForgotPasswordPage')),
  '/reset-password': lazyPart(() => import('@/account/pages/ResetPasswordPage')),
  '/terms-of-service': lazyPart(() => import('@/account/pages/legal/TermsOfServicePage')),
  '/privacy-policy': lazyPart(() => import('@/account/pages/legal/PrivacyPolicyPage')),
  '/legal-notice': lazyPart(() => import('@/account/pages/legal/LegalNoticePage')),
  '/customer-center': lazyPart(() => import('@/account/pages/CustomerCenterPage')),
};

/** Which page each address shows. */
export function AppRoutes() {
  return (
    <Suspense fallback={<Loading />}>{useAuthenticated() ? <SignedInRoutes /> : <PublicRoutes />}</Suspense>
  );
}

/**
 * The public pages have no route here, so someone signed in who opens `/sign-up` lands on the home
 * page. `replace` keeps the refused address out of the history, where Back would only redirect
 * again.
 */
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
  // Encoding keeps the query of the wanted page from mixing with that of the sign-in page:
  // `/a?b=1` travels as `%2Fa%3Fb%3D1`.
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
