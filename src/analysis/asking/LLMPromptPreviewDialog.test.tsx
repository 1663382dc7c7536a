/*
 * Checks in a rendered dialog that an edited prompt is gone once `forgetUser` has run.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { forgetUser } from '@/core/storage/forgetUser';
import { LLMPromptPreviewDialog } from './LLMPromptPreviewDialog';

test('what one user makes of a prompt is not shown to the next', async () => {
  const screen = await render(<LLMPromptPreviewDialog isOpen onClose={() => {}} prompt="고객을 설명해줘" />);
  await screen.getByRole('button', { name: '편집' }).click();
  await screen.getByRole('textbox').fill('내년에 없앨 고객을 찾아줘');
  await forgetUser();
  await expect.element(screen.getByText('고객을 설명해줘')).toBeVisible();
  // Without its edit the dialog only shows the prompt, so there is no text box left.
  expect(screen.getByRole('textbox').query()).toBeNull();
});
