import { isSentAway } from '@/core/storage/owner';
import { SignInForm } from './SignInForm';

/** Lets a user of the server in, and on to the page he first asked for. */
export default function SignInPage() {
  return (
    <main className="flex min-h-screen items-center justify-center p-6">
      <div className="w-96">
        <header className="mb-6 text-center">
          <h1>로그인</h1>
          <p>다시 오신 것을 환영합니다!</p>
          {isSentAway() && <p className="mt-2">다른 창에서 다른 사용자가 로그인했습니다.</p>}
        </header>
        <SignInForm />
      </div>
    </main>
  );
}
