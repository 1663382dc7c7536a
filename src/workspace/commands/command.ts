import type { LucideIcon } from 'lucide-react';
import type { ComponentType } from 'react';
import type { Edition } from '@/core/support/edition';
import type { WindowProps } from './openWindow';

/**
 * One row of a menu, and all there is to say about a command. It shows up in the menus and among the favourites
 * as soon as it has `run` or a `window`.
 */
export interface Command {
  /** Unique over all menus: favourites keep it, and whoever chooses the command sends it. */
  code: string;
  label: string;
  icon: LucideIcon;
  /** Without it every edition has the command. */
  editions?: readonly Edition[];
  /** Only where there is a server. */
  isCloudOnly?: boolean;
  /** Roles that find the command in the menu; without it everyone does. */
  authority?: readonly string[];
  /** What must hold first. Whoever answers false has told the user why. */
  needs?: () => boolean;
  run?: () => unknown;
  /** Loaded when it first opens, and mounted from then on, so that it keeps its state while it is closed. */
  window?: ComponentType<WindowProps>;
  /** The window forgets its state between two openings. */
  startsAfresh?: boolean;
  /** Makes the row a submenu. */
  commands?: readonly Command[];
}

export type MenuEntry = Command | 'divider';

/** Editions that make models. */
export const MAKERS: readonly Edition[] = ['modeler', 'developer'];
/** Editions that study models. */
export const ANALYSTS: readonly Edition[] = ['modeler', 'viewer'];
