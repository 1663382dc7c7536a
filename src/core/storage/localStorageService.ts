import { downloadFile } from '@/core/host/saveFile';
import { logError, logWarn } from '@/core/support/logging';
import type { ModelRecord } from '@/model/records/model';
import type { Viewport } from '@/model/records/nodes';
import { readModel } from '@/model/records/readModel';
import { KeyValueDatabase, type KeyValueStore } from './keyValueStore';

/** Where a model was last looked at. */
export interface ViewportRecord extends Viewport {
  /** ISO time of the write. */
  updatedAt: string;
}

type Diagram = Pick<ModelRecord, 'nodes' | 'edges' | 'attrs' | 'exclusiveGroups' | 'subtypeGroups'>;

/** A model as the library on this machine keeps it. */
export interface LocalModelRecord extends Diagram {
  mdlrmdlId: string;
  modelNm: string;
  modelDc: string;
  /** "100" at first, one more with every update. */
  dgrmVerNo: string;
  userId: string;
  createdAt: string;
  updatedAt: string;
  hasPreview: boolean;
  importedFrom?: string;
}

export type LocalModelSummary = Pick<
  LocalModelRecord,
  'mdlrmdlId' | 'modelNm' | 'modelDc' | 'dgrmVerNo' | 'createdAt' | 'updatedAt' | 'hasPreview'
>;

interface ModelPreviewRecord {
  /** A data URL. */
  imageData: string;
  updatedAt: string;
}

interface SavedVersion {
  mdlrmdlId: string;
  dgrmVerNo: string;
  message: string;
}

export type ServiceAnswer<More = object> = ({ success: true } & More) | { success: false; message: string };

/** What a caller knows of a model: a record of the workspace, or one of this library. */
export type SavedModel = Partial<ModelRecord> & { modelNm?: string; modelDc?: string };

const VERSION = '1.0.0';
const FIRST_VERSION = 100;
const LOCAL_USER = 'local';

const now = (): string => new Date().toISOString();
const newId = (): string => `local_${crypto.randomUUID()}`;
const viewportKey = (modelKey: string): string => `viewport_${modelKey}`;

const diagramOf = (model: Partial<Diagram>): Diagram => ({
  nodes: model.nodes ?? [],
  edges: model.edges ?? [],
  attrs: model.attrs ?? [],
  exclusiveGroups: model.exclusiveGroups ?? [],
  subtypeGroups: model.subtypeGroups ?? [],
});

/** A record for a model first stored now. */
const newRecord = (model: SavedModel, mdlrmdlId: string): LocalModelRecord => ({
  ...diagramOf(model),
  mdlrmdlId,
  modelNm: model.modelName || model.modelNm || '',
  modelDc: model.modelDescription || model.modelDc || '',
  dgrmVerNo: String(FIRST_VERSION),
  userId: LOCAL_USER,
  createdAt: now(),
  updatedAt: now(),
  hasPreview: false,
});

/** The library of models on this machine, and small things remembered for each model. */
export class LocalStorageService {
  private initialized = false;
  private readonly models: KeyValueStore;
  private readonly images: KeyValueStore;
  private readonly metadata: KeyValueStore;

  constructor(database = new KeyValueDatabase('Kestrova', ['models', 'images', 'metadata'])) {
    this.models = database.store('models');
    this.images = database.store('images');
    this.metadata = database.store('metadata');
  }

  private async initialize(): Promise<void> {
    if (this.initialized) return;
    if ((await this.metadata.get('version')) === undefined) {
      await this.metadata.set('version', VERSION);
      await this.metadata.set('createdAt', now());
    }
    this.initialized = true;
  }

  /** Does what a caller asked for and answers with what came of it, or with the reason why nothing did. */
  private async answer<More extends object>(
    operation: string,
    work: () => Promise<More>,
    fallback = '',
  ): Promise<ServiceAnswer<More>> {
    try {
      await this.initialize();
      return { success: true, ...(await work()) };
    } catch (error) {
      this.log(operation, error);
      const text = error instanceof Error ? error.message : String(error);
      return { success: false, message: text || fallback };
    }
  }

  /** What is stored; null when that is nothing, or can't be read. */
  private async recall<Value>(operation: string, store: KeyValueStore, key: string): Promise<Value | null> {
    try {
      await this.initialize();
      return ((await store.get(key)) as Value | undefined) ?? null;
    } catch (error) {
      this.log(operation, error);
      return null;
    }
  }

  private log(operation: string, error: unknown): void {
    logError(`LocalStorageService.${operation} 오류:`, error);
  }

  private async find(modelId: string): Promise<LocalModelRecord | undefined> {
    await this.initialize();
    return (await this.models.get(modelId)) as LocalModelRecord | undefined;
  }

  async setViewport(modelKey: string, viewport: Viewport | undefined): Promise<ServiceAnswer> {
    if (!modelKey || !viewport) return { success: false, message: '모델 ID와 뷰포트 정보가 필요합니다.' };
    return this.answer('setViewport', async () => {
      const { x, y, zoom } = viewport;
      await this.metadata.set(viewportKey(modelKey), { x, y, zoom, updatedAt: now() });
      return {};
    });
  }

  async getViewport(modelKey: string): Promise<ViewportRecord | null> {
    return modelKey ? this.recall('getViewport', this.metadata, viewportKey(modelKey)) : null;
  }

  async clearViewport(modelKey: string): Promise<ServiceAnswer> {
    if (!modelKey) return { success: false, message: '모델 ID가 필요합니다.' };
    return this.answer('clearViewport', async () => {
      await this.metadata.delete(viewportKey(modelKey));
      return {};
    });
  }

  /** All models, or those of one user and of nobody in particular; the newest first. */
  async getModels(userId?: string): Promise<LocalModelSummary[]> {
    await this.initialize();
    const models = (await this.models.entries()).map(([, model]) => model as LocalModelRecord);
    return models
      .filter((model) => !userId || model.userId === userId || model.userId === LOCAL_USER)
      .map(({ mdlrmdlId, modelNm, modelDc, dgrmVerNo, createdAt, updatedAt, hasPreview }) => ({
        mdlrmdlId,
        modelNm,
        modelDc: modelDc || '',
        dgrmVerNo: dgrmVerNo || String(FIRST_VERSION),
        createdAt,
        updatedAt,
        hasPreview: !!hasPreview,
      }))
      .sort((a, b) => b.updatedAt.localeCompare(a.updatedAt));
  }

  saveModel(model: SavedModel, userId = ''): Promise<ServiceAnswer<SavedVersion>> {
    const save = async () => {
      const mdlrmdlId = model.mdlrmdlId || newId();
      const stored = await this.find(mdlrmdlId);
      const version = stored ? (Number.parseInt(stored.dgrmVerNo, 10) || FIRST_VERSION) + 1 : FIRST_VERSION;
      const dgrmVerNo = String(version);
      await this.models.set(mdlrmdlId, {
        ...newRecord(model, mdlrmdlId),
        dgrmVerNo,
        userId: userId || LOCAL_USER,
        createdAt: stored?.createdAt ?? now(),
        hasPreview: stored?.hasPreview ?? false,
      } satisfies LocalModelRecord);
      const message = model.mdlrmdlId ? '모델이 업데이트되었습니다.' : '새 모델이 저장되었습니다.';
      return { mdlrmdlId, dgrmVerNo, message };
    };
    return this.answer('saveModel', save, '모델 저장에 실패했습니다.');
  }

  async openModel(modelId: string) {
    const model = await this.find(modelId);
    if (!model) throw new Error('모델을 찾을 수 없습니다.');
    const { mdlrmdlId, modelNm, modelDc, dgrmVerNo, createdAt, updatedAt } = model;
    return {
      ...diagramOf(model),
      mdlrmdlId,
      modelNm,
      modelDc,
      dgrmVerNo,
      createdAt,
      updatedAt,
      openMethod: '로컬열기',
    };
  }

  deleteModel(modelId: string): Promise<ServiceAnswer<{ message: string }>> {
    const remove = async () => {
      await this.models.delete(modelId);
      await this.images.delete(modelId);
      return { message: '모델이 삭제되었습니다.' };
    };
    return this.answer('deleteModel', remove, '모델 삭제에 실패했습니다.');
  }

  cloneModel(
    modelId: string,
    userId = '',
    name = '',
  ): Promise<ServiceAnswer<{ mdlrmdlId: string; message: string }>> {
    const clone = async () => {
      const source = await this.find(modelId);
      if (!source) throw new Error('원본 모델을 찾을 수 없습니다.');
      const mdlrmdlId = newId();
      const preview = await this.images.get(modelId);
      if (preview) await this.images.set(mdlrmdlId, preview);
      await this.models.set(mdlrmdlId, {
        ...source,
        mdlrmdlId,
        modelNm: name || `${source.modelNm}_복사본`,
        dgrmVerNo: String(FIRST_VERSION),
        userId: userId || LOCAL_USER,
        createdAt: now(),
        updatedAt: now(),
        hasPreview: !!preview,
      } satisfies LocalModelRecord);
      return { mdlrmdlId, message: '모델이 복제되었습니다.' };
    };
    return this.answer('cloneModel', clone, '모델 복제에 실패했습니다.');
  }

  saveModelImage(modelId: string, imageData: string): Promise<ServiceAnswer<{ message: string }>> {
    const save = async () => {
      const model = await this.find(modelId);
      await this.images.set(modelId, { imageData, updatedAt: now() } satisfies ModelPreviewRecord);
      if (model) await this.models.set(modelId, { ...model, hasPreview: true });
      return { message: '이미지가 저장되었습니다.' };
    };
    return this.answer('saveModelImage', save, '이미지 저장에 실패했습니다.');
  }

  async getModelImage(modelId: string): Promise<{ imageUrl: string; updatedAt: string } | null> {
    const image = await this.recall<ModelPreviewRecord>('getModelImage', this.images, modelId);
    return image && { imageUrl: image.imageData, updatedAt: image.updatedAt };
  }

  async importFromFile(file: File): Promise<LocalModelRecord & { openMethod: string }> {
    let text: string;
    try {
      text = await file.text();
    } catch (cause) {
      throw new Error('파일을 읽을 수 없습니다.', { cause });
    }
    try {
      const given = JSON.parse(text) as SavedModel;
      const record: LocalModelRecord = {
        ...newRecord({ ...given, ...diagramOf(readModel({ ...given, modelName: '-' }) ?? {}) }, newId()),
        modelNm: given.modelNm || given.modelName || file.name.replace('.json', ''),
        importedFrom: file.name,
      };
      await this.initialize();
      await this.models.set(record.mdlrmdlId, record);
      return { ...record, openMethod: '파일가져오기' };
    } catch (cause) {
      throw new Error('파일 형식이 올바르지 않습니다.', { cause });
    }
  }

  async exportToFile(model: SavedModel, fileName = ''): Promise<ServiceAnswer<{ message: string }>> {
    const { nodes, edges, attrs } = model;
    const modelNm = model.modelName || model.modelNm;
    const modelDc = model.modelDescription || model.modelDc;
    const origin = { version: '1.0', exportedAt: now(), source: 'local' };
    const text = JSON.stringify({ ...origin, modelNm, modelDc, nodes, edges, attrs }, null, 2);
    const name = fileName || (modelNm ? `${modelNm}.json` : 'model.json');
    downloadFile(new Blob([text], { type: 'application/json' }), name);
    return { success: true, message: '파일이 내보내기되었습니다.' };
  }

  /** Deletes all models and pictures; what is remembered of them stays. */
  clearAll(): Promise<ServiceAnswer<{ message: string }>> {
    return this.answer('clearAll', async () => {
      await Promise.all([this.models.clear(), this.images.clear()]);
      return { message: '모든 데이터가 삭제되었습니다.' };
    });
  }

  async getModelCount(): Promise<number> {
    await this.initialize();
    return (await this.models.entries()).length;
  }

  setLastOpenedModelId(modelId: string): Promise<ServiceAnswer> {
    return this.answer('setLastOpenedModelId', async () => {
      await this.metadata.set('lastOpenedModelId', modelId);
      await this.metadata.set('lastOpenedAt', now());
      return {};
    });
  }

  getLastOpenedModelId(): Promise<string | null> {
    return this.recall('getLastOpenedModelId', this.metadata, 'lastOpenedModelId');
  }

  clearLastOpenedModelId(): Promise<ServiceAnswer> {
    return this.answer('clearLastOpenedModelId', async () => {
      await this.metadata.delete('lastOpenedModelId');
      await this.metadata.delete('lastOpenedAt');
      return {};
    });
  }

  getStorageType = (): 'local' => 'local';

  async isAvailable(): Promise<boolean> {
    try {
      await this.metadata.set('_test', 'test');
      await this.metadata.delete('_test');
      return true;
    } catch (error) {
      logWarn('LocalStorageService.isAvailable', error);
      return false;
    }
  }

  /** Room on this machine in bytes, as far as the browser tells. */
  async getStorageInfo(): Promise<{
    used: number;
    total: number;
    available: number;
    type: string;
    note?: string;
  }> {
    const type = 'local';
    const unknown = { used: 0, total: 0, available: 0, type };
    try {
      const { usage = 0, quota = 0 } = await navigator.storage.estimate();
      if (quota === 0) return { ...unknown, note: '저장 공간 정보를 알 수 없습니다.' };
      return { used: usage, total: quota, available: quota - usage, type };
    } catch (error) {
      return { ...unknown, note: error instanceof Error ? error.message : String(error) };
    }
  }
}

export const localStorageService = new LocalStorageService();
