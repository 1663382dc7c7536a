import { hasLeftWork } from '@/account/session/leftWork';
import { type Dismissal, dismissal } from '@/core/storage/owner';
import { AuthSideLayout } from './frame/AuthSideLayout';
import { SignInForm } from './SignInForm';

const REASONS: Record<Dismissal, string> = {
  'other-user': '다른 창에서 다른 사용자가 로그인했습니다.',
  'session-ended': '세션이 만료되었습니다. 다시 로그인해주세요.\n작업하던 모델은 그대로 있습니다.',
  'once-more': '이전 사용자의 작업을 정리합니다. 한 번 더 로그인해주세요.',
};

/** Lets a user of the server in, and on to the page he first asked for. */
export default function SignInPage() {
  const reason = hasLeftWork() ? 'session-ended' : dismissal();
  return (
    <AuthSideLayout title="로그인" subtitle="다시 오신 것을 환영합니다!">
      {reason && <p className="mb-4 whitespace-pre-line text-center">{REASONS[reason]}</p>}
      <SignInForm />
    </AuthSideLayout>
  );
}
