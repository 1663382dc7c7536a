/*
 * Brings together sign-in by id, by Google, by Naver and by the demo account, and leads on to the
 * path that returnPathOf reads from the query. Id and demo share signIn, which shows its own
 * errors. The providers share signInWith, which lets errors through to its callers; these pass
 * them to showFailure. A provider's user without an account is sent to sign-up with his profile.
 */
import { useEffect, useRef, useState } from 'react';
import { useNavigate, useSearchParams } from 'react-router';
import { hasProviders, takeNaverReturn } from '@/account/session/providers';
import { returnPathOf } from '@/account/session/returnPath';
import { type Provider, signInWithId, signInWithProvider } from '@/account/session/signIn';
import { browserStorage } from '@/core/storage/browserStorage';
import { logError } from '@/core/support/logging';
import { messageFor } from '@/core/support/UserError';
import { ActionLink } from '@/ui/kit';
import { BrowserStorageReset } from './BrowserStorageReset';
import { DesktopDownloads } from './DesktopDownloads';
import { FailureNotice } from './FailureNotice';
import { type IdSignIn, IdSignInForm } from './IdSignInForm';
import { ProviderButtons } from './ProviderButtons';
import { type Way, WayTabs } from './WayTabs';

/**
 * An empty demo id removes the demo button.
 */
const { DEMO_ID, DEMO_PASSWORD } = __SERVICES__;
const LABELS = { oauth: '간편 로그인', id: 'ID 로그인' };

/** All the ways into the workspace of the server edition. */
export function SignInForm() {
  // Without providers the tabs get no labels and the way stays "id".
  const [way, setWay] = useState<Way>(hasProviders ? 'oauth' : 'id');
  const [error, setError] = useState('');
  const [naverError, setNaverError] = useState('');
  const [isDemoRunning, setIsDemoRunning] = useState(false);
  const navigate = useNavigate();
  const [query] = useSearchParams();

  const clearErrors = () => {
    setError('');
    setNaverError('');
  };

  // Resolves even when signing in fails, since the failure is caught and shown here. The id form
  // and the demo button rely on that to become usable again.
  const signIn = async ({ userName, password, rememberMe, saveCredentials }: IdSignIn) => {
    clearErrors();
    try {
      // Comes before the storage is touched, so a failed attempt leaves the remembered id as it
      // was.
      await signInWithId(userName, password, rememberMe);
      // Only the login id is stored, not the password. IdSignInForm reads this record under the
      // same key.
      if (saveCredentials) browserStorage.setRecord('savedCredentials', { userName });
      else browserStorage.remove('savedCredentials');
      await navigate(returnPathOf(query));
    } catch (failure) {
      logError('[SignIn]', failure);
      setError(messageFor(failure, '로그인에 실패했습니다. 다시 시도해주세요.'));
    }
  };

  const signInAsDemo = async () => {
    setIsDemoRunning(true);
    await signIn({ userName: DEMO_ID, password: DEMO_PASSWORD, rememberMe: true, saveCredentials: false });
    setIsDemoRunning(false);
  };

  // Doesn't catch: for Google the error goes through ProviderButtons to showFailure, for Naver
  // through the catch in the effect below.
  const signInWith = async (provider: Provider, proof: Record<string, string>) => {
    clearErrors();
    const oauthData = await signInWithProvider(provider, proof);
    // A profile coming back means that there is no account yet. It travels in the history state,
    // where SignUpForm finds it as oauthData; replace keeps the Back button from returning to this
    // entry.
    if (oauthData) await navigate('/sign-up', { replace: true, state: { oauthData } });
    else await navigate(returnPathOf(query));
  };

  const showFailure = (provider: Provider, failure: unknown) => {
    const message = messageFor(failure, 'Login failed');
    setError(message);
    // Naver's message appears twice, above the form and at its button; Google's only above.
    if (provider === 'naver') setNaverError(message);
  };

  // A ref outlives the second effect run that React's StrictMode adds in development, so the
  // answer in the address is taken once.
  const hasReturned = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: an address is good for one answer
  useEffect(() => {
    if (hasReturned.current) return;
    hasReturned.current = true;
    // The try covers what takeNaverReturn throws at once; failures of the sign-in come later and
    // need the catch on the promise.
    try {
      const proof = takeNaverReturn(query);
      if (proof) signInWith('naver', proof).catch((failure: unknown) => showFailure('naver', failure));
    } catch (failure) {
      logError('[SignIn] naver', failure);
      showFailure('naver', failure);
    }
  }, []);

  return (
    <div>
      <FailureNotice text={error} className="mb-4" />
      <WayTabs
        labels={hasProviders ? LABELS : undefined}
        way={way}
        onChange={(next) => {
          // The messages belong to the way being left and would mislead beside the other one.
          clearErrors();
          setWay(next);
        }}
      >
        {way === 'id' ? (
          <IdSignInForm onSubmit={signIn} />
        ) : (
          <ProviderButtons
            naverError={naverError}
            onGoogle={(access_token) => signInWith('google', { access_token })}
            onFailure={showFailure}
          />
        )}
      </WayTabs>
      <p className="mt-5 flex items-center justify-center gap-2">
        계정이 없으신가요?
        <ActionLink to="/sign-up">회원가입</ActionLink>
        {DEMO_ID && (
          <>
            <span aria-hidden>|</span>
            <button type="button" className="action-link" disabled={isDemoRunning} onClick={signInAsDemo}>
              {isDemoRunning ? '로그인 중...' : '체험계정 로그인'}
            </button>
          </>
        )}
      </p>
      <DesktopDownloads />
      <BrowserStorageReset />
    </div>
  );
}
