/*
 * Decides which operations are traced, collects their finished traces and posts them in batches. A
 * root span from `startTrace` reports back through `completeTrace` when it ends, and its trace
 * waits in `pendingTraces` until the batch is full, the interval is over or the page is left.
 * `init` has to run for the last two and for the server's settings; tracing itself works before.
 * `destroy` may come at any moment, so what goes on after a wait asks `isDestroyed` first.
 */
import { whenLeaving } from '@/core/support/whenLeaving';
import { spanNameOf } from './redactUrl';
import { NoopSpan, Span, type SpanOptions, type TraceRecord } from './Span';
import { TimeSync } from './TimeSync';
import { TraceContext } from './TraceContext';
import { DEFAULT_SERVER_URL, postJson } from './traceServer';

/** What waits while the server can't be reached. The oldest go first. */
const MOST_PENDING = 1000;

export interface SorvelOptions {
  serviceName?: string;
  sorvelServerUrl?: string;
  userId?: string;
  enabled?: boolean;
  /** Share of traces that are recorded, from 0 to 1. */
  sampleRate?: number;
  batchSize?: number;
  flushInterval?: number;
  slowThreshold?: number;
}

type PendingTrace = TraceRecord & {
  serviceName: string;
  userId: string;
  status: 'error' | 'slow' | 'success';
};

type Fetch = typeof fetch;

/** Times operations and requests, and sends the finished traces to the tracing server. */
export class SorvelClient {
  readonly serviceName: string;
  readonly sorvelServerUrl: string;
  readonly userId: string;
  enabled: boolean;
  sampleRate: number;
  readonly batchSize: number;
  readonly flushInterval: number;
  readonly slowThreshold: number;
  readonly timeSync: TimeSync;
  /**
   * Oldest first. `flush` puts a new array in its place instead of emptying it, so nobody should
   * hold on to the array.
   */
  pendingTraces: PendingTrace[] = [];
  /** What the server last said of the settings. */
  config: unknown = null;
  private flushTimer?: ReturnType<typeof setInterval>;
  private stopListening?: () => void;
  /**
   * Kept apart from `enabled`, which a reply of the server may switch on again.
   */
  private isDestroyed = false;

  constructor(options: SorvelOptions = {}) {
    this.serviceName = options.serviceName || 'frontend';
    this.sorvelServerUrl = options.sorvelServerUrl || DEFAULT_SERVER_URL;
    this.userId = options.userId || 'anonymous';
    this.enabled = options.enabled !== false;
    this.sampleRate = options.sampleRate || 1;
    this.batchSize = options.batchSize || 10;
    this.flushInterval = options.flushInterval || 5000;
    this.slowThreshold = options.slowThreshold || 500;
    this.timeSync = new TimeSync({ sorvelServerUrl: this.sorvelServerUrl });
  }

  /** Never fails: without the server, traces go by the local clock and wait. */
  async init(): Promise<void> {
    // A client that is switched off here never asks for the settings, so the server can't switch
    // it on.
    if (!this.enabled) {
      if (!this.isDestroyed) console.log('[Sorvel] SDK disabled');
      return;
    }
    try {
      await this.timeSync.start();
    } catch (error) {
      console.warn('[Sorvel] Time sync failed, using local time:', (error as Error).message);
    }
    await this.loadConfig();
    // `destroy` may have run during the waits above; a timer started now would never be cleared.
    if (this.isDestroyed) return;
    this.flushTimer = setInterval(() => void this.flush(), this.flushInterval);
    this.stopListening = whenLeaving(() => void this.flush(true));
    console.log('[Sorvel] SDK initialized');
  }

  private async loadConfig(): Promise<void> {
    if (this.isDestroyed) return;
    try {
      const { serviceName, userId } = this;
      const response = await postJson(`${this.sorvelServerUrl}/api/config/check`, { serviceName, userId });
      const reply: unknown = await response.json();
      // Asked again after the answer: a late reply must not enable a destroyed client.
      if (this.isDestroyed || typeof reply !== 'object' || !reply) return;
      this.config = reply;
      const { enabled, trace, sampleRate } = reply as Record<string, unknown>;
      if (typeof enabled === 'boolean') this.enabled = enabled;
      else if (typeof trace === 'boolean') this.enabled = trace;
      if (typeof sampleRate === 'number' && sampleRate) this.sampleRate = sampleRate;
    } catch (error) {
      console.warn('[Sorvel] Config load failed:', error);
    }
  }

  /** Drops what waits. From now on nothing is recorded. */
  destroy(): void {
    this.isDestroyed = true;
    this.enabled = false;
    this.timeSync.stop();
    clearInterval(this.flushTimer);
    this.stopListening?.();
    this.pendingTraces = [];
    console.log('[Sorvel] SDK destroyed');
  }

  /**
   * Drawn once for a whole trace, since children come from their span and not from here.
   * `Math.random()` stays below 1, so a rate of 1 records everything and 0.25 about a quarter.
   */
  startTrace(operationName: string, options?: SpanOptions): Span | NoopSpan {
    if (!this.enabled || Math.random() >= this.sampleRate) return new NoopSpan();
    const context = new TraceContext({
      syncedStartTime: this.timeSync.getSyncedTime(),
      offset: this.timeSync.getOffset(),
    });
    return new Span(this, context, operationName, options);
  }

  completeTrace(root: Span): void {
    if (this.isDestroyed) return;
    // Exactly the threshold is not slow yet: with 500, a trace of 500 ms is a success and one of
    // 501 ms slow. An error counts before slowness.
    const isSlow = (root.duration ?? 0) > this.slowThreshold;
    this.pendingTraces.push({
      ...root.toTrace(),
      serviceName: this.serviceName,
      userId: this.userId,
      status: root.error ? 'error' : isSlow ? 'slow' : 'success',
    });
    if (this.pendingTraces.length >= this.batchSize) void this.flush();
  }

  private async flush(isLeaving = false): Promise<void> {
    const batch = this.pendingTraces;
    if (batch.length === 0) return;
    // Taken out before the request starts: what finishes meanwhile lands in the new array, and a
    // second flush can't send this batch again.
    this.pendingTraces = [];
    const address = `${this.sorvelServerUrl}/api/traces`;
    // A page that is being left can't wait for an answer, but the browser still delivers a beacon.
    // This batch doesn't come back to the waiting ones.
    if (isLeaving && 'sendBeacon' in navigator) {
      navigator.sendBeacon(address, JSON.stringify(batch));
      return;
    }
    try {
      await postJson(address, batch);
    } catch (error) {
      console.warn('[Sorvel] Flush failed:', error);
      // The failed batch is older and goes in front, so that the cut hits the oldest: 10 failed
      // and 995 new ones make 1005, of which the first 5 are dropped.
      if (!this.isDestroyed) this.pendingTraces = [...batch, ...this.pendingTraces].slice(-MOST_PENDING);
    }
  }

  /** A request function that does what the given one does, and traces it. */
  wrapFetch(request: Fetch): Fetch {
    return async (address, options = {}) => {
      const url = address instanceof Request ? address.url : String(address);
      const name = spanNameOf(options.method || 'GET', url);
      const span = this.startTrace(name, { type: 'api', critical: true });
      const headers = new Headers(options.headers);
      headers.set('x-sorvel-trace', span.context?.toSorvelHeader() ?? '');
      headers.set('traceparent', span.context?.toTraceparent() ?? '');
      try {
        const response = await request(address, { ...options, headers });
        span.setTag('http.status_code', response.status);
        // `fetch` doesn't fail on a status like 404, so the error is noted here while the caller
        // still gets the response.
        if (!response.ok) span.setError({ message: `HTTP ${response.status}`, code: response.status });
        return response;
      } catch (error) {
        span.setError(error);
        throw error;
      } finally {
        // Runs before the caller gets the response or the error. With the browser's `fetch` the
        // time covers the wait for the headers, not the reading of the body.
        span.end();
      }
    };
  }
}
