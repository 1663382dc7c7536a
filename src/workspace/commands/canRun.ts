import { isMenuVisible } from '@/core/support/edition';
import { diagramCommands } from './diagramCommands';
import { modelCommands } from './modelCommands';
import { commandsOf, MENU_TITLES } from './toolbarMenus';

const SUBMENUS = new Set(
  MENU_TITLES.flatMap(([group]) => commandsOf(group))
    .filter((entry) => entry.type === 'submenu')
    .map((entry) => entry.shortLabel),
);

/** Whether something answers this command. */
export const canRun = (code: string): boolean => code in modelCommands || code in diagramCommands;

/** Whether a menu shows this code: the build offers it, and it leads somewhere. */
export const isCommandShown = (code: string): boolean =>
  isMenuVisible(code) && (SUBMENUS.has(code) || canRun(code));
