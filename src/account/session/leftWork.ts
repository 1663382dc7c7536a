import { isSameWork } from '@/core/history/isSameWork';
import { listModels, store } from '@/core/state/store';
import { forgetBetweenUsers } from '@/core/storage/forgetUser';
import type { ModelRecord } from '@/model/records/model';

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
/** The dictionaries and analyses of that moment. */
let foundRecords: unknown[] = [];

/** Another user comes: nobody is asked about the work of this one. */
export function dropLeftWork(): void {
  left = undefined;
  takenUp = [];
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
  foundRecords = openRecords();
  return true;
}

function openRecords(): unknown[] {
  const { daExtension, standardDictionary } = store.getState().base;
  return [daExtension, standardDictionary];
}

/** Whether this window, which keeps nothing, may hold dictionaries or analyses of its own. */
export const hasOwnRecords = (): boolean =>
  !!found && openRecords().some((records, index) => records !== foundRecords[index]);

/** Whether the window that keeps the models has this one as it is here. */
export const isAsFound = (model: ModelRecord): boolean =>
  !!found?.some((before) => before.key === model.key && isSameWork(before, model));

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

/** What this user has left in this window. */
export const leftWorkOf = (userId: string): LeftWork | undefined =>
  left?.userId === userId ? left : undefined;

/** To be called when what was left is open again. */
export function takeUpWork(): void {
  takenUp = left?.models ?? [];
  left = undefined;
}
