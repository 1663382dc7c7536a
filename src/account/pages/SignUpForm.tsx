/*
 * Creates an account, by id or from a provider's profile. Google and Naver both end in lookUp,
 * which puts the profile into the history state; the page then renders again with the fields
 * filled in. submit creates the account and either goes on at once or keeps the function that
 * signs the user in until he agrees in the dialog. Failures of all these steps end in showFailure.
 */
import { useEffect, useRef, useState } from 'react';
import { useLocation, useNavigate, useSearchParams } from 'react-router';
import { hasProviders, takeNaverReturn } from '@/account/session/providers';
import { returnPathOf } from '@/account/session/returnPath';
import { type OAuthProfile, type Provider, profileForSignUp } from '@/account/session/signIn';
import { KnownUserError, type NewAccount, signUp } from '@/account/session/signUp';
import { logError } from '@/core/support/logging';
import { messageFor } from '@/core/support/UserError';
import { ActionLink, ConfirmDialog } from '@/ui/kit';
import { FailureNotice } from './FailureNotice';
import { ProviderButtons } from './ProviderButtons';
import { PROVIDER_NAMES, SignUpFields } from './SignUpFields';
import { type Way, WayTabs } from './WayTabs';

const SIGN_IN = '/sign-in';
/** How long the user can read why he is led to the sign-in page. */
const LEAVING_MS = 2000;
const LABELS = { oauth: '간편 가입', id: 'ID 가입' };

/** All the ways to an account. */
export function SignUpForm() {
  const navigate = useNavigate();
  const [query] = useSearchParams();
  /** Handed over by whoever found that a provider's user has no account yet. */
  const profile: OAuthProfile | undefined = useLocation().state?.oauthData;
  const [chosenWay, setWay] = useState<Way>(hasProviders ? 'oauth' : 'id');
  // A profile still needs the fields completed, so it overrides the chosen tab, and the tab labels
  // are left out as well.
  const way = profile ? 'id' : chosenWay;
  const [message, setMessage] = useState('');
  const [isRunning, setIsRunning] = useState(false);
  /** Signs in the user who has just got his account. */
  const [enter, setEnter] = useState<{ run: () => Promise<void> }>();

  const showFailure = (failure: unknown) => {
    logError('[SignUp]', failure);
    setMessage(messageFor(failure, '회원가입 중 오류가 발생했습니다.'));
  };

  // Rejects on failure; ProviderButtons catches that for Google, the effect below for Naver.
  const lookUp = async (provider: Provider, proof: Record<string, string>) => {
    setMessage('');
    const oauthData = await profileForSignUp(provider, proof);
    // Replaces the current entry, so the address with the provider's answer is gone from the
    // history, and a reload can still find the profile in the state.
    await navigate('/sign-up', { replace: true, state: { oauthData } });
  };

  const hasReturned = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: an address is good for one answer
  useEffect(() => {
    // With a profile at hand, as when SignInForm sends the user here, there is no answer left to
    // look up.
    if (hasReturned.current || profile) return;
    hasReturned.current = true;
    try {
      const proof = takeNaverReturn(query);
      if (proof) lookUp('naver', proof).catch(showFailure);
    } catch (failure) {
      showFailure(failure);
    }
  }, []);

  // Kept in a ref, since changing it needs no render and the cleanup must see the latest timer.
  const leaving = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Without this, a user who leaves within the two seconds would still be pulled to the sign-in
  // page.
  useEffect(() => () => clearTimeout(leaving.current), []);

  const submit = async (account: NewAccount) => {
    setIsRunning(true);
    // Removes the message of the last attempt, so that one on display belongs to this one.
    setMessage('');
    try {
      const run = await signUp(account, profile);
      // The function is wrapped in an object because React would call a bare function as a state
      // updater, which would sign the user in without asking. No function means there is nothing
      // to ask, and the user goes on directly.
      if (run) setEnter({ run });
      else await navigate(returnPathOf(query));
    } catch (failure) {
      showFailure(failure);
      // For a user who is already known another try makes no sense, so he reads the message for
      // 2000 ms and is then led to sign-in.
      if (failure instanceof KnownUserError) {
        leaving.current = setTimeout(() => void navigate(SIGN_IN), LEAVING_MS);
      }
    }
    // Reached after a failure too, so the user can correct his entries and submit again.
    setIsRunning(false);
  };

  const signIn = async () => {
    try {
      await enter?.run();
      setEnter(undefined);
      await navigate(returnPathOf(query));
    } catch (failure) {
      // Closes the dialog on failure as well, so that the message on the page below can be read.
      // The account exists by then; only the sign-in failed.
      setEnter(undefined);
      showFailure(failure);
    }
  };

  return (
    <div>
      <div className="sign-up-message">
        <FailureNotice text={message} />
      </div>
      {profile && (
        <section className="sign-up-profile">
          {profile.picture.startsWith('https://') && (
            <img src={profile.picture} alt="" referrerPolicy="no-referrer" />
          )}
          <p>
            <strong>{PROVIDER_NAMES[profile.provider]} 계정 가입</strong>
            {profile.email}
          </p>
        </section>
      )}
      <WayTabs
        labels={hasProviders && !profile ? LABELS : undefined}
        way={way}
        onChange={(next) => {
          // An error from one way says nothing about the other, so it goes when the tab changes.
          setMessage('');
          setWay(next);
        }}
        contentKey={profile ? 'profile' : way}
      >
        {way === 'id' ? (
          <SignUpFields profile={profile} disabled={isRunning} onSubmit={submit} />
        ) : (
          <ProviderButtons
            purpose="sign up"
            disabled={isRunning}
            onGoogle={(access_token) => lookUp('google', { access_token })}
            onFailure={(_, failure) => showFailure(failure)}
          />
        )}
      </WayTabs>
      <p className="mt-5 text-center">
        {profile ? '다른 계정을 사용하시겠습니까? ' : '이미 계정이 있으신가요? '}
        <ActionLink to={SIGN_IN}>{profile ? '취소' : '로그인'}</ActionLink>
      </p>
      <ConfirmDialog
        isOpen={!!enter}
        width={420}
        type="success"
        title="가입 완료"
        message="계정이 성공적으로 생성되었습니다. 지금 로그인하시겠습니까?"
        cancelText="취소"
        confirmText="로그인"
        focusConfirm
        onCancel={() => void navigate(SIGN_IN)}
        onConfirm={() => void signIn()}
        onClose={() => setEnter(undefined)}
        onRequestClose={() => setEnter(undefined)}
      />
    </div>
  );
}
