/*
 * Keeps models, preview pictures and small metadata in three stores of one database and answers
 * the callers in plain records. Changes go through `change`, which lines them up under a lock and
 * turns failures into refusals; reads go through `read`, which throws, or `getIfReadable`, which
 * logs and goes on with nothing. These three first await `initialize`. Saving and copying rebuild
 * a record from the stored one, so they depend on that lock.
 */
import { downloadFile } from '@/core/host/saveFile';
import { logError, logWarn } from '@/core/support/logging';
import { isRecord } from '@/core/support/nested';
import { textOrNumber } from '@/core/support/textOrNumber';
import { messageOf, UserError } from '@/core/support/UserError';
import type { Viewport } from '@/model/records/nodes';
import { type KeyValueStore, libraryDB } from './keyValueStore';
import {
  diagramOf,
  FIRST_VERSION,
  fieldsOf,
  LOCAL_USER,
  type LocalModelRecord,
  type LocalModelSummary,
  type ModelPreviewRecord,
  type ModelToKeep,
  newModelFields,
  readDiagram,
  readLibraryFile,
  readSummary,
  readViewportRecord,
  type ViewportRecord,
} from './libraryRecords';

type Refusal = { success: false; message: string };
/**
 * Check `success` first: it decides whether the other fields or a reason are there.
 */
type Answer<More = object> = ({ success: true } & More) | Refusal;

const now = (): string => new Date().toISOString();
const newId = (): string => `local_${crypto.randomUUID()}`;
/**
 * Viewports share the metadata store with the version and the last opened model; the prefix keeps
 * their keys apart.
 */
const viewportKey = (modelKey: string): string => `viewport_${modelKey}`;

const logFailure = (operation: string, error: unknown) =>
  logError(`LocalStorageService.${operation} 오류:`, error);

/**
 * The message of the error comes first, then the fallback, then the error as text. An error '디스크
 * 오류' is shown as it is, while a `DOMException` with an empty message gives the fallback.
 */
function refuse(operation: string, error: unknown, fallback = ''): Refusal {
  logFailure(operation, error);
  return { success: false, message: (error instanceof Error && error.message) || fallback || String(error) };
}

/**
 * The library of models on this machine, with their pictures and the places where they were last looked at. When it
 * can't be opened, its operations throw, also those that answer other failures.
 */
export class LocalStorageService {
  /**
   * Holds for this instance only; another service or window checks the metadata itself.
   */
  private isInitialized = false;
  private readonly models: KeyValueStore;
  private readonly images: KeyValueStore;
  private readonly metadata: KeyValueStore;

  constructor(database = libraryDB) {
    this.models = database.store('models');
    this.images = database.store('images');
    this.metadata = database.store('metadata');
  }

  setViewport(modelKey: string, viewport: Viewport | undefined): Promise<Answer> {
    return this.change('setViewport', async () => {
      if (!modelKey || !viewport) return { success: false, message: '모델 ID와 뷰포트 정보가 필요합니다.' };
      // Only these three are taken over, whatever else the given object carries.
      const { x, y, zoom } = viewport;
      await this.metadata.set(viewportKey(modelKey), { x, y, zoom, updatedAt: now() });
      return { success: true };
    });
  }

  async getViewport(modelKey: string): Promise<ViewportRecord | null> {
    return readViewportRecord(await this.getIfReadable('getViewport', this.metadata, viewportKey(modelKey)));
  }

  clearViewport(modelKey: string): Promise<Answer> {
    return this.change('clearViewport', async () => {
      if (!modelKey) return { success: false, message: '모델 ID가 필요합니다.' };
      await this.metadata.delete(viewportKey(modelKey));
      return { success: true };
    });
  }

  /** All models, or those of one user and of nobody in particular; the newest first. */
  getModels(userId?: string): Promise<LocalModelSummary[]> {
    // Without a user, or with an empty one, every owner passes.
    const isListed = (owner: unknown) => !userId || owner === userId || owner === LOCAL_USER;
    return this.read('getModels', async () => {
      // One by one, since a model that can't be read would hide all others.
      const read = async (id: string) => {
        // What can't be read, is no record or belongs to someone else becomes an empty list, which
        // `flat` drops below.
        const stored = await this.getIfReadable('getModels', this.models, id);
        return isRecord(stored) && isListed(stored.userId) ? [readSummary(id, stored)] : [];
      };
      const listed = await Promise.all((await this.models.keys()).map(read));
      // ISO times in UTC have the same form, so comparing them as text puts them in order of time.
      return listed.flat().sort((a, b) => b.updatedAt.localeCompare(a.updatedAt));
    });
  }

  /**
   * Writes the whole record anew under its id. Version, first day and picture flag are taken from
   * the stored one, if there is one.
   */
  saveModel(model: ModelToKeep, userId?: string) {
    const save = async () => {
      const mdlrmdlId = model.mdlrmdlId || newId();
      // The later entries win: the new id, owner and dates replace those in the diagram part, and
      // `modelName` goes before `modelNm`.
      const record: LocalModelRecord = {
        ...diagramOf(model),
        ...newModelFields(mdlrmdlId, userId, now()),
        modelNm: model.modelName || model.modelNm || '',
        modelDc: model.modelDescription || model.modelDc || '',
      };
      const stored = await this.models.get(mdlrmdlId);
      if (stored) {
        const { dgrmVerNo, createdAt, hasPreview } = readSummary(mdlrmdlId, stored);
        // A stored '101' becomes '102'. A version that gives no number, or 0, counts as the first
        // one.
        record.dgrmVerNo = String((Number.parseInt(dgrmVerNo, 10) || FIRST_VERSION) + 1);
        record.createdAt = createdAt || record.createdAt;
        // The picture lies in another store and isn't touched by the save, so the flag has to be
        // carried over.
        record.hasPreview = hasPreview;
      }
      await this.models.set(mdlrmdlId, record);
      const message = model.mdlrmdlId ? '모델이 업데이트되었습니다.' : '새 모델이 저장되었습니다.';
      return { success: true, mdlrmdlId, dgrmVerNo: record.dgrmVerNo, message } as const;
    };
    return this.change('saveModel', save, '모델 저장에 실패했습니다.');
  }

  openModel(modelId: string) {
    return this.read('openModel', async () => {
      const stored = await this.models.get(modelId);
      // Thrown inside the work, so a missing model is logged and reaches the caller like a failed
      // read.
      if (!isRecord(stored)) throw new UserError('모델을 찾을 수 없습니다.');
      const { hasPreview: _hasPreview, ...summary } = readSummary(modelId, stored);
      return { ...summary, ...readDiagram(stored), openMethod: '로컬열기' };
    });
  }

  /** Deletes a model and its picture. The place where it was last looked at stays. */
  deleteModel(modelId: string) {
    const remove = async () => {
      await this.models.delete(modelId);
      await this.images.delete(modelId);
      return { success: true, message: '모델이 삭제되었습니다.' } as const;
    };
    return this.change('deleteModel', remove, '모델 삭제에 실패했습니다.');
  }

  /**
   * Copies the stored record with all its fields under a new id. Without a name, '판매' becomes
   * '판매_복사본'.
   */
  cloneModel(modelId: string, userId?: string, name?: string) {
    const clone = async (): Promise<Answer<{ mdlrmdlId: string; message: string }>> => {
      const source = await this.models.get(modelId);
      if (!isRecord(source)) return { success: false, message: '원본 모델을 찾을 수 없습니다.' };
      const mdlrmdlId = newId();
      // The picture first: a copy that fails must not stand in the list.
      const preview = await this.images.get(modelId);
      if (preview) await this.images.set(mdlrmdlId, preview);
      // The new fields must follow the source: the other way round the copy would keep the id,
      // owner, dates and version of the original.
      await this.models.set(mdlrmdlId, {
        ...source,
        ...newModelFields(mdlrmdlId, userId, now()),
        modelNm: name || `${textOrNumber(source.modelNm)}_복사본`,
        hasPreview: !!preview,
      });
      return { success: true, mdlrmdlId, message: '모델이 복제되었습니다.' };
    };
    return this.change('cloneModel', clone, '모델 복제에 실패했습니다.');
  }

  saveModelImage(modelId: string, imageData: string) {
    const save = async () => {
      await this.images.set(modelId, { imageData, updatedAt: now() } satisfies ModelPreviewRecord);
      const stored = await this.models.get(modelId);
      // The flag is set only on a model that exists; the picture is stored either way. The date of
      // the model stays, so a new picture doesn't move it up the list.
      if (isRecord(stored)) await this.models.set(modelId, { ...stored, hasPreview: true });
      return { success: true, message: '이미지가 저장되었습니다.' } as const;
    };
    return this.change('saveModelImage', save, '이미지 저장에 실패했습니다.');
  }

  async getModelImage(modelId: string): Promise<{ imageUrl: string; updatedAt: string } | null> {
    const { imageData, updatedAt } = fieldsOf(
      await this.getIfReadable('getModelImage', this.images, modelId),
    );
    // No picture and one that can't be read both give null.
    return typeof imageData === 'string' ? { imageUrl: imageData, updatedAt: textOrNumber(updatedAt) } : null;
  }

  async importFromFile(file: File): Promise<LocalModelRecord & { openMethod: string }> {
    // Caught on its own, so that an unreadable file gets another message than one with unusable
    // content.
    const text = await file.text().catch((cause: unknown) => {
      throw new UserError('파일을 읽을 수 없습니다.', { cause });
    });
    try {
      // The new fields come last: an id in the file gives way to a new one, and the import
      // replaces no stored model.
      const record = { ...readLibraryFile(text, file.name), ...newModelFields(newId(), LOCAL_USER, now()) };
      await this.models.set(record.mdlrmdlId, record);
      return { ...record, openMethod: '파일가져오기' };
    } catch (cause) {
      throw new UserError('파일 형식이 올바르지 않습니다.', { cause });
    }
  }

  /**
   * Works on the given model alone and touches no store, so it also serves when the library can't
   * be opened.
   */
  async exportToFile(model: ModelToKeep, fileName?: string): Promise<Answer<{ message: string }>> {
    try {
      const { nodes, edges, attrs } = model;
      const modelNm = model.modelName || model.modelNm;
      const modelDc = model.modelDescription || model.modelDc;
      const origin = { version: '1.0', exportedAt: now(), source: 'local' };
      // Undefined fields are left out by `JSON.stringify`: an empty model gives a file with just
      // the origin.
      const text = JSON.stringify({ ...origin, modelNm, modelDc, nodes, edges, attrs }, null, 2);
      downloadFile(new Blob([text], { type: 'application/json' }), fileName || `${modelNm || 'model'}.json`);
      return { success: true, message: '파일이 내보내기되었습니다.' };
    } catch (error) {
      return refuse('exportToFile', error);
    }
  }

  /** Deletes all models and pictures; what is remembered of them stays. */
  clearAll() {
    return this.change('clearAll', async () => {
      await Promise.all([this.models.clear(), this.images.clear()]);
      return { success: true, message: '모든 데이터가 삭제되었습니다.' } as const;
    });
  }

  getModelCount(): Promise<number> {
    return this.read('getModelCount', async () => (await this.models.keys()).length);
  }

  setLastOpenedModelId(modelId: string): Promise<Answer> {
    return this.change('setLastOpenedModelId', () =>
      this.writeMetadata({ lastOpenedModelId: modelId, lastOpenedAt: now() }),
    );
  }

  async getLastOpenedModelId(): Promise<string | null> {
    return (
      textOrNumber(await this.getIfReadable('getLastOpenedModelId', this.metadata, 'lastOpenedModelId')) ||
      null
    );
  }

  clearLastOpenedModelId(): Promise<Answer> {
    // Both keys go together, as undefined values delete in `writeMetadata`.
    return this.change('clearLastOpenedModelId', () =>
      this.writeMetadata({ lastOpenedModelId: undefined, lastOpenedAt: undefined }),
    );
  }

  getStorageType(): 'local' {
    return 'local';
  }

  async isAvailable(): Promise<boolean> {
    try {
      // Tries a real write, past `initialize` and its exception, so the answer to a library that
      // doesn't open is false.
      await this.metadata.set('_test', 'test');
      await this.metadata.delete('_test');
      return true;
    } catch (error) {
      logWarn('LocalStorageService.isAvailable 오류:', error);
      return false;
    }
  }

  /** Room on this machine in bytes, as far as the browser tells. */
  async getStorageInfo() {
    const nothing = { used: 0, total: 0, available: 0, type: this.getStorageType() };
    try {
      // Where the browser lacks the storage manager or its estimate, this ends in an empty object
      // and the note below. A usage of 3 and a quota of 10 leave 7.
      const { usage = 0, quota } = (await navigator.storage?.estimate?.()) ?? {};
      if (quota === undefined) return { ...nothing, note: '저장 공간 정보를 알 수 없습니다.' };
      return { ...nothing, used: usage, total: quota, available: quota - usage };
    } catch (error) {
      logFailure('getStorageInfo', error);
      return { ...nothing, error: messageOf(error) };
    }
  }

  private async initialize(): Promise<void> {
    if (this.isInitialized) return;
    try {
      // A stored version means that the creation date is there too, since both are written
      // together; it must not be overwritten.
      if (!(await this.metadata.get('version')))
        await this.writeMetadata({ version: '1.0.0', createdAt: now() });
      // Set only after success, so the next call tries again after a failure.
      this.isInitialized = true;
    } catch (error) {
      logError('LocalStorageService 초기화 오류:', error);
      throw error;
    }
  }

  /** Writes all of these or none; what is undefined goes. */
  private async writeMetadata(values: Record<string, string | undefined>): Promise<Answer> {
    await this.metadata.setAll(Object.entries(values));
    return { success: true };
  }

  /**
   * Makes a change once those before it are done, in every window: one that reads a model and writes it back would undo
   * another that came between. Its failure is an answer.
   */
  private change<Result>(operation: string, work: () => Promise<Result>, fallback?: string) {
    // The lock is held until the returned promise settles. Work that called another method built
    // on `change` and awaited it would wait for itself forever; that is why the works call the
    // stores and `writeMetadata` directly.
    return navigator.locks.request('library', async (): Promise<Result | Refusal> => {
      // Stands outside the `catch` below, so a library that can't be opened rejects and is no
      // refusal.
      await this.initialize();
      return work().catch((error: unknown) => refuse(operation, error, fallback));
    });
  }

  /** Reads what the caller can't do without: he gets the failure. */
  private async read<Result>(operation: string, work: () => Promise<Result>): Promise<Result> {
    await this.initialize();
    return work().catch((error: unknown) => {
      logFailure(operation, error);
      throw error;
    });
  }

  /**
   * For reads whose caller can go on without the value: a failure is logged and looks like a
   * missing entry. A failed initialization still throws.
   */
  private async getIfReadable(operation: string, store: KeyValueStore, key: string): Promise<unknown> {
    await this.initialize();
    return store.get(key).catch((error: unknown) => logFailure(operation, error));
  }
}

export const localStorageService = new LocalStorageService();
