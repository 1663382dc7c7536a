/** The hand rests when nothing was moved or pressed for so long. */
const REST_MS = 250;
/** A hand that never rests is not waited for any longer. */
const MOST_MS = 5000;

let lastInput = Number.NEGATIVE_INFINITY;

const noteInput = () => {
  lastInput = Date.now();
};

// Rules are also tested where there is no page.
if (typeof document !== 'undefined') {
  for (const type of ['pointermove', 'pointerdown', 'wheel', 'keydown']) {
    document.addEventListener(type, noteInput, { capture: true, passive: true });
  }
}

/**
 * Runs `work` after `delay` milliseconds, once the user's hand rests. To write a big model blocks the page for
 * some frames, which is felt only while something moves. A hand that goes on is waited for `most` milliseconds.
 * Gives back how to call it off.
 */
export function whenResting(work: () => void, delay: number, most = MOST_MS): () => void {
  const latest = Date.now() + delay + Math.min(most, MOST_MS);
  const look = () => {
    const now = Date.now();
    // The clock may have been set back since the last input.
    const isMoving = now >= lastInput && now < lastInput + REST_MS;
    if (isMoving && now < latest) timer = setTimeout(look, REST_MS);
    else work();
  };
  let timer = setTimeout(look, delay);
  return () => clearTimeout(timer);
}
