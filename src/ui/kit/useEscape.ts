import { type RefObject, useEffect, useEffectEvent } from 'react';
import { registerPopup } from './layers';

/** Closes a menu or a small window when Escape is pressed anywhere else. Of several, the one opened last closes. */
export function useEscape(popup: RefObject<Element | null>, onClose: () => void, isOpen = true): void {
  const close = useEffectEvent(onClose);
  useEffect(() => {
    if (isOpen) return registerPopup({ element: popup, close: () => close() });
  }, [popup, isOpen]);
}
