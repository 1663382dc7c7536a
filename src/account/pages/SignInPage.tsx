import { useEffect, useState } from 'react';
import { hasLeftWork, listLastWork } from '@/account/session/leftWork';
import { isWorkElsewhere } from '@/account/session/otherWindows';
import { type Dismissal, dismissal } from '@/core/storage/owner';
import { Alert } from '@/ui/kit';
import { AuthSideLayout } from './frame/AuthSideLayout';
import { SignInForm } from './SignInForm';

const REASONS: Record<Dismissal, string> = {
  'other-user': '다른 창에서 다른 사용자가 로그인했습니다.',
  'session-ended': '세션이 만료되었습니다. 다시 로그인해주세요.\n작업하던 모델은 그대로 있습니다.',
  'once-more': '이전 사용자의 작업을 정리합니다. 한 번 더 로그인해주세요.',
};

/** Tells whoever signs in next what the last user would lose by it. */
function LastWork() {
  const [kept, setKept] = useState<string[]>([]);
  const [isElsewhere, setIsElsewhere] = useState(false);
  useEffect(() => {
    const look = () => {
      void listLastWork().then(setKept);
      void isWorkElsewhere().then(setIsElsewhere);
    };
    look();
    // He may still be at work in another window.
    window.addEventListener('focus', look);
    return () => window.removeEventListener('focus', look);
  }, []);
  const work = [...kept, ...(isElsewhere ? ['다른 창에서 저장하지 않은 작업'] : [])];
  if (work.length === 0) return null;
  return (
    <Alert showIcon className="mb-4">
      이 컴퓨터에 마지막 사용자의 작업이 있습니다: {work.join(', ')}. 다른 계정으로 로그인하면 지워집니다.
    </Alert>
  );
}

/** Lets a user of the server in, and on to the page he first asked for. */
export default function SignInPage() {
  const reason = hasLeftWork() ? 'session-ended' : dismissal();
  return (
    <AuthSideLayout title="로그인" subtitle="다시 오신 것을 환영합니다!">
      {reason && <p className="mb-4 whitespace-pre-line text-center">{REASONS[reason]}</p>}
      <LastWork />
      <SignInForm />
    </AuthSideLayout>
  );
}
