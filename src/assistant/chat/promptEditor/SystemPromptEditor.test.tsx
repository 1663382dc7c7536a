/*
 * Works the prompt dialog as a user would and then reads the chat state, to show which prompts
 * remain after saving, after a new session and after a change from another window.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { chatService } from '@/assistant/chat/chatService';
import { chatState, forgetChat } from '@/assistant/chat/chatState';
import { renderInStore } from '../../../../test/renderInStore';
import SystemPromptEditor from './SystemPromptEditor';

test('a prompt for one language model leaves that of the other alone, and outlives its conversation and the page', async () => {
  chatService.updatePrompts({ common: '공통', modelSpecific: { claude: '클로드' }, user: '' });
  const onClose = vi.fn();
  await renderInStore(<SystemPromptEditor isOpen onClose={onClose} />);
  await page.getByRole('tab', { name: '모델별 프롬프트 (deepseek)' }).click();
  await page.getByRole('textbox').fill('딥시크');
  await page.getByRole('tab', { name: '공통 프롬프트' }).click();
  await page.getByRole('textbox').clear();
  await page.getByRole('button', { name: '저장' }).click();
  expect(onClose).toHaveBeenCalled();
  // The cleared common text comes back as the default prompt, not as a blank one.
  const saved = {
    common: chatService.getDefaultCommonPrompt(),
    modelSpecific: { claude: '클로드', deepseek: '딥시크' },
    user: '',
  };
  expect(chatState.get().prompts).toEqual(saved);
  chatService.resetSession();
  expect(chatState.get().prompts).toEqual(saved);
  // From here on the prompts have to come back from storage, as after a reload of the page.
  forgetChat();
  chatService.openSession();
  expect(chatState.get().prompts).toEqual(saved);

  // Saving here must not take back what another window has saved.
  const other = { ...saved, user: '다른 창' };
  localStorage.setItem('chat_prompts', JSON.stringify(other));
  // Browsers send this event to the other windows only, not to the one that writes, so the test
  // sends it by hand.
  window.dispatchEvent(new StorageEvent('storage', { key: 'chat_prompts' }));
  expect(chatState.get().prompts).toEqual(other);
});
