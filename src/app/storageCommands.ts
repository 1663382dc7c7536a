/*
 * `installStorageCommands` puts these functions on the global object, where the console finds them
 * by name. Two of them print their outcome and also return it.
 */
import { forgetHistories } from '@/core/history/historyStorage';
import { modelAutosave, persistor } from '@/core/state/store';
import { clearStorageData, getStorageUsage, removeAllLocalData } from '@/core/storage/localData';

/** For the page's console: look at what is stored on this machine, and clear it. */
const commands = {
  async __clearStorageData() {
    const isCleared = await clearStorageData();
    if (isCleared) {
      console.log('✅ 스토리지가 성공적으로 초기화되었습니다. 페이지를 새로고침해주세요.');
    }
    return isCleared;
  },
  async __getStorageUsage() {
    const usage = await getStorageUsage();
    if (usage) console.log('📊 스토리지 사용량:', `${usage.stateStoreMB} MB`, `${usage.keyValueMB} MB`);
    return usage;
  },
  __nukeAllUserData: () =>
    removeAllLocalData(async () => {
      // Whatever saves by itself is halted before the histories go, or a late save could write
      // back what is being removed.
      modelAutosave.stop();
      persistor.pause();
      await forgetHistories();
    }),
};

export const installStorageCommands = () => Object.assign(globalThis, commands);
