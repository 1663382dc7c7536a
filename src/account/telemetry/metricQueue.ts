/*
 * Collects metrics in memory and sends them in batches. `queueMetric` adds to the queue and
 * flushes once it is full, a timer flushes what is left over, and a caller can flush as the page
 * is left. The session id, the queue and the timer are shared by the whole module, so entries
 * carry whatever id is set when they are queued.
 */
import { messageOf } from '@/core/support/UserError';
import { pageFetch } from './pageFetch';
import { redactedPageUrl } from './redactUrl';
import { rumConfig, rumLog } from './rumConfig';

export interface RumMetric {
  type: 'web_vital' | 'page_load' | 'api_call' | 'error';
  data: Record<string, unknown>;
}

/** Browsers refuse longer requests that are to outlive the page. */
const MOST_KEPT_ALIVE_BYTES = 60_000;

let sessionId: string | null = null;
let queue: object[] = [];
let timer: ReturnType<typeof setInterval> | undefined;

/**
 * Callers use this as the mark that the setup needed once per page has already run.
 */
export const hasSessionId = (): boolean => sessionId !== null;

/** Gives the page an id of its own, for as long as it lives. */
export function ensureSessionId(): void {
  const chance = Math.random().toString(36).slice(2, 11);
  sessionId ??= `rum_${Date.now().toString(36)}_${chance}`;
}

/** Drops what is measured while monitoring is off. */
export function queueMetric({ type, data }: RumMetric): void {
  const { enabled, appName, appVersion, maxBatchSize } = rumConfig;
  if (!enabled) return;
  queue.push({
    type,
    timestamp: Date.now(),
    sessionId,
    data,
    appName,
    appVersion,
    userAgent: navigator.userAgent,
    pageUrl: redactedPageUrl(),
  });
  if (queue.length >= maxBatchSize) void flushMetrics();
}

export function startFlushTimer(): void {
  // Clearing first keeps a repeated start from leaving two timers running.
  clearInterval(timer);
  timer = setInterval(() => void flushMetrics(), rumConfig.flushInterval);
}

/** Stops sending, and drops what waits. */
export function stopFlushing(): void {
  clearInterval(timer);
  queue = [];
}

/** A batch that can't be sent is dropped. */
export async function flushMetrics(isLeaving = false): Promise<void> {
  const { endpoint, appName, appVersion } = rumConfig;
  if (queue.length === 0 || !endpoint) return;
  // The queue is swapped before anything is awaited. What is measured during the request lands in
  // the next batch, and two flushes can't send the same entries.
  const metrics = queue;
  queue = [];
  rumLog('Flushing metrics:', metrics.length);
  const meta = {
    appName,
    appVersion,
    sessionId,
    timestamp: Date.now(),
    userAgent: navigator.userAgent,
    url: redactedPageUrl(),
  };
  const body = JSON.stringify({ metrics, meta });
  try {
    // A beacon is handed to the browser, which sends it even after the page is gone. No answer can
    // be read.
    if (isLeaving && 'sendBeacon' in navigator) {
      navigator.sendBeacon(endpoint, body);
      return;
    }
    // `pageFetch` goes past the tracked fetch. The size is taken in bytes, since one character can
    // need several.
    const response = await pageFetch(endpoint, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body,
      keepalive: new Blob([body]).size < MOST_KEPT_ALIVE_BYTES,
    });
    if (!response.ok) rumLog('Flush response: ', response.status, response.statusText);
  } catch (error) {
    rumLog('Flush failed:', messageOf(error));
  }
}
