/*
 * Turns requests and uncaught errors of the page into metrics for the queue. Starting swaps in a
 * fetch that times each request and hands the result to `trackApiCall`, and adds two window
 * listeners that hand errors to `trackError`. Other code may call both functions directly.
 * `stopListening` holds the way to undo all this, and its presence marks that tracking is on.
 */
import { messageOf } from '@/core/support/UserError';
import { queueMetric } from './metricQueue';
import { replaceFetch } from './pageFetch';
import { redactedPageUrl, redactUrl } from './redactUrl';
import { rumConfig, rumLog } from './rumConfig';

const MOST_STACK = 1000;

let stopListening: (() => void) | undefined;

export function trackApiCall(
  url: string,
  method: string,
  statusCode: number,
  duration: number,
  extra: Record<string, unknown> = {},
): void {
  // The random number stays below 1, so a rate of 1 keeps every call and a rate of 0 keeps none.
  if (Math.random() >= rumConfig.sampleRate) return;
  // Redirects count as success. Status 0, which stands for a request without an answer, doesn't.
  const success = statusCode >= 200 && statusCode < 400;
  const [address, name, took] = [redactUrl(url), method.toUpperCase(), Math.round(duration)];
  const data = { url: address, method: name, statusCode, duration: took, success, ...extra };
  queueMetric({ type: 'api_call', data });
  rumLog('API Call:', name, address, statusCode, `${took}ms`);
}

export function trackError(cause: unknown, extra: Record<string, unknown> = {}): void {
  const message = messageOf(cause);
  if (message.includes('ResizeObserver')) return;
  // Anything can be thrown, even null or a string. Those have no stack, and their name falls back
  // to "Error".
  const { stack, name } = (cause ?? {}) as Partial<Error>;
  queueMetric({
    type: 'error',
    data: {
      message,
      stack: stack?.slice(0, MOST_STACK),
      name: name || 'Error',
      url: redactedPageUrl(),
      ...extra,
    },
  });
  rumLog('Error:', message);
}

const addressOf = (input: RequestInfo | URL) => (input instanceof Request ? input.url : String(input));

/** Does what `request` does, and reports how long it took. */
const createTrackedFetch =
  (request: typeof fetch): typeof fetch =>
  async (input, options) => {
    const address = addressOf(input);
    // Requests that deliver measurements pass unreported, or each delivery would give rise to a
    // new measurement.
    if (address.includes('/metrics') || address.includes('/api/client-metrics'))
      return request(input, options);
    const started = performance.now();
    const method = options?.method || (input instanceof Request ? input.method : 'GET');
    const report = (status: number, extra = {}) =>
      trackApiCall(address, method, status, performance.now() - started, { type: 'fetch', ...extra });
    try {
      const response = await request(input, options);
      // The time ends when the response arrives; its body is left unread for the caller.
      report(response.status);
      return response;
    } catch (error) {
      report(0, { error: messageOf(error) });
      throw error;
    }
  };

/** Reports every request and every uncaught error of the page. */
export function startAutoTracking(): void {
  // A second start would wrap the wrapped fetch again and report each request twice.
  if (stopListening) {
    rumLog('Auto tracking already enabled or not in browser');
    return;
  }
  const restoreFetch = replaceFetch(createTrackedFetch);
  const onError = ({ error, message, filename, lineno, colno }: ErrorEvent) =>
    trackError(error ?? new Error(message), { filename, lineno, colno, type: 'error' });
  const onRejection = ({ reason }: PromiseRejectionEvent) =>
    trackError(reason, { type: 'unhandledrejection' });
  window.addEventListener('error', onError);
  window.addEventListener('unhandledrejection', onRejection);
  stopListening = () => {
    restoreFetch();
    window.removeEventListener('error', onError);
    window.removeEventListener('unhandledrejection', onRejection);
  };
  rumLog('Auto tracking enabled');
}

export function stopAutoTracking(): void {
  if (!stopListening) return;
  stopListening();
  stopListening = undefined;
  rumLog('Auto tracking disabled');
}
