/** Where surfaces lie above the page, from the lowest to the highest. */
export const LAYERS = {
  dialog: 30,
  drawer: 40,
  floatingPanel: 40,
  toast: 40,
  tooltip: 50,
  menu: 9999,
  highPriorityDialog: 9999,
} as const;

interface Surface {
  layer: number;
  /** What Escape does to a surface that covers the page; a surface without it leaves the page in use. */
  onEscape?: (event: KeyboardEvent) => void;
}

const openSurfaces = new Set<Surface>();

/** The layer for something that opens now: its usual one, raised above every surface already open. */
export function layerAbove(usual: number): number {
  return Math.max(usual, ...[...openSurfaces].map(({ layer }) => layer + 1));
}

/** Notes an open surface until the returned function is called. */
export function registerSurface(surface: Surface): () => void {
  openSurfaces.add(surface);
  window.addEventListener('keydown', closeFrontSurface, true);
  return () => {
    openSurfaces.delete(surface);
    if (openSurfaces.size === 0) window.removeEventListener('keydown', closeFrontSurface, true);
  };
}

/**
 * A key pressed inside a surface is the surface's own affair. But focus falls back to the page's body when
 * the focused element vanishes, and Escape must still close what lies in front.
 */
function closeFrontSurface(event: KeyboardEvent) {
  if (event.key !== 'Escape' || event.target !== document.body) return;
  const [front] = [...openSurfaces].filter(({ onEscape }) => onEscape).sort((a, b) => b.layer - a.layer);
  if (!front) return;
  event.stopPropagation();
  front.onEscape?.(event);
}
