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
  isModal: boolean;
}

const openSurfaces: Surface[] = [];

/** The layer for something that opens now: its usual one, raised above every surface already open. */
export function layerAbove(usual: number): number {
  return Math.max(usual, ...openSurfaces.map(({ layer }) => layer + 1));
}

/** Notes an open surface until the returned function is called. */
export function registerSurface(surface: Surface): () => void {
  openSurfaces.push(surface);
  return () => {
    openSurfaces.splice(openSurfaces.indexOf(surface), 1);
  };
}

/** Whether `surface` is the modal surface in front: the one that Escape means. */
export function isFrontModal(surface: Surface): boolean {
  return !openSurfaces.some((other) => other.isModal && other !== surface && other.layer > surface.layer);
}
