import { Notification, toast } from '@/ui/kit';

const REPEAT_MS = 1000;
/** The menus of the header stay in reach. */
const BELOW_HEADER = 72;

let last = { text: '', at: Number.NEGATIVE_INFINITY };

/** Tells the user something in passing, at the top of the diagram; a quick series of the same only once. */
export function showMessage(text = ''): void {
  const now = performance.now();
  if (text === last.text && now - last.at < REPEAT_MS) return;
  last = { text, at: now };
  void toast.push(
    <Notification type="info" duration={2000}>
      {text || '네!'}
    </Notification>,
    { placement: 'top-center', offsetY: BELOW_HEADER },
  );
}
