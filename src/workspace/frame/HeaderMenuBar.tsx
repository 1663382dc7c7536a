/*
 * Works out which menus this user gets and passes each choice to `runCommand`. It also mounts
 * `CommandHost` beside the menus, so the two come and go together.
 */
import { useMemo } from 'react';
import { useAppSelector } from '@/core/state/store';
import { getEditionConfig } from '@/core/support/edition';
import { CommandHost } from '@/workspace/commands/CommandHost';
import { canRun, filterMenu, isOffered, MENUS } from '@/workspace/commands/menus';
import { runCommand } from '@/workspace/commands/runCommand';
import { ToolbarMenu } from './ToolbarMenu';

/** The menus of the header. Whatever is chosen anywhere is carried out as long as they are on show. */
export function HeaderMenuBar() {
  const authority = useAppSelector((state) => state.auth.user.authority);
  // A submenu passes without `canRun`, for it runs nothing itself; a menu left with no entries is
  // dropped. The result is kept until `authority` changes, so `canRun` is not asked again on other
  // renders.
  const menus = useMemo(
    () =>
      MENUS.filter((menu) => !(menu.isCloudOnly && getEditionConfig().isStandalone))
        .map((menu) => ({
          ...menu,
          entries: filterMenu(
            menu.entries,
            (command) => isOffered(command, authority ?? []) && (!!command.commands || canRun(command)),
          ),
        }))
        .filter(({ entries }) => entries.length > 0),
    [authority],
  );
  return (
    <>
      <CommandHost />
      <nav className="flex items-center gap-0.5">
        {menus.map((menu) => (
          <ToolbarMenu key={menu.title} {...menu} onSelect={runCommand} />
        ))}
      </nav>
    </>
  );
}
