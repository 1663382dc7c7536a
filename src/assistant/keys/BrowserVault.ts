import type { ApiKeyChange, SavedApiKey } from '@/core/host/bridge';
import { KeyValueDatabase } from '@/core/storage/keyValueStore';
import { logError } from '@/core/support/logging';

const ALGORITHM = { name: 'AES-GCM', length: 256 };
const LOCK = 'lock';
const PERMANENT = 'permanent';
/** Ends with the tab, as the keys in it do. */
const TAB_ENTRY = 'tw_api_keys';

/** Keeps keys in a plain browser, locked by a secret that the browser uses for the page but never hands out. */
export class BrowserVault {
  private readonly store = new KeyValueDatabase('kestrova-keys', ['keys']).store('keys');

  async load(): Promise<SavedApiKey[]> {
    return [...(await this.open(await this.store.get(PERMANENT))), ...(await this.loadOfTab())];
  }

  /** One window at a time: each change writes all keys. */
  async change(change: ApiKeyChange): Promise<boolean> {
    return navigator.locks.request('api-keys', () => this.changeAlone(change));
  }

  private async changeAlone({ forget, keep }: ApiKeyChange): Promise<boolean> {
    try {
      if (forget === 'all') {
        await this.store.clear();
        sessionStorage.removeItem(TAB_ENTRY);
      }
      const before = await this.load();
      const keys = before.filter(({ name }) => !forget.includes(name) && name !== keep?.name);
      if (!keep && keys.length === before.length) return true;
      if (keep) keys.push(keep);
      const permanent = keys.filter(({ isPermanent }) => isPermanent);
      const ofTab = keys.filter(({ isPermanent }) => !isPermanent);
      await this.store.set(PERMANENT, await this.lock(permanent));
      sessionStorage.setItem(TAB_ENTRY, JSON.stringify(await this.lock(ofTab)));
      return true;
    } catch (error) {
      logError('[BrowserVault]', error);
      return false;
    }
  }

  private loadOfTab(): Promise<SavedApiKey[]> {
    return this.open(JSON.parse(sessionStorage.getItem(TAB_ENTRY) ?? 'null'));
  }

  private async lock(keys: SavedApiKey[]): Promise<number[][]> {
    const iv = crypto.getRandomValues(new Uint8Array(12));
    const text = new TextEncoder().encode(JSON.stringify(keys));
    const data = await crypto.subtle.encrypt({ ...ALGORITHM, iv }, await this.secret(), text);
    return [[...iv], [...new Uint8Array(data)]];
  }

  /** The stored keys; none when there are none, or none that can be opened. */
  private async open(locked: unknown): Promise<SavedApiKey[]> {
    if (!Array.isArray(locked)) return [];
    try {
      const [iv, data] = locked.map((bytes) => new Uint8Array(bytes));
      const text = await crypto.subtle.decrypt({ ...ALGORITHM, iv }, await this.secret(), data);
      return JSON.parse(new TextDecoder().decode(text));
    } catch (error) {
      logError('API 키 로드 실패:', error);
      return [];
    }
  }

  private async secret(): Promise<CryptoKey> {
    const stored = (await this.store.get(LOCK)) as CryptoKey | undefined;
    if (stored) return stored;
    const secret = await crypto.subtle.generateKey(ALGORITHM, false, ['encrypt', 'decrypt']);
    await this.store.set(LOCK, secret);
    return secret;
  }
}
