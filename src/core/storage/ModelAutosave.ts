import { tellUser } from '@/core/bus/tellUser';
import { logError } from '@/core/support/logging';
import { whenLeaving } from '@/core/support/whenLeaving';
import { whenResting } from '@/core/support/whenResting';
import type { ModelRecord } from '@/model/records/model';
import type { ModelDatabase, SaveOptions } from './modelDataDB';

interface SavedState {
  auth: { user: { userId: string } };
  base: {
    common: {
      modelInfo: ModelRecord;
      multiModelData: Record<string, ModelRecord>;
      persistLoaded: boolean;
      modelDataRestored: boolean;
    };
  };
}

interface Store {
  getState(): SavedState;
  subscribe(listener: () => void): () => void;
}

/** Text that stands in an open field: what is saved has it already, the model only once the field closes. */
export interface Draft {
  modelKey: string;
  apply: (model: ModelRecord) => ModelRecord;
}

export const AUTOSAVE_DELAY_MS = 2000;
/** Somebody who never pauses has his work saved all the same. */
const LONGEST_DELAY_MS = 30_000;

/** Writes the open models two seconds after the last change of any of them, and at once when the page closes. */
export class ModelAutosave {
  private models: unknown;
  private active: unknown;
  private ownerId = '';
  private waitingSince: number | null = null;
  private callOff = () => {};
  private unwatch = () => {};
  /** Keys of models whose changes are on no disk, and of which the user was told. */
  private unsaved: string[] = [];
  private draft: Draft | undefined;
  private withoutUnanswered: Draft['apply'] | undefined;
  private newestSave = 0;
  private isSaving = false;

  constructor(
    private readonly store: Store,
    private readonly database: Pick<ModelDatabase, 'saveModels' | 'clearModels'>,
  ) {}

  start(): void {
    /** The browser asks whether to close a window whose work is not kept. */
    const holdBack = (event: Event) => {
      const { multiModelData } = this.store.getState().base.common;
      if (this.unsaved.some((key) => multiModelData[key])) event.preventDefault();
    };
    const unsubscribe = this.store.subscribe(() => this.noticeChange());
    const stopFlushing = whenLeaving(() => void this.flush());
    window.addEventListener('beforeunload', holdBack);
    this.unwatch = () => {
      unsubscribe();
      stopFlushing();
      window.removeEventListener('beforeunload', holdBack);
    };
  }

  /** Saves nothing any more. */
  stop(): void {
    this.unwatch();
    this.models = undefined;
    this.cancel();
  }

  /** Open models whose changes are on no disk, as far as the last save tells. */
  get unsavedModels(): ModelRecord[] {
    const { multiModelData } = this.store.getState().base.common;
    return this.unsaved.flatMap((key) => multiModelData[key] ?? []);
  }

  /** Saves now what waits to be saved, or is still on its way. */
  async flush(): Promise<void> {
    if (this.waitingSince === null && !this.isSaving) return;
    this.cancel();
    await this.save({ isClosing: true });
  }

  /** Saves what waits for a pause, which may be long in coming while several people work on a model. */
  async hurry(): Promise<void> {
    if (this.waitingSince === null) return;
    this.cancel();
    await this.save();
  }

  /** Drops a change that waits to be saved. */
  cancel(): void {
    this.callOff();
    this.waitingSince = null;
  }

  /** To be called when the user has closed all models: the next start finds none of them. */
  async closeAll(): Promise<void> {
    this.cancel();
    await this.save({ isClosing: true, areAllClosed: true });
  }

  /** Deletes everything that is stored: another user comes. */
  async forget(): Promise<void> {
    this.cancel();
    this.newestSave++;
    this.isSaving = false;
    this.unsaved = [];
    await this.database.clearModels();
  }

  /** `model` with what stands in an open field. */
  withDraft = (model: ModelRecord): ModelRecord =>
    this.draft?.modelKey === model.key ? this.draft.apply(model) : model;

  /** `model` as it may outlive the page: with what stands in an open field, and without what questions leave open. */
  toSave = (model: ModelRecord): ModelRecord => this.withDraft(this.withoutUnanswered?.(model) ?? model);

  /** Saves what stands in an open field as well. One field is open at a time; without a draft it has closed. */
  keepDraft(draft?: Draft): void {
    if (draft === this.draft) return;
    this.draft = draft;
    if (this.models) this.wait();
  }

  /** `withoutUnanswered` takes out of a model what questions leave open. */
  leaveOut(withoutUnanswered?: Draft['apply']): void {
    if (!withoutUnanswered && !this.withoutUnanswered) return;
    this.withoutUnanswered = withoutUnanswered;
    if (this.models) this.wait();
  }

  private noticeChange(): void {
    const { auth, base } = this.store.getState();
    const { modelInfo, multiModelData, persistLoaded, modelDataRestored } = base.common;
    if (!persistLoaded || !modelDataRestored) {
      // The models were emptied for another user, or have not come yet: neither is anyone's work.
      this.cancel();
      this.models = undefined;
      this.ownerId = '';
      return;
    }
    // A session that ends empties the user first; the models are still his.
    this.ownerId = auth.user.userId || this.ownerId;
    if (multiModelData === this.models && modelInfo === this.active) return;
    this.models = multiModelData;
    this.active = modelInfo;
    if (Object.keys(multiModelData).length > 0) this.wait();
  }

  private wait(): void {
    const now = Date.now();
    this.waitingSince ??= now;
    const longest = Math.max(0, this.waitingSince + LONGEST_DELAY_MS - now);
    const delay = Math.min(AUTOSAVE_DELAY_MS, longest);
    this.saveIn(delay, longest - delay);
  }

  private saveIn(delay: number, most?: number): void {
    this.callOff();
    this.callOff = whenResting(
      () => {
        this.cancel();
        void this.save();
      },
      delay,
      most,
    );
  }

  private async save(how: SaveOptions = {}): Promise<void> {
    const { modelInfo, multiModelData } = this.store.getState().base.common;
    const all = Object.values(multiModelData);
    const turn = ++this.newestSave;
    let unsaved = all;
    this.isSaving = true;
    try {
      const activeKey = modelInfo.key || modelInfo.mdlrmdlId;
      const models = all.map(this.toSave);
      unsaved = await this.database.saveModels(models, activeKey, { ownerId: this.ownerId, ...how });
    } catch (error) {
      logError('[ModelAutosave] 모델 저장 실패:', error);
    }
    // A newer save reports instead of this one.
    if (turn !== this.newestSave) return;
    this.isSaving = false;
    this.report(unsaved, all);
  }

  /** The change still waits: there may be room again, at the latest when the page closes. */
  private tryAgain(): void {
    this.waitingSince ??= Date.now();
    this.saveIn(LONGEST_DELAY_MS);
  }

  /** Tells the user once whose changes are not being kept, and again only after they were in between. */
  private report(unsaved: ModelRecord[], all: ModelRecord[]): void {
    const news = unsaved.filter((model) => !this.unsaved.includes(model.key));
    if (news.length > 0) {
      const names = news.map((model) => `"${model.modelName}"`).join(', ');
      const which = unsaved.length < all.length ? `${names} ` : '';
      const text = `${which}모델을 자동 저장하지 못했습니다. 파일로 내보내 보관해주세요.`;
      tellUser(text, 'warning');
    }
    this.unsaved = unsaved.map((model) => model.key);
    if (unsaved.length > 0) this.tryAgain();
  }
}
