import { holdsUnsaved, noteFound } from '@/account/session/leftWork';
import { leaveSaving } from '@/core/state/store';
import { modelDataDB } from '@/core/storage/modelDataDB';
import { claimModels } from '@/core/storage/modelsLock';

const OTHER_WINDOW = 'Kestrova가 다른 창에 이미 열려 있습니다.';
const NOTICE = '이 창에서 바꾼 내용은 자동 저장되지 않으니 직접 저장해주세요.';

/** To be awaited before the stored models are read: all windows but the first only read them. */
export async function settleWhoSaves(): Promise<void> {
  if (!modelDataDB.isReadOnly && !(await claimModels())) leaveSaving();
}

/** The browser asks before a window goes whose work nobody keeps. */
const holdBack = (event: Event) => {
  if (holdsUnsaved()) event.preventDefault();
};

/** To be called once the models are open. Answers what to tell the user of a window that keeps nothing. */
export function noticeOfSecondWindow(): string | null {
  if (!modelDataDB.isReadOnly) return null;
  window.addEventListener('beforeunload', holdBack);
  // Back after his session has ended, the user may find the other window closed.
  return noteFound() ? `${OTHER_WINDOW} ${NOTICE}` : NOTICE;
}
