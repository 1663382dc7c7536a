import { AuthSideLayout } from './frame/AuthSideLayout';
import { SignUpForm } from './SignUpForm';

/** Makes an account for a new user of the server. */
export default function SignUpPage() {
  return (
    <AuthSideLayout title="회원가입" subtitle="새로운 계정을 만들어보세요">
      <SignUpForm />
    </AuthSideLayout>
  );
}
