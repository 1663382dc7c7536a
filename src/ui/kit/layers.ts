/** Where surfaces lie above the page, from the lowest to the highest. */
export const LAYERS = {
  dialog: 30,
  drawer: 40,
  floatingPanel: 40,
  toast: 40,
  tooltip: 50,
  menu: 9999,
  highPriorityDialog: 9999,
  popover: 10_000,
} as const;

interface Surface {
  layer: number;
  /** For a surface that covers the page; one without it leaves the page in use. */
  modal?: {
    onEscape: (event: KeyboardEvent) => void;
    focus: () => void;
  };
}

const openSurfaces = new Set<Surface>();

/**
 * The layer for something that opens now: its usual one, raised above every surface already open. One that is open
 * already comes to the front: it names `itself`.
 */
export function layerAbove(usual: number, itself?: Surface): number {
  const others = [...openSurfaces].filter((surface) => surface !== itself);
  return Math.max(usual, ...others.map(({ layer }) => layer + 1));
}

/** Whether a dialog or drawer covers the page: keys are then not meant for what lies behind it. */
export function isPageCovered(): boolean {
  return [...openSurfaces].some(({ modal }) => modal);
}

/** Notes an open surface until the returned function is called. */
export function registerSurface(surface: Surface): () => void {
  openSurfaces.add(surface);
  window.addEventListener('keydown', guideLostKey, true);
  if (surface.modal) beginScene();
  return () => {
    openSurfaces.delete(surface);
    if (openSurfaces.size === 0) window.removeEventListener('keydown', guideLostKey, true);
    if (surface.modal) beginScene();
  };
}

const CLICK_EVENTS = ['mousedown', 'mouseup', 'click', 'dblclick'] as const;
/** A dialog or drawer opened or closed since the last press that began anew. */
let isNewScene = false;

function beginScene(): void {
  isNewScene = true;
  for (const type of CLICK_EVENTS) window.addEventListener(type, dropSecondClick, true);
}

/**
 * Who double-clicks a button means that button. The first click may open or close a surface; the second must not
 * hit what is under the pointer by then, such as the backdrop, which would close the surface again.
 */
function dropSecondClick(event: MouseEvent) {
  if (event.type === 'mousedown' && event.detail < 2) isNewScene = false;
  if (!isNewScene || event.detail < 2) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

/**
 * A key pressed inside a surface is the surface's own affair. But focus falls back to the page's body when
 * the focused element vanishes, and the keyboard must still belong to what lies in front.
 */
function guideLostKey(event: KeyboardEvent) {
  if (event.target !== document.body || !['Escape', 'Tab'].includes(event.key) || closeFrontPopup(event))
    return;
  const [front] = [...openSurfaces].filter(({ modal }) => modal).sort((a, b) => b.layer - a.layer);
  if (!front?.modal) return;
  if (event.key === 'Tab') return front.modal.focus();
  event.stopPropagation();
  front.modal.onEscape(event);
}

interface Popup {
  element: { current: Element | null };
  close: () => void;
}

/** Open popups, each with the surfaces that were open before it. */
const popups = new Map<Popup, Set<Surface>>();

/** Notes an open menu or small window, which Escape closes wherever the focus is, until the returned function is called. */
export function registerPopup(popup: Popup): () => void {
  popups.set(popup, new Set(openSurfaces));
  window.addEventListener('keydown', closeFrontPopup, true);
  return () => {
    popups.delete(popup);
    if (popups.size === 0) window.removeEventListener('keydown', closeFrontPopup, true);
  };
}

/** Closes the newest popup at Escape, unless the key was pressed in it or a dialog has opened over it. */
function closeFrontPopup(event: KeyboardEvent): boolean {
  const [front, before] = [...popups].at(-1) ?? [];
  if (event.key !== 'Escape' || event.isComposing || !front || !before) return false;
  const isCovered = [...openSurfaces].some((surface) => surface.modal && !before.has(surface));
  if (isCovered || front.element.current?.contains(event.target as Node)) return false;
  event.stopImmediatePropagation();
  front.close();
  return true;
}
