/*
 * Puts a few functions on the global object, where they can be called by name from the browser's
 * console. They change or show the logging mode and measure or clear what is stored, and they
 * exist there only after `installConsoleCommands` has run.
 */
import { removeStoredData } from '@/account/session/removeStoredData';
import { commonActions } from '@/core/state/commonSlice';
import { store } from '@/core/state/store';
import { clearStorageData, getStorageUsage } from '@/core/storage/localData';
import { getLoggingMode, type LoggingMode } from '@/core/support/logging';

const MODE_NAMES: Record<LoggingMode, string> = { N: '출력없음', B: '기본 출력', V: '상세 출력' };

const describe = (mode: LoggingMode) => `${MODE_NAMES[mode]} (${mode})`;

/** For the page's console: how much it tells, and what is stored on this machine. */
const commands = {
  setLoggingMode(mode: LoggingMode) {
    // Nobody checks types in the console. `Object.hasOwn` also turns down inherited names such as
    // `toString`, which `in` would let through.
    if (!Object.hasOwn(MODE_NAMES, mode)) {
      console.error(`유효하지 않은 모드: ${mode}. 사용 가능: N(출력없음), B(기본), V(상세)`);
      return;
    }
    store.dispatch(commonActions.setUserLoggingMode(mode));
    console.log(`로깅 모드 변경: ${describe(mode)}`);
  },
  checkLoggingMode() {
    console.log(`현재 로깅 모드: ${describe(getLoggingMode())}`);
  },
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
  __nukeAllUserData: removeStoredData,
};

/**
 * The functions are copied one by one and called without their object, so none of them may use
 * `this`.
 */
export const installConsoleCommands = () => Object.assign(globalThis, commands);
