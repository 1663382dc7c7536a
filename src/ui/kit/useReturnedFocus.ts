import { useEffectEvent, useLayoutEffect, useRef } from 'react';

/** Gives the focus back to whoever had it when the surface opened, as soon as it begins to close. Answers who that is. */
export function useReturnedFocus(isOpen: boolean, surface: { current: HTMLElement | null }) {
  const opener = useRef<Element | null>(null);

  const giveBack = useEffectEvent(() => {
    const focused = document.activeElement;
    const isInside = focused instanceof HTMLElement && surface.current?.contains(focused);
    // The next key is for the page, also when the opener is gone, as the row of a menu is, and can't take the focus.
    if (isInside) focused.blur();
    const isFree = isInside || !focused || focused === document.body;
    if (isFree && opener.current instanceof HTMLElement) opener.current.focus({ preventScroll: true });
    opener.current = null;
  });

  useLayoutEffect(() => {
    if (isOpen) opener.current = document.activeElement;
    else giveBack();
  }, [isOpen]);

  // A surface taken off the page while open never gets to close.
  useLayoutEffect(() => () => giveBack(), []);
  return opener;
}
