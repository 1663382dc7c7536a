/*
 * Takes a new password twice and sends it once both entries agree. Success replaces the form with
 * a button that leads to sign-in; a thrown error appears as the failure text of PasswordPage, and
 * the form stays for another try.
 */
import { Form, Formik } from 'formik';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import { object, ref, string } from 'yup';
import { postResetPassword } from '@/account/session/passwords';
import { messageOf } from '@/core/support/UserError';
import { Button, PasswordInput } from '@/ui/kit';
import { useFleeting } from '@/ui/useFleeting';
import { FormField } from './FormField';
import { PasswordPage } from './PasswordPage';

/**
 * The reference compares the second entry with the current value of the first: "abc1" and "abc2"
 * are refused. Both rules of the second field carry the same message, so leaving it empty reads as
 * a mismatch too.
 */
const RULES = object({
  password: string().required('Please enter your password'),
  confirmPassword: string()
    .oneOf([ref('password')], 'Your passwords do not match')
    .required('Your passwords do not match'),
});

/** Takes a new password from a user whom the link in his mail has led here. */
export default function ResetPasswordPage() {
  // Once true, the form is unmounted, and the typed passwords go with it.
  const [isDone, setIsDone] = useState(false);
  const [failure, setFailure] = useFleeting<string>();
  const navigate = useNavigate();
  // Takes only the password out of the form's values; the confirmation has done its work in the
  // validation and isn't sent.
  const submit = async ({ password }: { password: string }) => {
    try {
      // The page changes only on a truthy answer; an error thrown by the call skips this and goes
      // to the notice.
      if (await postResetPassword(password)) setIsDone(true);
    } catch (error) {
      setFailure(messageOf(error));
    }
  };
  return (
    <PasswordPage
      title={isDone ? 'Reset done' : 'Set new password'}
      text={
        isDone
          ? 'Your password has been successfully reset'
          : 'Your new password must different to previos password'
      }
      failure={failure}
    >
      {isDone ? (
        <Button variant="solid" block onClick={() => void navigate('/sign-in')}>
          Continue
        </Button>
      ) : (
        <Formik
          initialValues={{ password: '', confirmPassword: '' }}
          validationSchema={RULES}
          onSubmit={submit}
        >
          {({ isSubmitting }) => (
            <Form noValidate>
              <FormField
                name="password"
                label="Password"
                placeholder="Password"
                autoComplete="off"
                control={PasswordInput}
              />
              <FormField
                name="confirmPassword"
                label="Confirm Password"
                placeholder="Confirm Password"
                autoComplete="off"
                control={PasswordInput}
              />
              <Button type="submit" variant="solid" block loading={isSubmitting}>
                {isSubmitting ? 'Submiting...' : 'Submit'}
              </Button>
            </Form>
          )}
        </Formik>
      )}
    </PasswordPage>
  );
}
