import { store } from '@/core/state/store';
import { forgetBetweenUsers } from '@/core/storage/forgetUser';
import type { ModelRecord } from '@/model/records/model';

interface LeftWork {
  userId: string;
  models: ModelRecord[];
  activeKey: string;
}

let left: LeftWork | undefined;
forgetBetweenUsers('left work', () => {
  left = undefined;
});

/** Keeps the open models in memory: not every window may write to the disk, and not every disk has room. */
export function leaveWork(): void {
  const { multiModelData, modelInfo, modelDataRestored } = store.getState().base.common;
  const models = Object.values(multiModelData);
  if (!modelDataRestored || models.length === 0) return;
  left = { userId: store.getState().auth.user.userId, models, activeKey: modelInfo.key };
}

/** Whether somebody was led out of his work in this window, and it waits for him. */
export const hasLeftWork = (): boolean => !!left;

/** What this user has left in this window, for one time. */
export function takeUpWork(userId: string): LeftWork | undefined {
  const work = left?.userId === userId ? left : undefined;
  left = undefined;
  return work;
}
