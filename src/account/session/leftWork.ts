import { isSameWork } from '@/core/history/isSameWork';
import { isChangedSince, recordMaps } from '@/core/state/daExtensionSlice';
import type { KeptName } from '@/core/state/keepers';
import { keepers, listModels, modelAutosave, store } from '@/core/state/store';
import { forgetBetweenUsers, listKept } from '@/core/storage/forgetUser';
import { modelDataDB } from '@/core/storage/modelDataDB';
import { owner } from '@/core/storage/owner';
import { isUnchangedSince } from '@/model/dictionary/standardDictionary';
import { isUnsaved, type ModelRecord } from '@/model/records/model';

interface LeftWork {
  userId: string;
  models: ModelRecord[];
  activeKey: string;
  /** These are all of the user's models: the stored ones are older, or another window's. */
  isWhole: boolean;
}

let left: LeftWork | undefined;
/** Work from before the last sign-in that is on no disk. */
let takenUp: ModelRecord[] = [];
/** The models as this window has found them, when another one keeps them. */
let found: ModelRecord[] | undefined;
/** When that was. */
let foundAt = '';

/** Another user comes, or this one leaves for good: nobody is asked about his work any more. */
export function dropLeftWork(): void {
  left = undefined;
  takenUp = [];
  found = undefined;
}

forgetBetweenUsers('left work', dropLeftWork);

/** Whether somebody was led out of work that is nowhere else. */
export const holdsWork = (): boolean => !!left && !left.models.every(isAsFound);

/** The browser asks before such work goes. */
const holdBack = (event: Event) => {
  if (holdsWork()) event.preventDefault();
};

/** Notes that another window keeps what is open now, but no later change. False when that was noted before. */
export function noteFound(): boolean {
  if (found) return false;
  found = listModels().filter((model) => !takenUp.includes(model));
  foundAt = new Date().toISOString();
  return true;
}

/**
 * What was done in this window to dictionaries and analyses that another one keeps, in the user's words. To look at them
 * changes their records as well.
 */
export function ownRecords(): string[] {
  if (!found) return [];
  const { daExtension, standardDictionary } = store.getState().base;
  /** They are read when they are first needed: until then the other window goes on with them. */
  const begunAt = (name: KeptName) => [foundAt, keepers.get(name)?.readAt ?? ''].sort()[1];
  const hasWords = Object.values(standardDictionary).some(
    (dictionary) => !isUnchangedSince(dictionary, begunAt('standardDictionary')),
  );
  const hasResults = recordMaps.some((map) =>
    Object.values(daExtension[map]).some((record) => isChangedSince(record, begunAt(map))),
  );
  return [...(hasWords ? ['이 창에서 바꾼 표준사전'] : []), ...(hasResults ? ['이 창의 분석 결과'] : [])];
}

/** Whether the window that keeps the models has this one as it is here. */
export const isAsFound = (model: ModelRecord): boolean =>
  !!found?.some((before) => before.key === model.key && isSameWork(before, model));

/** Whether there is work in this window that is on no disk. */
export function holdsUnsaved(): boolean {
  const open = modelDataDB.isReadOnly ? listModels() : modelAutosave.unsavedModels;
  const models = [...open, ...(left?.models ?? [])];
  return models.some((model) => isUnsaved(model) && !isAsFound(model)) || ownRecords().length > 0;
}

/**
 * Keeps models in memory until their user is back: not every window may write to the disk, and not every disk has
 * room.
 */
export function leaveWork(models: ModelRecord[], isWhole: boolean): void {
  const { auth, base } = store.getState();
  left = { userId: auth.user.userId, models, activeKey: base.common.modelInfo.key, isWhole };
  window.addEventListener('beforeunload', holdBack);
}

/** Whether somebody was led out of his work in this window, and finds it again. */
export const hasLeftWork = (): boolean => !!left;

/**
 * What there is on this machine of the last user's that the sign-in of another one deletes. His models are on the server
 * as well, unless they have changed; their names are nobody else's business.
 */
export async function listLastWork(): Promise<string[]> {
  if (!owner.get()) return [];
  const hasModels = left?.models.some(isUnsaved) || (await modelDataDB.mayHoldUnsaved());
  return [...(hasModels ? ['저장하지 않은 모델'] : []), ...(await listKept())];
}

/** What this user has left in this window. */
export const leftWorkOf = (userId: string): LeftWork | undefined =>
  left?.userId === userId ? left : undefined;

/** To be called when what was left is open again. */
export function takeUpWork(): void {
  takenUp = left?.models ?? [];
  left = undefined;
}
