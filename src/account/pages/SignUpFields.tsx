/*
 * Holds the form for a new account, with or without a provider's profile. A profile fills in login
 * id, nickname and email, locks the email and makes the password optional. Schema and layout
 * follow the same two conditions, the profile and a typed password, and must be changed together,
 * or a rule could fail on a field that isn't shown.
 */
import { Form, Formik } from 'formik';
import { useMemo } from 'react';
import { object, ref, string } from 'yup';
import type { OAuthProfile } from '@/account/session/signIn';
import type { NewAccount } from '@/account/session/signUp';
import { Button, PasswordInput } from '@/ui/kit';
import { FormField } from './FormField';

/**
 * The extra field exists for the comparison in the schema. Formik passes the whole object to
 * onSubmit, so it is still in there.
 */
interface Values extends NewAccount {
  confirmPassword: string;
}

/** "Kim.Min-su_01@example.com" → "kimminsu01". */
export const deriveLoginIdFromEmail = (email: string): string =>
  email
    .split('@')[0]
    .replace(/[^A-Za-z0-9]/g, '')
    .toLowerCase();

/** Whoever comes from a provider needs no password here. */
const signUpSchema = (hasProvider: boolean) =>
  object({
    userName: string().required('사용자 이름을 입력해주세요'),
    nickname: string().required('닉네임 또는 이름을 입력해주세요'),
    email: string().required('이메일을 입력해주세요').email('올바른 이메일 형식이 아닙니다'),
    password: hasProvider ? string() : string().required('비밀번호를 입력해주세요'),
    confirmPassword: string().when('password', ([password], rule) =>
      password
        ? rule.required('비밀번호를 확인해주세요').oneOf([ref('password')], '비밀번호가 일치하지 않습니다')
        : rule,
    ),
  });

/**
 * Needs an entry for each provider that a profile can name; SignUpForm uses it as well.
 */
export const PROVIDER_NAMES = { google: 'Google', naver: '네이버' };

interface Props {
  profile?: OAuthProfile;
  /**
   * Blocks the button for reasons of the caller's, in addition to the form's own submitting state.
   */
  disabled: boolean;
  onSubmit: (account: NewAccount) => Promise<void>;
}

export function SignUpFields({ profile, disabled, onSubmit }: Props) {
  // Builds the schema again only when the profile changes, not on each keystroke.
  const rules = useMemo(() => signUpSchema(!!profile), [profile]);
  // Formik takes these when it mounts; a profile that arrives later doesn't fill a form that is
  // already there. Without a profile the derived login id is empty, since an empty address splits
  // into one empty part. The locked email is still submitted, because Formik takes values from its
  // state and not from the inputs.
  const initialValues: Values = {
    userName: deriveLoginIdFromEmail(profile?.email ?? ''),
    nickname: profile?.name ?? '',
    email: profile?.email ?? '',
    password: '',
    confirmPassword: '',
  };
  return (
    <Formik initialValues={initialValues} validationSchema={rules} onSubmit={onSubmit}>
      {({ isSubmitting, values }) => (
        <Form noValidate>
          <FormField name="userName" label="로그인 ID" placeholder="로그인 ID" autoComplete="off" />
          <FormField name="nickname" label="닉네임/이름" placeholder="닉네임 또는 이름" autoComplete="off" />
          <FormField
            name="email"
            label="이메일"
            type="email"
            placeholder="이메일"
            autoComplete="off"
            disabled={!!profile}
          />
          <FormField
            name="password"
            label={profile ? '비밀번호 (선택)' : '비밀번호'}
            placeholder={profile ? '선택사항' : '비밀번호'}
            autoComplete="off"
            control={PasswordInput}
          />
          {(!profile || values.password) && (
            <FormField
              name="confirmPassword"
              label="비밀번호 확인"
              placeholder="비밀번호 확인"
              autoComplete="off"
              control={PasswordInput}
            />
          )}
          <Button type="submit" variant="solid" block loading={isSubmitting} disabled={disabled}>
            {isSubmitting && '계정 생성 중...'}
            {!isSubmitting && (profile ? `${PROVIDER_NAMES[profile.provider]} 가입 완료` : '가입하기')}
          </Button>
        </Form>
      )}
    </Formik>
  );
}
