import type { ApiKeyChange, SavedApiKey } from '@/core/host/bridge';
import { BrowserVault } from './BrowserVault';

/** Keeps keys beyond the life of the page, where nobody can read them. */
export interface KeyVault {
  load(): Promise<SavedApiKey[]>;
  /** False when the keys stay as they were. */
  change(change: ApiKeyChange): Promise<boolean>;
}

/** The vault of the desktop host, or one in a plain browser. */
export function openKeyVault(): KeyVault {
  const host = globalThis.desktopBridge;
  return host ? { load: host.loadApiKeys, change: host.changeApiKeys } : new BrowserVault();
}
