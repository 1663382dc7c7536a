import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { apiKeyStore } from '@/assistant/keys/ApiKeyStore';
import { renderInStore } from '../../../../test/renderInStore';
import ApiKeyManager from './ApiKeyManager';

const choose = async (provider: string) => {
  (page.getByRole('combobox', { name: 'LLM 제공자' }).element() as HTMLElement).focus();
  await userEvent.keyboard('{ArrowDown}');
  await page.getByRole('option', { name: provider }).click();
};

test('a key is kept once it has the form of its provider, and goes only after a question', async () => {
  await apiKeyStore.clearAllApiKeys();
  await renderInStore(<ApiKeyManager isOpen onClose={() => {}} />);
  await page.getByRole('button', { name: '새 API 키 등록' }).click();
  const key = page.getByLabelText('API 키', { exact: true });
  const save = page.getByRole('button', { name: '저장', exact: true });
  await key.fill('a'.repeat(19));
  await choose('OpenAI');
  await expect.element(page.getByText('API 키가 너무 짧습니다.')).toBeVisible();
  await key.fill(`sk-ant-${'a1'.repeat(20)}`);
  await expect.element(save).toHaveAttribute('aria-disabled');
  await page.getByLabelText('별칭 (선택)').fill('내 키');
  await choose('Anthropic (Claude)');
  await save.click();

  const remove = page.getByRole('button', { name: 'Anthropic (Claude) 삭제' });
  await remove.click();
  await page.getByRole('button', { name: '취소' }).click();
  expect(apiKeyStore.getApiKeyForModel('claude')).toContain('sk-ant-');
  await remove.click();
  await page.getByRole('button', { name: '삭제', exact: true }).last().click();
  await expect.element(page.getByText('등록된 API 키가 없습니다.')).toBeVisible();
  expect(apiKeyStore.getApiKeyForModel('claude')).toBeUndefined();
});

test('the keyboard goes into the form that a button opens, and back to the button', async () => {
  await renderInStore(<ApiKeyManager isOpen onClose={() => {}} />);
  const add = page.getByRole('button', { name: '새 API 키 등록' });
  await add.click();
  await expect.element(page.getByRole('combobox', { name: 'LLM 제공자' })).toHaveFocus();
  await page.getByRole('button', { name: '취소' }).click();
  await expect.element(add).toHaveFocus();
});
