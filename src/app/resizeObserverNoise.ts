/** Whether an error, a rejection or an error event only says that the browser put off a resize notice. */
export function isResizeObserverError(value: unknown): boolean {
  const { message, error } = (value ?? {}) as { message?: unknown; error?: { message?: unknown } };
  return String(message || error?.message || value).includes('ResizeObserver');
}

/** Keeps the browser's harmless complaints about resize notices out of the logs and error handlers. */
export function silenceResizeObserver(page: typeof globalThis & Window = window): void {
  const swallow = (event: Event, cause: unknown) => {
    if (!isResizeObserverError(cause)) return;
    event.stopImmediatePropagation();
    event.preventDefault();
  };
  page.addEventListener('error', (event) => swallow(event, event), true);
  page.addEventListener('unhandledrejection', (event) => swallow(event, event.reason), true);

  const Native = page.ResizeObserver;
  if (!Native) return;
  page.ResizeObserver = class extends Native {
    constructor(callback: ResizeObserverCallback) {
      super((entries, observer) => {
        page.requestAnimationFrame(() => {
          try {
            callback(entries, observer);
          } catch (error) {
            if (!isResizeObserverError(error)) console.error('ResizeObserver callback error:', error);
          }
        });
      });
    }
  };
}
