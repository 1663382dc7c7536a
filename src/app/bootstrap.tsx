/*
 * Brings up the page in a fixed order: what concerns the last sign-out, then the stored state and
 * models, then the first rendering. Only `finishSignOut` is awaited. The reads begun with `void`
 * may still be under way when the first screen is drawn, so components can't take stored state for
 * granted.
 */
import { createRoot } from 'react-dom/client';
import { followOwner } from '@/account/session/followOwner';
import { answerOtherWindows } from '@/account/session/otherWindows';
import { finishSignOut } from '@/account/session/signOut';
import { initRum } from '@/account/telemetry/rumClient';
import { hasOwnPrompts } from '@/assistant/chat/prompts';
import { apiKeyStore } from '@/assistant/keys/ApiKeyStore';
import { flushHistorySaves } from '@/core/history/historyStorage';
import { followProjects } from '@/core/state/keptPlaces';
import { keepers, modelAutosave, persistor } from '@/core/state/store';
import { nameKept } from '@/core/storage/forgetUser';
import { modelDataDB } from '@/core/storage/modelDataDB';
import { getEditionConfig } from '@/core/support/edition';
import { logInfo } from '@/core/support/logging';
import { whenLeaving } from '@/core/support/whenLeaving';
import { AppRoot } from './AppRoot';
import { installConsoleCommands } from './consoleCommands';
import { silenceResizeObserver } from './resizeObserverNoise';
import { keepUndoInField } from './undoInField';

/** Starts the page. Runs once. */
export async function bootstrap(): Promise<void> {
  if (!getEditionConfig().isStandalone) {
    followOwner();
    answerOtherWindows();
  }
  // Has to end before `persistor.start()`, or state could be read back while the sign-out is still
  // being finished.
  await finishSignOut();
  silenceResizeObserver();
  keepUndoInField();
  const { edition, isStandalone } = getEditionConfig();
  if (isStandalone) logInfo(`[AppRoot] 세션 확인 생략 (edition: ${edition})`);
  void persistor.start();
  followProjects();
  void modelDataDB.init();
  modelAutosave.start();
  void apiKeyStore.load();
  // The chat itself loads later.
  nameKept('시스템 프롬프트', hasOwnPrompts);
  // A page that is going away can't wait for promises, so the saves are only begun here, without
  // regard to how they end.
  whenLeaving(() => {
    void persistor.flush();
    for (const keeper of keepers.values()) void keeper.flush();
    void flushHistorySaves();
  });
  installConsoleCommands();
  const root = document.getElementById('root');
  if (root) createRoot(root).render(<AppRoot />);
  initRum({ endpoint: __METRICS_URL__, appVersion: __APP_VERSION__, enabled: false });
}
