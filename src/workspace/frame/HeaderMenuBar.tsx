import { ClipboardList, Globe, type LucideIcon, Puzzle, Workflow } from 'lucide-react';
import { useMemo } from 'react';
import { EventBus } from '@/core/bus/EventBus';
import { useAppSelector } from '@/core/state/store';
import { getEditionConfig } from '@/core/support/edition';
import { CommandHandlers } from '@/workspace/commands/CommandHandlers';
import { isCommandShown } from '@/workspace/commands/canRun';
import { filterMenu } from '@/workspace/commands/filterMenu';
import { MENU_TITLES, type MenuGroup, toolbarMenus } from '@/workspace/commands/toolbarMenus';
import { ToolbarMenu } from './ToolbarMenu';

const GROUP_ICONS: Record<MenuGroup, LucideIcon> = {
  model: ClipboardList,
  diagram: Workflow,
  community: Globe,
  extension: Puzzle,
};

const CLOUD_GROUPS: MenuGroup[] = ['community', 'extension'];

/** The menus of the header. Whatever they send is carried out as long as they are on show. */
export function HeaderMenuBar() {
  const authority = useAppSelector((state) => state.auth.user.authority);
  const menus = useMemo(
    () =>
      MENU_TITLES.filter(([group]) => !getEditionConfig().isStandalone || !CLOUD_GROUPS.includes(group))
        .map(([group, title]) => ({
          group,
          title,
          entries: filterMenu(toolbarMenus[group], authority ?? [], isCommandShown),
        }))
        .filter(({ entries }) => entries.length > 0),
    [authority],
  );
  return (
    <>
      <CommandHandlers />
      <nav className="flex items-center gap-0.5">
        {menus.map(({ group, title, entries }) => (
          <ToolbarMenu
            key={group}
            group={group}
            title={title}
            icon={GROUP_ICONS[group]}
            entries={entries}
            onSelect={(code) => EventBus.emit('toolBarSelect', code)}
          />
        ))}
      </nav>
    </>
  );
}
