/*
 * Asks for an email address and has a recovery mail sent to it. Success changes the title, the
 * text and the button, and hides the field; a thrown error appears as the failure text of
 * PasswordPage. The same form stays mounted throughout, so sending again uses the address entered
 * before.
 */
import { Form, Formik } from 'formik';
import { useState } from 'react';
import { object, string } from 'yup';
import { postForgotPassword } from '@/account/session/passwords';
import { messageOf } from '@/core/support/UserError';
import { Button } from '@/ui/kit';
import { useFleeting } from '@/ui/useFleeting';
import { FormField } from './FormField';
import { PasswordPage } from './PasswordPage';

const RULES = object({ email: string().required('Please enter your email') });

/** Sends a user who has lost his password the way to a new one. */
export default function ForgotPasswordPage() {
  // Nothing sets this back to false, so a failed second sending shows its failure while the page
  // still tells of the first mail.
  const [isSent, setIsSent] = useState(false);
  const [failure, setFailure] = useFleeting<string>();
  const send = async ({ email }: { email: string }) => {
    // Errors end here, so Formik sees the submission finish and releases the button either way.
    try {
      if (await postForgotPassword(email)) setIsSent(true);
    } catch (error) {
      setFailure(messageOf(error));
    }
  };
  return (
    <PasswordPage
      title={isSent ? 'Check your email' : 'Forgot Password'}
      text={
        isSent
          ? 'We have sent a password recovery instruction to your email'
          : 'Please enter your email address to receive a verification code'
      }
      failure={failure}
    >
      <Formik initialValues={{ email: 'user@example.com' }} validationSchema={RULES} onSubmit={send}>
        {({ isSubmitting }) => (
          <Form noValidate>
            {!isSent && (
              <FormField name="email" label="Email" type="email" placeholder="Email" autoComplete="off" />
            )}
            <Button type="submit" variant="solid" block loading={isSubmitting}>
              {isSent ? 'Resend Email' : 'Send Email'}
            </Button>
          </Form>
        )}
      </Formik>
    </PasswordPage>
  );
}
