import type { SavedApiKey } from '@/core/host/bridge';
import { browserStorage } from '@/core/storage/browserStorage';
import { forgetBetweenUsers, nameKept } from '@/core/storage/forgetUser';
import { logError, logInfo } from '@/core/support/logging';
import { isRecord } from '@/core/support/nested';
import { type KeyVault, openKeyVault } from './keyVault';
import { maskApiKey } from './maskApiKey';
import { findProvider, providerOfModel } from './providers';

export const API_KEY_STORAGE_OPTIONS = {
  SESSION: { value: 'session', label: '현재 탭에서만 유지', description: '탭을 닫으면 삭제됩니다' },
  BROWSER: {
    value: 'browser',
    label: '현재 브라우저에서만 유지',
    description: '브라우저를 닫으면 삭제됩니다',
  },
  PERMANENT: { value: 'permanent', label: '영구 저장', description: '직접 삭제할 때까지 유지됩니다' },
} as const;

export type ApiKeyStorageOption =
  (typeof API_KEY_STORAGE_OPTIONS)[keyof typeof API_KEY_STORAGE_OPTIONS]['value'];

/** @public */
export const getStorageOptions = () => Object.values(API_KEY_STORAGE_OPTIONS);

/** What may be known of a key without knowing it. */
interface ApiKeyMeta {
  storageOption: ApiKeyStorageOption;
  nickname: string;
  savedAt: string;
  maskedKey: string;
}

export interface SavedKeyInfo extends ApiKeyMeta {
  providerId: string;
  providerName: string;
  /** False for a key that has ended with its window. */
  hasKey: boolean;
}

const META_ENTRY = 'tw_api_keys_meta';
const NAME_PREFIX = 'tw_api_key_';

/**
 * The user's own keys for providers of language models, one for each. They are here in memory; what outlives the page
 * lies in the vault. No key ever reaches the log, the store or the readable storage.
 */
export class ApiKeyStore {
  private readonly keys = new Map<string, string>();
  /** What is known of keys that end with this page: nothing of them is written anywhere. */
  private readonly ofPage = new Map<string, ApiKeyMeta>();
  private loading?: Promise<void>;
  /** Counts what this page has changed in the vault. */
  private changes = 0;

  constructor(private readonly vault: KeyVault) {}

  /**
   * Brings back the keys that outlived the last page, and from then on follows what other windows do with them.
   * Without them the gateway uses its own.
   */
  load(): Promise<void> {
    if (!this.loading) {
      this.loading = this.readVault();
      browserStorage.watch(META_ENTRY, () => {
        this.dropUnlisted();
        this.loading = this.readVault();
      });
    }
    return this.loading;
  }

  getApiKey(providerId: string): string | undefined {
    return this.keys.get(providerId);
  }

  getApiKeyForModel(modelType: string): string | undefined {
    return this.getApiKey(providerOfModel(modelType));
  }

  getAllSavedKeys(): SavedKeyInfo[] {
    return Object.entries({ ...this.readMeta(), ...Object.fromEntries(this.ofPage) }).map(([id, meta]) => ({
      ...meta,
      providerId: id,
      providerName: findProvider(id)?.name ?? id,
      hasKey: this.keys.has(id),
    }));
  }

  /** False when the key could not be kept; the one before then stays. */
  async saveApiKey(
    providerId: string,
    key: string,
    storageOption: ApiKeyStorageOption = 'session',
    nickname = '',
  ): Promise<boolean> {
    if (!key || !providerId) {
      logError('API 키 또는 제공자 ID가 없습니다.');
      return false;
    }
    const meta: ApiKeyMeta = {
      storageOption,
      nickname: nickname || findProvider(providerId)?.name || providerId,
      savedAt: new Date().toISOString(),
      maskedKey: maskApiKey(key),
    };
    const name = NAME_PREFIX + providerId;
    const isOfPage = storageOption === 'browser';
    const isPermanent = storageOption === 'permanent';
    const record = { name, key, savedAt: meta.savedAt, nickname: meta.nickname, isPermanent };
    if (!(await this.change([name], isOfPage ? undefined : record))) {
      logError('API 키 저장 실패:', providerId);
      return false;
    }
    this.forget(providerId);
    this.keys.set(providerId, key);
    if (isOfPage) this.ofPage.set(providerId, meta);
    else this.writeMeta({ ...this.readMeta(), [providerId]: meta });
    logInfo(`API 키 저장 완료: ${providerId} (${storageOption})`);
    return true;
  }

  async deleteApiKey(providerId: string): Promise<boolean> {
    const isDone = await this.change([NAME_PREFIX + providerId]);
    if (isDone) {
      this.forget(providerId);
      logInfo(`API 키 삭제 완료: ${providerId}`);
    } else logError('API 키 삭제 실패:', providerId);
    return isDone;
  }

  async clearAllApiKeys(): Promise<void> {
    // At once: the next question may come before the vault has answered.
    this.keys.clear();
    this.ofPage.clear();
    this.writeMeta({});
    if (await this.change('all')) logInfo('모든 API 키가 삭제되었습니다.');
  }

  /** Forgets keys that another window has deleted, at once: they must not be spent. */
  private dropUnlisted(): void {
    const meta = this.readMeta();
    for (const id of this.keys.keys()) if (!meta[id] && !this.ofPage.has(id)) this.keys.delete(id);
  }

  private async readVault(): Promise<void> {
    try {
      const { changes } = this;
      const keys = await this.vault.load();
      if (changes !== this.changes) return await this.readVault();
      const meta = this.readMeta();
      const listed = new Map<string, string>();
      for (const { name, key, savedAt } of keys) {
        const providerId = name.slice(NAME_PREFIX.length);
        // A key that isn't in the list was deleted while this vault was out of reach. It must not be spent.
        if (meta[providerId]?.savedAt === savedAt) listed.set(providerId, key);
      }
      for (const id of new Set([...this.keys.keys(), ...listed.keys()])) {
        if (this.ofPage.has(id)) continue;
        const key = listed.get(id);
        if (key) this.keys.set(id, key);
        else this.keys.delete(id);
      }
    } catch (error) {
      logError('API 키 로드 실패:', error);
    }
  }

  private async change(forget: string[] | 'all', keep?: SavedApiKey): Promise<boolean> {
    await this.load();
    const isDone = await this.vault.change({ forget, keep });
    this.changes++;
    return isDone;
  }

  private forget(providerId: string): void {
    this.keys.delete(providerId);
    this.ofPage.delete(providerId);
    const { [providerId]: _, ...others } = this.readMeta();
    this.writeMeta(others);
  }

  private readMeta(): Record<string, ApiKeyMeta> {
    const stored = browserStorage.getRecord(META_ENTRY);
    if (!isRecord(stored)) return {};
    return Object.fromEntries(Object.entries(stored).filter(([, meta]) => isRecord(meta))) as Record<
      string,
      ApiKeyMeta
    >;
  }

  private writeMeta(meta: Record<string, ApiKeyMeta>): void {
    browserStorage.setRecord(META_ENTRY, meta);
  }
}

export const apiKeyStore = new ApiKeyStore(openKeyVault());

forgetBetweenUsers('API keys', () => apiKeyStore.clearAllApiKeys());
nameKept('API 키', async () => {
  await apiKeyStore.load();
  return apiKeyStore.getAllSavedKeys().some(({ hasKey }) => hasKey);
});
