import { createViewState, useViewState } from '@/core/state/viewState';

/** The line whose settings are open, and where on the window they opened. */
export interface LineMenu {
  lineId: string;
  x: number;
  y: number;
  opener: Element;
}

const menu = createViewState<LineMenu | undefined>(undefined);

export const setLineMenu = menu.set;
export const closeLineMenu = (): void => menu.set(undefined);
export const useLineMenu = () => useViewState(menu, (open) => open);
export const useIsMenuOpen = (lineId: string) => useViewState(menu, (open) => open?.lineId === lineId);

/** How many lines show their buttons. Those of boxes make room for them. */
const toolCount = createViewState(0);

export function showLineTools(): () => void {
  toolCount.set(toolCount.get() + 1);
  return () => toolCount.set(toolCount.get() - 1);
}
export const useHasLineTools = (): boolean => useViewState(toolCount, (count) => count > 0);
