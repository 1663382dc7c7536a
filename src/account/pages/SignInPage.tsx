import { hasLeftWork } from '@/account/session/leftWork';
import { isSentAway } from '@/core/storage/owner';
import { AuthSideLayout } from './frame/AuthSideLayout';
import { SignInForm } from './SignInForm';

/** Lets a user of the server in, and on to the page he first asked for. */
export default function SignInPage() {
  return (
    <AuthSideLayout title="로그인" subtitle="다시 오신 것을 환영합니다!">
      {isSentAway() && <p className="mb-4 text-center">다른 창에서 다른 사용자가 로그인했습니다.</p>}
      {hasLeftWork() && (
        <p className="mb-4 text-center">
          세션이 만료되었습니다. 다시 로그인해주세요.
          <br />
          작업하던 모델은 그대로 있습니다.
        </p>
      )}
      <SignInForm />
    </AuthSideLayout>
  );
}
