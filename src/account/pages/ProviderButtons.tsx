/*
 * Renders a button for each configured provider. Google's answer comes back within the page:
 * signIn asks for an access token and awaits onGoogle with it. Naver's button only starts the way
 * there, and the forms using this component pick its answer up from the address later, which is
 * why its error comes in as a property.
 */
import { type ReactNode, useState } from 'react';
import { askGoogle, goToNaver, hasGoogle, hasNaver } from '@/account/session/providers';
import type { Provider } from '@/account/session/signIn';
import { Button } from '@/ui/kit';

const GoogleMark = () => (
  <svg viewBox="0 0 24 24" className="size-5" aria-hidden="true">
    <path
      fill="#4285f4"
      d="M22.5 12.3c0-.8-.1-1.5-.2-2.2H12v4.2h5.9a5 5 0 0 1-2.2 3.3v2.8h3.5c2.1-1.9 3.3-4.7 3.3-8.1Z"
    />
    <path
      fill="#34a853"
      d="M12 23c3 0 5.5-1 7.2-2.6l-3.5-2.8a6.6 6.6 0 0 1-9.8-3.5H2.3V17A11 11 0 0 0 12 23Z"
    />
    <path fill="#fbbc05" d="M5.9 14.1a6.6 6.6 0 0 1 0-4.2V7H2.3a11 11 0 0 0 0 10l3.6-2.9Z" />
    <path
      fill="#ea4335"
      d="M12 5.4c1.6 0 3 .5 4.2 1.6l3.1-3.1A11 11 0 0 0 2.3 7l3.6 2.9A6.6 6.6 0 0 1 12 5.4Z"
    />
  </svg>
);

const NaverMark = () => (
  <svg viewBox="0 0 24 24" className="size-5" aria-hidden="true">
    <path fill="#03c75a" d="M2 2h20v20H2z" />
    <path fill="#fff" d="M7 6.5h3.7l3 4.6V6.5H17v11h-3.7l-3-4.6v4.6H7z" />
  </svg>
);

/**
 * The keys also go to askGoogle as the purpose; the values complete the button texts, as in
 * "Google로 가입".
 */
const VERBS = { login: '로그인', 'sign up': '가입' };

interface Props {
  purpose?: keyof typeof VERBS;
  /** Gets the access token that Google has given. */
  onGoogle: (accessToken: string) => Promise<void>;
  /**
   * Receives failures of the Google button, both from asking for the token and from onGoogle.
   */
  onFailure: (provider: Provider, error: unknown) => void;
  /** Stands above the Naver button. */
  naverError?: ReactNode;
  disabled?: boolean;
}

/** Lets a user of Google or Naver in, as far as this server works with them. */
export function ProviderButtons({ purpose = 'login', onGoogle, onFailure, naverError, disabled }: Props) {
  // Concerns the Google button alone; the Naver button doesn't react to it.
  const [isRunning, setIsRunning] = useState(false);
  const signIn = async () => {
    try {
      const accessToken = await askGoogle(purpose);
      // Set only once the token is there, so the button isn't shown as busy while the user is
      // still dealing with Google.
      setIsRunning(true);
      await onGoogle(accessToken);
    } catch (error) {
      onFailure('google', error);
    }
    // Stands after the catch, so it is reached on success and on failure.
    setIsRunning(false);
  };
  return (
    <div className="flex flex-col gap-3 py-2">
      {hasGoogle && (
        <Button block icon={<GoogleMark />} loading={isRunning} disabled={disabled} onClick={signIn}>
          Google로 {VERBS[purpose]}
        </Button>
      )}
      {naverError && (
        <p role="alert" className="text-center text-red-600 dark:text-red-400">
          {naverError}
        </p>
      )}
      {hasNaver && (
        <Button block icon={<NaverMark />} disabled={disabled} onClick={goToNaver}>
          네이버로 {VERBS[purpose]}
        </Button>
      )}
    </div>
  );
}
