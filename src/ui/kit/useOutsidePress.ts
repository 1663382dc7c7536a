import { type RefObject, useEffect, useEffectEvent } from 'react';

/** Calls `onPress` for a plain primary press outside all `inside` elements, before anyone else handles it. */
export function useOutsidePress(inside: RefObject<Element | null>[], onPress: () => void, isActive = true) {
  const look = useEffectEvent((event: MouseEvent) => {
    const isPlain = event.button === 0 && !(event.metaKey || event.altKey || event.ctrlKey || event.shiftKey);
    const isInside = inside.some(({ current }) => current?.contains(event.target as Node));
    if (isPlain && !isInside) onPress();
  });

  useEffect(() => {
    if (!isActive) return;
    const listener = (event: MouseEvent) => look(event);
    document.addEventListener('mousedown', listener, true);
    return () => document.removeEventListener('mousedown', listener, true);
  }, [isActive]);
}
