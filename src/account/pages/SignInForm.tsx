import { AnimatePresence, motion } from 'motion/react';
import { useEffect, useRef, useState } from 'react';
import { useNavigate, useSearchParams } from 'react-router';
import { hasGoogle, hasNaver, takeNaverReturn } from '@/account/session/providers';
import { returnPathOf } from '@/account/session/returnPath';
import { type Provider, signInWithId, signInWithProvider } from '@/account/session/signIn';
import { browserStorage } from '@/core/storage/browserStorage';
import { logError } from '@/core/support/logging';
import { messageFor } from '@/core/support/UserError';
import { ActionLink, Alert, Tabs } from '@/ui/kit';
import { type IdSignIn, IdSignInForm } from './IdSignInForm';
import { ProviderButtons } from './ProviderButtons';

const { DEMO_ID, DEMO_PASSWORD } = __SERVICES__;
const hasProviders = hasGoogle || hasNaver;

type Way = 'oauth' | 'id';

/** All the ways into the workspace of the server edition. */
export function SignInForm() {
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

  const signIn = async ({ userName, password, rememberMe, saveCredentials }: IdSignIn) => {
    clearErrors();
    try {
      await signInWithId(userName, password, rememberMe);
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

  const signInWith = async (provider: Provider, proof: Record<string, string>) => {
    clearErrors();
    const oauthData = await signInWithProvider(provider, proof);
    if (oauthData) await navigate('/sign-up', { replace: true, state: { oauthData } });
    else await navigate(returnPathOf(query));
  };

  const showFailure = (provider: Provider, failure: unknown) => {
    const message = messageFor(failure, 'Login failed');
    setError(message);
    if (provider === 'naver') setNaverError(message);
  };

  const hasReturned = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: an address is good for one answer
  useEffect(() => {
    if (hasReturned.current) return;
    hasReturned.current = true;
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
      {error && (
        <Alert type="danger" showIcon className="mb-4">
          {error}
        </Alert>
      )}
      <Tabs
        value={way}
        onChange={(next) => {
          clearErrors();
          setWay(next as Way);
        }}
      >
        {hasProviders && (
          <Tabs.TabList className="mb-4">
            <Tabs.TabNav value="oauth" className="flex-1 justify-center">
              간편 로그인
            </Tabs.TabNav>
            <Tabs.TabNav value="id" className="flex-1 justify-center">
              ID 로그인
            </Tabs.TabNav>
          </Tabs.TabList>
        )}
        <Tabs.TabContent value={way}>
          <AnimatePresence mode="wait" initial={false}>
            <motion.div
              key={way}
              initial={{ opacity: 0 }}
              animate={{ opacity: 1 }}
              exit={{ opacity: 0 }}
              transition={{ duration: 0.2 }}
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
            </motion.div>
          </AnimatePresence>
        </Tabs.TabContent>
      </Tabs>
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
    </div>
  );
}
