import { ClipboardList, Globe, type LucideIcon, Puzzle, Workflow } from 'lucide-react';
import { type EditionConfig, getEditionConfig } from '@/core/support/edition';
import type { Command, MenuEntry } from './command';
import { communityMenu } from './communityMenu';
import { diagramMenu } from './diagramMenu';
import { extensionMenu } from './extensionMenu';
import { modelMenu } from './modelMenu';

export interface Menu {
  title: string;
  icon: LucideIcon;
  entries: readonly MenuEntry[];
  isCloudOnly?: boolean;
}

/** The menus of the header, in order. */
export const MENUS: readonly Menu[] = [
  { title: '모델', icon: ClipboardList, entries: modelMenu },
  { title: '다이어그램', icon: Workflow, entries: diagramMenu },
  { title: '커뮤니티', icon: Globe, entries: communityMenu, isCloudOnly: true },
  { title: '확장', icon: Puzzle, entries: extensionMenu },
];

/** All commands of a menu, submenus and what is in them included. */
export const commandsOf = ({ entries }: Menu): Command[] =>
  entries.flatMap((entry) => (entry === 'divider' ? [] : [entry, ...(entry.commands ?? [])]));

const offered = MENUS.filter(({ isCloudOnly }) => !isCloudOnly || !getEditionConfig().isStandalone);
const commands = new Map(offered.flatMap(commandsOf).map((command) => [command.code, command]));

export const findCommand = (code: string): Command | undefined => commands.get(code);

/** Whether something answers this command. */
export const canRun = ({ run, window }: Command): boolean => !!run || !!window;

/** Whether the users of a build have this command, given their roles. */
export const isOffered = (
  { editions, isCloudOnly, authority }: Command,
  roles: readonly string[],
  { edition, isStandalone }: Pick<EditionConfig, 'edition' | 'isStandalone'> = getEditionConfig(),
): boolean =>
  (!editions || editions.includes(edition)) &&
  !(isCloudOnly && isStandalone) &&
  (!authority || authority.some((role) => roles.includes(role)));

/** `entries` with only those commands that are shown: no empty submenus and no stray dividers. */
export function filterMenu(
  entries: readonly MenuEntry[],
  isShown: (command: Command) => boolean,
): MenuEntry[] {
  const shown = entries.flatMap((entry): MenuEntry[] => {
    if (entry === 'divider') return [entry];
    if (!isShown(entry)) return [];
    if (!entry.commands) return [entry];
    const inside = entry.commands.filter(isShown);
    return inside.length > 0 ? [{ ...entry, commands: inside }] : [];
  });
  return shown.filter(
    (entry, i) =>
      entry !== 'divider' ||
      (i > 0 && shown[i - 1] !== 'divider' && shown.slice(i).some((next) => next !== 'divider')),
  );
}
