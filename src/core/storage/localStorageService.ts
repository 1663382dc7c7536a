import type { Viewport } from '@/model/records/nodes';
import { KeyValueDatabase, type KeyValueStore } from './keyValueStore';

/** Where a model was last looked at. */
export interface ViewportRecord extends Viewport {
  /** ISO time of the write. */
  updatedAt: string;
}

export type ServiceAnswer = { success: true } | { success: false; message: string };

const messageOf = (error: unknown): string => (error instanceof Error ? error.message : String(error));

const VERSION = '1.0.0';
const keyOf = (modelKey: string): string => `viewport_${modelKey}`;

/** Small things remembered for each model on this machine. */
export class LocalStorageService {
  private initialized = false;
  private readonly metadata: KeyValueStore;

  constructor(database = new KeyValueDatabase('Kestrova', ['models', 'images', 'metadata'])) {
    this.metadata = database.store('metadata');
  }

  private async initialize(): Promise<void> {
    if (this.initialized) return;
    if ((await this.metadata.get('version')) === undefined) {
      await this.metadata.set('version', VERSION);
      await this.metadata.set('createdAt', new Date().toISOString());
    }
    this.initialized = true;
  }

  async setViewport(modelKey: string, viewport: Viewport | undefined): Promise<ServiceAnswer> {
    if (!modelKey || !viewport) return { success: false, message: '모델 ID와 뷰포트 정보가 필요합니다.' };
    try {
      await this.initialize();
      const { x, y, zoom } = viewport;
      await this.metadata.set(keyOf(modelKey), { x, y, zoom, updatedAt: new Date().toISOString() });
      return { success: true };
    } catch (error) {
      console.error('LocalStorageService.setViewport 오류:', error);
      return { success: false, message: messageOf(error) };
    }
  }

  async getViewport(modelKey: string): Promise<ViewportRecord | null> {
    if (!modelKey) return null;
    try {
      await this.initialize();
      return ((await this.metadata.get(keyOf(modelKey))) as ViewportRecord | undefined) ?? null;
    } catch (error) {
      console.error('LocalStorageService.getViewport 오류:', error);
      return null;
    }
  }
}

export const localStorageService = new LocalStorageService();
