import { createContext, type MouseEvent } from 'react';

/** What an open menu tells the rows inside it. */
export interface OpenMenu {
  /** The keys shown active: of the dropdown and of the lists the row lies in. */
  activeKeys: string[];
  choose(eventKey: string | undefined, event: MouseEvent): void;
}

export const MenuContext = createContext<OpenMenu | null>(null);
