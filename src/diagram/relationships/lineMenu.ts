/*
 * Holds the one line menu that can be open outside React, and tells the subscribed hooks when
 * `setLineMenu` replaces it.
 */
import { useSyncExternalStore } from 'react';

/** The line whose settings are open, and where on the window they opened. */
export interface LineMenu {
  lineId: string;
  x: number;
  y: number;
}

let menu: LineMenu | undefined;
const listeners = new Set<() => void>();

export function setLineMenu(next: LineMenu | undefined): void {
  // Compared by identity, so closing twice tells nobody.
  if (menu === next) return;
  menu = next;
  for (const listener of listeners) listener();
}

const subscribe = (listener: () => void) => {
  listeners.add(listener);
  return () => listeners.delete(listener);
};

export const closeLineMenu = (): void => setLineMenu(undefined);
export const useLineMenu = (): LineMenu | undefined => useSyncExternalStore(subscribe, () => menu);
/**
 * Yields a boolean, so a line redraws just when its own answer changes.
 */
export const useIsMenuOpen = (lineId: string): boolean =>
  useSyncExternalStore(subscribe, () => menu?.lineId === lineId);
