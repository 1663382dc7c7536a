/*
 * Follows the modifier keys by the flags that key and pointer events carry, not by counting
 * presses and releases. A pointer move thus corrects what was missed while the window had no
 * focus, and a blur or a change of visibility counts all keys as released.
 */
import { useEffect, useState } from 'react';

export interface HeldKeys {
  ctrl: boolean;
  shift: boolean;
  alt: boolean;
}

const NONE: HeldKeys = { ctrl: false, shift: false, alt: false };

/** The modifier keys as they are held, also after the window was left and entered again. */
export function useHeldKeys(): HeldKeys {
  const [held, setHeld] = useState(NONE);
  useEffect(() => {
    const follow = ({ ctrlKey, metaKey, shiftKey, altKey }: KeyboardEvent | PointerEvent) =>
      setHeld((before) => {
        const ctrl = ctrlKey || metaKey;
        const isSame = before.ctrl === ctrl && before.shift === shiftKey && before.alt === altKey;
        // Pointer moves come in quick succession; the same object lets React skip the render.
        return isSame ? before : { ctrl, shift: shiftKey, alt: altKey };
      });
    const release = () => setHeld(NONE);
    // Capturing on the window hears the event before a handler deeper in the page can stop it.
    // Removal needs the same flag.
    window.addEventListener('keydown', follow, true);
    window.addEventListener('keyup', follow, true);
    window.addEventListener('pointermove', follow, true);
    window.addEventListener('blur', release);
    document.addEventListener('visibilitychange', release);
    return () => {
      window.removeEventListener('keydown', follow, true);
      window.removeEventListener('keyup', follow, true);
      window.removeEventListener('pointermove', follow, true);
      window.removeEventListener('blur', release);
      document.removeEventListener('visibilitychange', release);
    };
  }, []);
  return held;
}
