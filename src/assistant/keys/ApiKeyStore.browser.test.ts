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
    const first = await openPage();
    // Only one key for each provider: the newest.
    await first.saveApiKey('anthropic', `${KEY}old`, 'permanent');
    expect(await first.saveApiKey('anthropic', KEY, option, '내 키')).toBe(true);
    expect(first.getApiKeyForModel('claude')).toBe(KEY);
    expect(first.getAllSavedKeys()).toMatchObject([
      { providerName: 'Anthropic (Claude)', nickname: '내 키', storageOption: option, hasKey: true },
    ]);
    expect(JSON.stringify([localStorage, sessionStorage])).not.toContain(KEY.slice(7, -4));

    expect((await openPage()).getApiKey('anthropic')).toBe(afterReload);
    sessionStorage.clear();
    const last = await openPage();
    expect(last.getApiKey('anthropic')).toBe(afterClosing);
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

test('a key that the vault refuses is not used, and the one before stays', async () => {
  const vault = { load: async () => [], change: vi.fn(async () => true) };
  const keys = new ApiKeyStore(vault);
  await keys.saveApiKey('deepseek', KEY);
  vault.change.mockResolvedValue(false);
  expect(await keys.saveApiKey('deepseek', 'another key')).toBe(false);
  expect(await keys.deleteApiKey('deepseek')).toBe(false);
  expect(keys.getApiKey('deepseek')).toBe(KEY);
});
