/*
 * Narrows a menu in two passes: the first drops entries and submenu children, the second drops the
 * dividers that have lost their neighbours.
 */
import type { ToolbarMenuEntry } from './toolbarMenus';

/** `entries` as this user sees them: only what `isVisible` lets through, and no stray dividers. */
export function filterMenu(
  entries: ToolbarMenuEntry[],
  authority: string[],
  isVisible: (code: string) => boolean,
): ToolbarMenuEntry[] {
  const shown = entries.flatMap((entry): ToolbarMenuEntry[] => {
    if (entry.type === 'divider') return [entry];
    if (entry.authority?.length && !entry.authority.some((role) => authority.includes(role))) return [];
    if (!isVisible(entry.shortLabel)) return [];
    if (entry.type !== 'submenu') return [entry];
    const children = entry.children?.filter((child) => isVisible(child.shortLabel)) ?? [];
    return children.length > 0 ? [{ ...entry, children }] : [];
  });
  // Neighbours are looked up in `shown`, not in the result: of N | | CA the first divider follows
  // N and stays, the second follows a divider and goes.
  return shown.filter(
    (entry, i) =>
      entry.type !== 'divider' ||
      (shown[i - 1] &&
        shown[i - 1].type !== 'divider' &&
        shown.slice(i).some((next) => next.type !== 'divider')),
  );
}
