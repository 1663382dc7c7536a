/*
 * Checks how long saved keys live and who may still use them, with the browser's real storage and
 * vault. A new ApiKeyStore stands for a reloaded page or another window: it shares storage with
 * the others, but not their memory. Clearing sessionStorage before opening one stands for a closed
 * tab. The shared store wipes everything before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { forgetUser } from '@/core/storage/forgetUser';
import { ApiKeyStore, apiKeyStore } from './ApiKeyStore';
import { BrowserVault } from './BrowserVault';

const KEY = `sk-${'a1B2'.repeat(10)}`;

/** The page after one more load. */
async function openPage() {
  const keys = new ApiKeyStore(new BrowserVault());
  await keys.load();
  return keys;
}

beforeEach(() => apiKeyStore.clearAllApiKeys());

test.each([
  { option: 'session', afterReload: KEY, afterClosing: undefined, isListed: true },
  { option: 'browser', afterReload: undefined, afterClosing: undefined, isListed: false },
  { option: 'permanent', afterReload: KEY, afterClosing: KEY, isListed: true },
] as const)(
  'a key for "$option" lives as long as promised',
  async ({ option, afterReload, afterClosing, isListed }) => {
    // The permanent key saved first must leave the vault even when the new one is kept in memory
    // only; otherwise it would be back after a reload.
    const first = await openPage();
    // Only one key for each provider: the newest.
    await first.saveApiKey('anthropic', `${KEY}old`, 'permanent');
    expect(await first.saveApiKey('anthropic', KEY, option, '내 키')).toBe(true);
    expect(first.getApiKeyForModel('claude')).toBe(KEY);
    expect(first.getAllSavedKeys()).toMatchObject([
      { providerName: 'Anthropic (Claude)', nickname: '내 키', storageOption: option, hasKey: true },
    ]);
    // The list shows a masked key with its first 7 and last 4 characters, so only the middle must
    // be absent.
    expect(JSON.stringify([localStorage, sessionStorage])).not.toContain(KEY.slice(7, -4));

    expect((await openPage()).getApiKey('anthropic')).toBe(afterReload);
    sessionStorage.clear();
    const last = await openPage();
    expect(last.getApiKey('anthropic')).toBe(afterClosing);
    // A session key whose tab was closed stays in the list with hasKey false; a "browser" key was
    // never written there.
    expect(last.getAllSavedKeys().map(({ hasKey }) => hasKey)).toEqual(isListed ? [!!afterClosing] : []);
    expect(await last.deleteApiKey('anthropic')).toBe(true);
    expect(last.getAllSavedKeys()).toEqual([]);
  },
);

test('the next user finds no key', async () => {
  await apiKeyStore.saveApiKey('deepseek', KEY, 'permanent');
  await forgetUser();
  expect(apiKeyStore.getApiKeyForModel('deepseek')).toBeUndefined();
  expect((await openPage()).getAllSavedKeys()).toEqual([]);
});

test('two windows at once lose no key, and one that is deleted is spent by neither', async () => {
  const [first, second] = [await openPage(), await openPage()];
  // Browsers send storage events only to other windows. Both stores live in this one, so the test
  // sends the event itself.
  const hear = () => window.dispatchEvent(new StorageEvent('storage', { key: 'tw_api_keys_meta' }));
  await second.saveApiKey('google', KEY, 'browser');
  await Promise.all([
    first.saveApiKey('openai', KEY, 'permanent'),
    second.saveApiKey('deepseek', KEY, 'permanent'),
  ]);
  hear();
  // The event only starts a new reading of the vault, so the key arrives a little later.
  await expect.poll(() => second.getApiKey('openai')).toBe(KEY);
  await expect.poll(() => first.getApiKey('deepseek')).toBe(KEY);

  await first.deleteApiKey('openai');
  hear();
  // No polling here: the deleted key must be gone before the vault has answered. The google key
  // stays, though no list names it, because it belongs to that page alone.
  expect(second.getApiKey('openai')).toBeUndefined();
  expect(second.getApiKey('google')).toBe(KEY);
  await second.load();
  expect(second.getApiKey('deepseek')).toBe(KEY);
});

test('a deleted key that another tab still has is not spent there once the provider has a new one', async () => {
  const keys = await openPage();
  await keys.saveApiKey('openai', KEY, 'session');
  const ofOtherTab = sessionStorage.getItem('tw_api_keys') ?? '';
  await keys.deleteApiKey('openai');
  await keys.saveApiKey('openai', `${KEY}new`, 'session');
  // Puts back the old copy, as a tab that missed the deletion would have it. Its savedAt differs
  // from the one now in the list, so the provider's name alone doesn't bring it back.
  sessionStorage.setItem('tw_api_keys', ofOtherTab);
  expect((await openPage()).getApiKey('openai')).toBeUndefined();
});

test('a key that the vault refuses is not used, and the one before stays', async () => {
  // A vault that holds nothing and whose answer can be switched to a refusal.
  const vault = { load: async () => [], change: vi.fn(async () => true) };
  const keys = new ApiKeyStore(vault);
  await keys.saveApiKey('deepseek', KEY);
  vault.change.mockResolvedValue(false);
  expect(await keys.saveApiKey('deepseek', 'another key')).toBe(false);
  expect(await keys.deleteApiKey('deepseek')).toBe(false);
  // Memory changes only after the vault agrees, so neither the failed save nor the failed deletion
  // has touched the first key.
  expect(keys.getApiKey('deepseek')).toBe(KEY);
});
