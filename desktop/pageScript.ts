import type { DesktopBridge, ErrorReport, SaveAnswer } from '@/core/host/bridge';

export interface PageScriptSettings {
  origin: string;
  title: string;
  minWidth: number;
  minHeight: number;
}

/** What the page sends through the binding, as JSON. */
export interface PageRequest {
  id: number;
  channel: string;
  argument?: unknown;
}

/** The name under which the browser hands the host's door to the script below. */
export const BINDING = '__host';

/**
 * Runs in the page before the page's own scripts. Its text is sent to the browser, so it may use nothing
 * from outside its own body.
 */
function preparePage(settings: PageScriptSettings): void {
  const scope = globalThis as typeof globalThis & { __host?: (text: string) => void };
  const send = scope.__host;
  delete scope.__host;
  if (!send || window !== window.top || location.origin !== settings.origin) return;

  const waiting = new Map<number, (answer: unknown) => void>();
  let lastId = 0;

  const request = <Answer>(channel: string, argument?: unknown): Promise<Answer> => {
    lastId += 1;
    const id = lastId;
    return new Promise((resolve) => {
      waiting.set(id, (answer) => resolve(answer as Answer));
      send(JSON.stringify({ id, channel, argument }));
    });
  };

  Object.defineProperty(globalThis, '__hostAnswer', {
    value: (id: number, answer: unknown) => {
      waiting.get(id)?.(answer);
      waiting.delete(id);
    },
  });

  /** The content stays in the page; the host is told where it lies. */
  const save = async (channel: string, defaultPath: string, content: BlobPart): Promise<SaveAnswer> => {
    const address = URL.createObjectURL(new Blob([content]));
    const answer = await request<SaveAnswer>(channel, { defaultPath, address });
    URL.revokeObjectURL(address);
    return answer;
  };

  const bridge: DesktopBridge = Object.freeze({
    isDesktop: true as const,
    getSampleModels: () => request('get-sample-models'),
    exportJson: ({ defaultPath, content }) => save('export-json', defaultPath, content),
    exportExcel: ({ defaultPath, buffer }) => save('export-excel', defaultPath, buffer),
    exportFile: ({ defaultPath, content }) => save('export-file', defaultPath, content),
    keepDamagedWork: () => request('keep-damaged-work'),
    loadApiKeys: () => request('load-api-keys'),
    changeApiKeys: (change) => request('change-api-keys', change),
  } satisfies DesktopBridge);
  Object.defineProperty(globalThis, 'desktopBridge', { value: bridge, enumerable: true });

  const report = (error: ErrorReport) => {
    request('log-error', error).catch(() => {});
  };
  // Not capturing: what the page's own filters stop never arrives here.
  window.addEventListener('error', (event) => {
    const place = `at ${event.filename}:${event.lineno}:${event.colno}`;
    report({ message: event.message || 'Uncaught error', stack: event.error?.stack || place });
  });
  window.addEventListener('unhandledrejection', ({ reason }) => {
    report({ message: `unhandledrejection: ${reason?.message ?? reason}`, stack: reason?.stack });
  });

  const isForeign = (address: string): boolean => {
    const url = URL.canParse(address, location.href) ? new URL(address, location.href) : undefined;
    return !!url && /^(https?|mailto):$/.test(url.protocol) && url.origin !== settings.origin;
  };
  const openOutside = (address: string) => request('open-address', new URL(address, location.href).href);

  const followLink = (event: MouseEvent) => {
    const link = event.target instanceof Element ? event.target.closest('a[href]') : null;
    if (!(link instanceof HTMLAnchorElement) || !isForeign(link.href) || event.button > 1) return;
    event.preventDefault();
    void openOutside(link.href);
  };
  window.addEventListener('click', followLink, true);
  window.addEventListener('auxclick', followLink, true);
  window.open = (address) => {
    if (address && isForeign(String(address))) void openOutside(String(address));
    return null;
  };

  // The browser's own shortcuts mean nothing here: new windows, tabs, history, downloads, search, print, help (F1), a
  // text cursor (F7) and the list of its processes (Shift+Escape).
  // Whatever language is typed, and also where the page keeps its keys to itself.
  window.addEventListener(
    'keydown',
    (event) => {
      const letter = /^[a-z]$/i.test(event.key) ? event.key : event.code.slice('Key'.length);
      const isShortcut = (event.ctrlKey || event.metaKey) && /^[nthjfgp]$/i.test(letter);
      const isTaskList = event.shiftKey && event.code === 'Escape';
      if (isShortcut || isTaskList || ['F1', 'F3', 'F7'].includes(event.code)) event.preventDefault();
    },
    true,
  );

  // The browser's menu is there to copy and paste, and for nothing else.
  window.addEventListener(
    'contextmenu',
    (event) => {
      const target = event.target as HTMLElement;
      const isField =
        target.isContentEditable ||
        !!target.closest?.('textarea, input:not([type="checkbox"], [type="radio"], [type="file"])');
      const selection = getSelection();
      const isMarked = !!selection?.toString() && selection.containsNode(target, true);
      if (!isField && !isMarked) event.preventDefault();
    },
    true,
  );

  const titleBarHeight = 40;
  window.addEventListener('resize', () => {
    // Where the screen is too small for the least size, the title bar would leave it.
    const least = (length: number, room: number) => (room >= length ? length : 0);
    const width = Math.max(window.outerWidth, least(settings.minWidth, screen.availWidth));
    const height = Math.max(
      window.outerHeight,
      least(settings.minHeight, screen.availHeight - titleBarHeight),
    );
    if (width > window.outerWidth || height > window.outerHeight) window.resizeTo(width, height);
  });

  const keepTitle = () => {
    if (document.title !== settings.title) document.title = settings.title;
  };
  const followTitle = () => {
    keepTitle();
    new MutationObserver(keepTitle).observe(document.head, {
      childList: true,
      characterData: true,
      subtree: true,
    });
  };
  // The page is read by then, while "DOMContentLoaded" also waits for its scripts: a moment in which the window bears
  // the page's own title.
  document.addEventListener('readystatechange', followTitle, { once: true });
}

export function pageScript(settings: PageScriptSettings): string {
  return `(${preparePage})(${JSON.stringify(settings)})`;
}
