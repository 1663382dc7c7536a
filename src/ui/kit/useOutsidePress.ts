import { type RefObject, useEffect, useRef } from 'react';

/** Calls `onPress` for a plain primary press outside all `inside` elements, before anyone else handles it. */
export function useOutsidePress(
  inside: RefObject<HTMLElement | null>[],
  onPress: () => void,
  isActive = true,
) {
  const latest = useRef({ inside, onPress });
  latest.current = { inside, onPress };

  useEffect(() => {
    if (!isActive) return;
    const look = (event: MouseEvent) => {
      const isPlain =
        event.button === 0 && !(event.metaKey || event.altKey || event.ctrlKey || event.shiftKey);
      const isInside = latest.current.inside.some(({ current }) => current?.contains(event.target as Node));
      if (isPlain && !isInside) latest.current.onPress();
    };
    document.addEventListener('mousedown', look, true);
    return () => document.removeEventListener('mousedown', look, true);
  }, [isActive]);
}
