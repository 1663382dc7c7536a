import { wait } from '@/core/support/wait';
import { DEFAULT_SERVER_URL, postJson } from './traceServer';

const PAUSE_BETWEEN_SAMPLES_MS = 100;

interface Options {
  sorvelServerUrl?: string;
  syncInterval?: number;
  sampleCount?: number;
}

interface Sample {
  /** How long the exchange was on its way. */
  rtt: number;
  offset: number;
}

/** Knows how far this machine's clock is from the tracing server's. */
export class TimeSync {
  readonly sorvelServerUrl: string;
  readonly syncInterval: number;
  readonly sampleCount: number;
  /** The server's clock minus this one, in milliseconds. */
  offset = 0;
  /** 0 before the first success. */
  lastSyncTime = 0;
  private syncPromise?: Promise<void>;
  private intervalId?: ReturnType<typeof setInterval>;
  private isStopped = false;

  constructor({ sorvelServerUrl, syncInterval, sampleCount }: Options = {}) {
    this.sorvelServerUrl = sorvelServerUrl || DEFAULT_SERVER_URL;
    this.syncInterval = syncInterval || 300_000;
    this.sampleCount = sampleCount || 3;
  }

  /** Fails when the server can't be asked, and then doesn't ask it again. */
  async start(): Promise<void> {
    this.isStopped = false;
    await this.sync();
    if (this.isStopped) return;
    clearInterval(this.intervalId);
    this.intervalId = setInterval(() => {
      this.sync().catch((error) => console.warn('[Sorvel TimeSync] Re-sync failed:', error.message));
    }, this.syncInterval);
  }

  stop(): void {
    this.isStopped = true;
    clearInterval(this.intervalId);
  }

  /** Whoever calls while the clocks are being compared waits for the same outcome. */
  sync(): Promise<void> {
    this.syncPromise ??= this.performSync().finally(() => {
      this.syncPromise = undefined;
    });
    return this.syncPromise;
  }

  private async performSync(): Promise<void> {
    let best: Sample | undefined;
    for (let number = 1; number <= this.sampleCount; number++) {
      try {
        const sample = await this.collectSample();
        if (!best || sample.rtt < best.rtt) best = sample;
        if (number < this.sampleCount) await wait(PAUSE_BETWEEN_SAMPLES_MS);
      } catch (error) {
        console.warn(`[Sorvel TimeSync] Sample ${number} failed:`, (error as Error).message);
      }
    }
    if (!best) throw new Error('All sync samples failed');
    this.offset = best.offset;
    this.lastSyncTime = Date.now();
    console.log(
      `[Sorvel TimeSync] Synced. Offset: ${best.offset.toFixed(2)}ms, RTT: ${best.rtt.toFixed(2)}ms`,
    );
  }

  private async collectSample(): Promise<Sample> {
    const asked = Date.now();
    const response = await postJson(`${this.sorvelServerUrl}/api/time/sync`, { clientTime: asked });
    const answered = Date.now();
    const { serverReceiveTime: received, serverSendTime: sent } = await response.json();
    // Without the server's times every later time would be no number.
    if (!Number.isFinite(received) || !Number.isFinite(sent)) throw new Error('No server times');
    return {
      rtt: answered - asked - (sent - received),
      offset: (received - asked + (sent - answered)) / 2,
    };
  }

  getSyncedTime = (): number => Date.now() + this.offset;
  toSyncedTime = (localTime: number): number => localTime + this.offset;
  toLocalTime = (serverTime: number): number => serverTime - this.offset;
  getOffset = (): number => this.offset;
  isSynced = (): boolean => this.lastSyncTime > 0;
  getTimeSinceLastSync = (): number =>
    this.lastSyncTime ? Date.now() - this.lastSyncTime : Number.POSITIVE_INFINITY;
}
