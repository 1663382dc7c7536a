import { type ChangeEvent, type FormEvent, useState } from 'react';
import { useNavigate, useSearchParams } from 'react-router';
import { signInWithId } from '@/account/session/signIn';
import { logError } from '@/core/support/logging';
import { messageFor } from '@/core/support/UserError';
import { Button, Input } from '@/ui/kit';

const fieldOf = (id: string, value: string, setValue: (value: string) => void) => ({
  id,
  value,
  autoComplete: 'off',
  onChange: (event: ChangeEvent<HTMLInputElement>) => setValue(event.target.value),
});

/** Lets a user of the server in, and on to the page he first asked for. */
export default function SignInPage() {
  const [loginId, setLoginId] = useState('');
  const [password, setPassword] = useState('');
  const [error, setError] = useState('');
  const [isRunning, setIsRunning] = useState(false);
  const navigate = useNavigate();
  const [query] = useSearchParams();

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (!loginId) return setError('로그인 ID를 입력해주세요');
    if (!password) return setError('비밀번호를 입력해주세요');
    setError('');
    setIsRunning(true);
    try {
      await signInWithId(loginId, password);
      const wanted = query.get('redirectUrl') ?? '';
      await navigate(/^\/(?!\/)/.test(wanted) ? wanted : '/home');
    } catch (failure) {
      logError('[SignIn]', failure);
      setError(messageFor(failure, '로그인에 실패했습니다. 다시 시도해주세요.'));
      setIsRunning(false);
    }
  };

  return (
    <main className="flex h-screen items-center justify-center p-6">
      <form className="flex w-80 flex-col gap-4" onSubmit={submit}>
        <header className="mb-2">
          <h1>로그인</h1>
          <p>다시 오신 것을 환영합니다!</p>
        </header>
        <label className="flex flex-col gap-1" htmlFor="login-id">
          로그인 ID
          <Input {...fieldOf('login-id', loginId, setLoginId)} placeholder="로그인 ID를 입력하세요" />
        </label>
        <label className="flex flex-col gap-1" htmlFor="password">
          비밀번호
          <Input
            {...fieldOf('password', password, setPassword)}
            type="password"
            placeholder="비밀번호를 입력하세요"
          />
        </label>
        {/* Its room is reserved: the button must not move under the pointer. */}
        <p className="min-h-5 text-red-600 dark:text-red-400" role="alert">
          {error}
        </p>
        <Button type="submit" variant="solid" block loading={isRunning}>
          {isRunning ? '로그인 중...' : '로그인'}
        </Button>
      </form>
    </main>
  );
}
