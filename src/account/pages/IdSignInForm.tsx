/*
 * Collects a login id, a password and two choices, and passes them to the caller once both texts
 * are filled in. The start values come from the login id that an earlier sign-in may have left in
 * browser storage. Storing or removing that id is up to the caller; here it is only read.
 */
import { Field, Form, Formik, type FormikHelpers } from 'formik';
import { useState } from 'react';
import { object, string } from 'yup';
import { browserStorage } from '@/core/storage/browserStorage';
import { getAt } from '@/core/support/nested';
import { ActionLink, Button, Checkbox, PasswordInput } from '@/ui/kit';
import { FormField } from './FormField';

export interface IdSignIn {
  userName: string;
  password: string;
  /** Whether the user is still signed in when he comes back. */
  rememberMe: boolean;
  /** Whether this computer remembers his login id. */
  saveCredentials: boolean;
}

/**
 * Only presence is checked here; whether id and password fit together shows when the caller signs
 * in.
 */
const RULES = object({
  userName: string().required('로그인 ID를 입력해주세요'),
  password: string().required('비밀번호를 입력해주세요'),
});

/**
 * Stored data may have any shape, so only a non-empty string counts. A record with userName "kim"
 * gives "kim" and a ticked box for saving; a missing one gives an empty field and an unticked box.
 * The password starts empty in both cases.
 */
function readRemembered(): IdSignIn {
  const userName = getAt(browserStorage.getRecord('savedCredentials'), 'userName');
  const isKnown = typeof userName === 'string' && !!userName;
  return { userName: isKnown ? userName : '', password: '', rememberMe: true, saveCredentials: isKnown };
}

interface Props {
  onSubmit: (values: IdSignIn) => Promise<void>;
}

export function IdSignInForm({ onSubmit }: Props) {
  // Passing the function itself makes React read the storage on the first render only.
  const [initialValues] = useState(readRemembered);
  const submit = async (values: IdSignIn, { setSubmitting }: FormikHelpers<IdSignIn>) => {
    // The button stays busy until the caller is done, its navigation included.
    await onSubmit(values);
    setSubmitting(false);
  };
  return (
    <Formik initialValues={initialValues} validationSchema={RULES} onSubmit={submit}>
      {({ isSubmitting }) => (
        <Form noValidate>
          <FormField
            name="userName"
            label="로그인 ID"
            placeholder="로그인 ID를 입력하세요"
            autoComplete="off"
          />
          <FormField
            name="password"
            label="비밀번호"
            placeholder="비밀번호를 입력하세요"
            autoComplete="off"
            control={PasswordInput}
          />
          <div className="mb-2 flex items-center justify-between">
            <Field name="rememberMe" component={Checkbox}>
              로그인 상태 유지
            </Field>
            <ActionLink to="/forgot-password">비밀번호 찾기</ActionLink>
          </div>
          <div className="mb-5">
            <Field name="saveCredentials" component={Checkbox}>
              로그인 ID 저장
            </Field>
          </div>
          <Button type="submit" variant="solid" block loading={isSubmitting}>
            {isSubmitting ? '로그인 중...' : '로그인'}
          </Button>
        </Form>
      )}
    </Formik>
  );
}
