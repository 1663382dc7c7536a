import { modelAutosave } from '@/core/state/store';
import { historyDB } from '@/core/storage/historyDB';
import { modelDataDB } from '@/core/storage/modelDataDB';

/** A window that has just closed may need a moment to let go. */
const PATIENCE_MS = 1000;
const NOTICE =
  'Kestrova가 다른 창에 이미 열려 있습니다. 이 창에서 바꾼 내용은 자동 저장되지 않으니 파일로 내보내 보관해 주세요.';

let claim: Promise<boolean> | undefined;

/**
 * Whether the open models on this machine are this window's to save: it keeps them until it closes. To be
 * asked before they are read, or another window could still change them.
 */
export function claimModels(): Promise<boolean> {
  claim ??= new Promise((resolve) => {
    const keep = () => {
      resolve(true);
      return new Promise(() => {});
    };
    navigator.locks
      .request('open-models', { signal: AbortSignal.timeout(PATIENCE_MS) }, keep)
      .catch(() => resolve(false));
  });
  return claim;
}

/** Two windows would overwrite each other's work: all but the first save nothing. Answers what to tell the user. */
export async function yieldToFirstWindow(): Promise<string | null> {
  if (await claimModels()) return null;
  modelAutosave.stop();
  for (const database of [modelDataDB, historyDB]) database.switchOff('another window is open');
  return NOTICE;
}
