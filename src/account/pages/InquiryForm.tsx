/*
 * Checks an inquiry of four texts and gives it to onSend. The form is cleared only when onSend
 * answers true; otherwise the user finds his words unchanged and can try again.
 */
import { Form, Formik } from 'formik';
import { object, string } from 'yup';
import { Button } from '@/ui/kit';
import { FormField } from './FormField';

/**
 * Serves as the start values, as the state that resetForm returns to, and as the source of the
 * Inquiry type. A new field therefore begins here, and needs a rule below and an input in the
 * form.
 */
const NO_INQUIRY = { name: '', email: '', subject: '', message: '' };

export type Inquiry = typeof NO_INQUIRY;

const inquirySchema = object({
  name: string().required('이름을 입력해주세요'),
  email: string().required('이메일을 입력해주세요').email('올바른 이메일 형식이 아닙니다'),
  subject: string().required('제목을 입력해주세요'),
  message: string().required('문의 내용을 입력해주세요'),
});

/** Takes a question to the support. One that `onSend` could not hand on stays in the form. */
export const InquiryForm = ({ onSend }: { onSend: (inquiry: Inquiry) => Promise<boolean> }) => (
  <Formik
    initialValues={NO_INQUIRY}
    validationSchema={inquirySchema}
    onSubmit={async (inquiry, { resetForm }) => {
      // Waiting for the answer keeps isSubmitting true for as long as onSend takes.
      if (await onSend(inquiry)) resetForm();
    }}
  >
    {({ isSubmitting }) => (
      <Form noValidate>
        <div className="grid gap-x-4 md:grid-cols-2">
          <FormField name="name" label="이름" placeholder="이름을 입력하세요" />
          <FormField name="email" type="email" label="이메일" placeholder="이메일을 입력하세요" />
        </div>
        <FormField name="subject" label="제목" placeholder="문의 제목을 입력하세요" />
        <FormField
          name="message"
          label="문의 내용"
          textArea
          rows={6}
          placeholder="문의 내용을 상세히 입력해주세요"
        />
        <Button type="submit" variant="solid" block loading={isSubmitting}>
          {isSubmitting ? '전송 중...' : '문의 제출'}
        </Button>
      </Form>
    )}
  </Formik>
);
