import type { KeyboardEvent } from 'react';

const ROW = '[role=menuitem]:not([aria-disabled=true])';

/** The rows of this list itself, without those of lists nested in it. */
function ownRows(menu: Element): HTMLElement[] {
  return [...menu.querySelectorAll<HTMLElement>(ROW)].filter((row) => row.closest('[role=menu]') === menu);
}

export function focusFirstRow(menu: Element): void {
  ownRows(menu)[0]?.focus();
}

/** Moves between the rows of a menu by arrow keys and presses the one in focus with Enter or Space. */
export function steerMenu(event: KeyboardEvent<HTMLElement>): void {
  const focused = document.activeElement as HTMLElement | null;
  const menu = focused?.closest('[role=menu]');
  if (!focused || !menu) return;
  const rows = ownRows(menu);
  const at = rows.indexOf(focused);

  if ((event.key === 'Enter' || event.key === ' ') && at >= 0) focused.click();
  else if (event.key === 'ArrowDown') rows[(at + 1) % rows.length]?.focus();
  else if (event.key === 'ArrowUp') rows.at(at > 0 ? at - 1 : -1)?.focus();
  else if (event.key === 'Home') rows[0]?.focus();
  else if (event.key === 'End') rows.at(-1)?.focus();
  else return;
  event.preventDefault();
  event.stopPropagation();
}
