import { holdsUnsaved } from './leftWork';

/** So long a window may need to answer that is just drawing a big model. */
const PATIENCE_MS = 2000;

let others: BroadcastChannel | undefined;

/** Tells every window that asks whether there is work in this one that is on no disk. */
export function answerOtherWindows(): void {
  others = new BroadcastChannel('unsaved-work');
  others.addEventListener('message', ({ data }) => {
    if (data === 'asked' && holdsUnsaved()) others?.postMessage('held');
  });
}

/** Whether another window holds work that is on no disk. */
export const isWorkElsewhere = (): Promise<boolean> =>
  new Promise((resolve) => {
    const hear = ({ data }: MessageEvent) => data === 'held' && resolve(true);
    others?.addEventListener('message', hear);
    others?.postMessage('asked');
    setTimeout(() => {
      others?.removeEventListener('message', hear);
      resolve(false);
    }, PATIENCE_MS);
  });
