import { type RefObject, useEffect, useRef } from 'react';
import { isPageCovered } from './layers';

/**
 * Whether `element` is where the user pressed last, or where the focus was. A button that vanishes under the focus
 * gives the keyboard to the page behind, where the next key may delete something: whoever knows can hold it.
 */
export function useIsInUse(element: RefObject<HTMLElement | null>): RefObject<boolean> {
  const isInUse = useRef(false);
  useEffect(() => {
    const look = ({ target }: Event) => {
      // Who answers a question goes on where he was.
      if (isPageCovered()) return;
      isInUse.current = !!element.current?.contains(target as Node);
    };
    document.addEventListener('pointerdown', look, true);
    document.addEventListener('focusin', look, true);
    return () => {
      document.removeEventListener('pointerdown', look, true);
      document.removeEventListener('focusin', look, true);
    };
  }, [element]);
  return isInUse;
}
