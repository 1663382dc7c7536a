import { useEffect, useState } from 'react';

/** Whether a key is held that turns a drag on the empty canvas into a box selection. */
export function useIsModifierHeld(): boolean {
  const [isHeld, setHeld] = useState(false);
  useEffect(() => {
    const follow = (event: KeyboardEvent | PointerEvent) =>
      setHeld(event.shiftKey || event.altKey || event.ctrlKey || event.metaKey);
    // A key released outside the window is noticed when the pointer comes back.
    const release = () => setHeld(false);
    window.addEventListener('keydown', follow);
    window.addEventListener('keyup', follow);
    window.addEventListener('pointermove', follow);
    window.addEventListener('blur', release);
    return () => {
      window.removeEventListener('keydown', follow);
      window.removeEventListener('keyup', follow);
      window.removeEventListener('pointermove', follow);
      window.removeEventListener('blur', release);
    };
  }, []);
  return isHeld;
}
