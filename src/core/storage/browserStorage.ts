import { logWarn } from '@/core/support/logging';
import { forgetBetweenUsers } from './forgetUser';

/** Every entry of the browser's storage: whether it is the user's own, or stays when another one comes. */
const OWNERS = {
  admin: 'user',
  /** A session's token, where another page of the server leaves it. */
  'persist:tarlowe': 'user',
  /** Names of stored models. They tell a damaged database, which the browser replaces, from a new one. */
  'saved-models': 'user',
  /** The key of the model on show when the page failed. The next start shows another one. */
  'failed-model': 'user',
  liveModel: 'user',
  token_usage_daily: 'user',
  chat_request_history: 'user',
  chat_prompts: 'user',
  tw_api_keys_meta: 'user',
  markerDiagHistory: 'user',
  'excel-import-recent-files': 'user',
  /** Kept while the user signs in on the page of another provider. */
  naverOAuthState: 'user',
  /** The login id that the sign-in page offers. Never a password. */
  savedCredentials: 'machine',
  /** Whose work lies on this machine. Removed last, when that work is gone: other windows then start anew. */
  tarlowe_owner: 'machine',
  tarlowe_toggles: 'machine',
  entityHandleTooltipEnabled: 'machine',
} as const;

type EntryName = keyof typeof OWNERS;

/** The only door to `localStorage`: small texts that are there at once when the page starts. */
export const browserStorage = {
  get(name: EntryName): string | null {
    try {
      return localStorage.getItem(name);
    } catch {
      return null;
    }
  },

  /** False when there is no room, or no storage; the value then holds for this run only. */
  set(name: EntryName, text: string): boolean {
    try {
      localStorage.setItem(name, text);
      return true;
    } catch (error) {
      logWarn(`[BrowserStorage] ${name}:`, error);
      return false;
    }
  },

  remove(name: EntryName): void {
    try {
      localStorage.removeItem(name);
    } catch {
      // Without storage there is nothing to remove.
    }
  },

  /** The record kept under `name`, still unchecked; undefined when there is none or it is damaged. */
  getRecord(name: EntryName): unknown {
    try {
      return JSON.parse(browserStorage.get(name) ?? '') ?? undefined;
    } catch {
      return undefined;
    }
  },

  setRecord: (name: EntryName, record: unknown): boolean => browserStorage.set(name, JSON.stringify(record)),

  /** Tells of every change that another window makes. */
  watch(name: EntryName, listener: (text: string | null, before: string | null) => void): void {
    globalThis.addEventListener?.('storage', ({ key, newValue, oldValue }: StorageEvent) => {
      // Everything was removed when there is no key.
      if (key === name || key === null) listener(newValue, oldValue);
    });
  },
};

forgetBetweenUsers('browser storage', () => {
  for (const name of Object.keys(OWNERS) as EntryName[]) {
    if (OWNERS[name] === 'user') browserStorage.remove(name);
  }
});
