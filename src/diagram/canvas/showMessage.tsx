import { Notification, toast } from '@/ui/kit';

const REPEAT_MS = 1000;
const DURATION_MS = { info: 2000, warning: 4000 };
/** Per character: a long message stays until it can have been read. */
const READING_MS = 70;
/** Between the buttons in the lower corners of the diagram. */
const ABOVE_FOOTER = 40;

let last = { text: '', at: Number.NEGATIVE_INFINITY };

/** Tells the user something in passing, at the foot of the diagram; a quick series of the same only once. */
export function showMessage(text = '', type: 'info' | 'warning' = 'info'): void {
  const now = performance.now();
  if (text === last.text && now - last.at < REPEAT_MS) return;
  last = { text, at: now };
  const { left, width } = (
    document.querySelector('.diagram-canvas') ?? document.body
  ).getBoundingClientRect();
  // The box that holds all messages is made only once, but the diagram changes its width.
  document.body.style.setProperty('--diagram-middle', `${left + width / 2}px`);
  const duration = Math.max(DURATION_MS[type], text.length * READING_MS);
  void toast.push(
    <Notification type={type} duration={duration} width="fit-content" style={{ maxWidth: 380 }}>
      {/* The notification shows a warning sign of its own. */}
      {text.replace(/^⚠️\s*/u, '') || '네!'}
    </Notification>,
    {
      placement: 'bottom-center',
      offsetY: ABOVE_FOOTER,
      style: { left: 'var(--diagram-middle)', alignItems: 'center' },
    },
  );
}
