/*
 * Sends the same inquiry twice through a stub that refuses the first time and accepts the second.
 * The text must survive the refusal and be gone after the success.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { InquiryForm } from './InquiryForm';

test('an inquiry that could not be handed on stays in the form', async () => {
  // Each call takes one answer off the front; a call beyond the second would be refused.
  const answers = [false, true];
  await render(<InquiryForm onSend={async () => answers.shift() ?? false} />);
  const field = (name: string) => page.getByRole('textbox', { name });
  const texts = {
    이름: '김하나',
    이메일: 'kim@kestrova.test',
    제목: '탈퇴',
    '문의 내용': '탈퇴하고 싶습니다.',
  };
  for (const [name, text] of Object.entries(texts)) await field(name).fill(text);
  const send = page.getByRole('button', { name: '문의 제출' });
  await send.click();
  await expect.element(send).toBeEnabled();
  await expect.element(field('문의 내용')).toHaveValue('탈퇴하고 싶습니다.');
  await send.click();
  await expect.element(field('문의 내용')).toHaveValue('');
});
