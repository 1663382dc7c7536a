/*
 * Catches errors thrown while the page is drawn and shows a message with a reload button. React
 * first derives the failed state, which `render` reads, and then calls `componentDidCatch` for the
 * side effects. Code that failed to load triggers a reload; any other error notes the active
 * model. The store is read directly, so the boundary can also stand outside the `Provider`.
 */
import { Component, type ReactNode } from 'react';
import { activeModel } from '@/core/state/store';
import { browserStorage } from '@/core/storage/browserStorage';
import { Button, Spinner } from '@/ui/kit';

const LAST_RELOAD_KEY = 'lastChunkErrorReload';
const RELOAD_PAUSE_MS = 5000;

/** Whether a part of the page's own code could not be fetched, as happens after an update. */
export function isChunkLoadError(error: unknown): boolean {
  if (!(error instanceof Error)) return false;
  return (
    error.name === 'ChunkLoadError' ||
    /Loading chunk|Loading CSS chunk|Unable to preload CSS|Failed to fetch dynamically imported module/.test(
      error.message,
    )
  );
}

interface Props {
  children: ReactNode;
  reload?: () => void;
}

/** Shows what went wrong in place of a page that failed while it was drawn. */
export class ErrorBoundary extends Component<Props, { error: unknown; hasFailed: boolean }> {
  override state = { error: null as unknown, hasFailed: false };

  static getDerivedStateFromError(error: unknown) {
    return { error, hasFailed: true };
  }

  override componentDidCatch(error: unknown): void {
    console.error('ErrorBoundary caught an error:', error);
    if (!isChunkLoadError(error)) {
      // Kept beyond this page, so that the next start can open with another model.
      browserStorage.set('failed-model', activeModel().key);
      return;
    }
    // Without an entry this is 0, so the first failure always reloads. Session storage outlasts a
    // reload, which a field of this class would not.
    const last = Number(sessionStorage.getItem(LAST_RELOAD_KEY) ?? 0);
    // Stops an endless loop when the code still can't be fetched: a failure 2000 ms after the last
    // reload stays on screen, one after 6000 ms reloads again.
    if (Date.now() - last <= RELOAD_PAUSE_MS) return;
    sessionStorage.setItem(LAST_RELOAD_KEY, String(Date.now()));
    this.reload();
  }

  /**
   * An arrow function keeps `this` when handed to the button. A click comes straight here, so the
   * pause doesn't hold it back.
   */
  private readonly reload = () => (this.props.reload ?? (() => location.reload()))();

  override render() {
    const { error, hasFailed } = this.state;
    if (!hasFailed) return this.props.children;
    const isReloading = isChunkLoadError(error);
    const message = error instanceof Error && error.message;
    return (
      <main className="flex h-screen flex-col items-center justify-center gap-4 p-6 text-center">
        {isReloading ? (
          <>
            <Spinner size={32} />
            <p>페이지를 새로고침하는 중...</p>
          </>
        ) : (
          <>
            <h1>오류가 발생했습니다</h1>
            <p className="max-w-xl">{message || '알 수 없는 오류가 발생했습니다.'}</p>
          </>
        )}
        <Button variant={isReloading ? 'default' : 'solid'} onClick={this.reload}>
          {isReloading ? '수동으로 새로고침' : '새로고침'}
        </Button>
      </main>
    );
  }
}
