import type { ComponentType } from 'react';

/** What every window of a command gets. */
export interface WindowProps {
  isOpen: boolean;
  onClose: () => void;
  /** How often the user has asked for the window: one that is open already comes to the front. */
  calls?: number;
}

export interface ShownWindow {
  window: ComponentType<WindowProps>;
  given: object;
  isOpen: boolean;
  calls: number;
  /** Goes up whenever the window starts afresh. */
  round: number;
}

let windows: readonly ShownWindow[] = [];
const listeners = new Set<() => void>();

function setWindows(next: readonly ShownWindow[]): void {
  windows = next;
  for (const listener of listeners) listener();
}

/**
 * Shows `window`, with what else it takes in `given`. It stands as the user left it, unless it `startsAfresh`.
 * Give it one `lazy` component, made once: by it the window is known again.
 */
export function openWindow<Props extends WindowProps>(
  window: ComponentType<Props>,
  given: Omit<Props, keyof WindowProps>,
  { startsAfresh = false } = {},
): void {
  // The host hands each window what was given for it here.
  const component = window as ComponentType<WindowProps>;
  const known = windows.find((other) => other.window === component);
  const round = (known?.round ?? 0) + (startsAfresh ? 1 : 0);
  const calls = (known?.calls ?? 0) + 1;
  const opened = { window: component, given, isOpen: true, calls, round };
  setWindows(known ? windows.map((other) => (other === known ? opened : other)) : [...windows, opened]);
}

/** For the host that shows them. */
export const shownWindows = {
  get: () => windows,
  subscribe(listener: () => void) {
    listeners.add(listener);
    return () => listeners.delete(listener);
  },
  close(window: ComponentType<WindowProps>) {
    setWindows(windows.map((other) => (other.window === window ? { ...other, isOpen: false } : other)));
  },
  forget: () => setWindows([]),
};
