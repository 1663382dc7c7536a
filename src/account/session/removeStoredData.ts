import { forgetAllHistories } from '@/core/history/historyStorage';
import { stopSaving } from '@/core/state/store';
import { removeAllLocalData } from '@/core/storage/localData';

/** Removes everything stored on this machine, models included, and loads the page again. */
export const removeStoredData = (): Promise<void> =>
  removeAllLocalData(async () => {
    stopSaving();
    await forgetAllHistories();
  });
