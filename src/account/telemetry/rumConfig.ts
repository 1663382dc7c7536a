/**
 * Holds the telemetry settings in one shared object that is changed in place. Readers look fields
 * up when they run, so later changes reach them, but a running flush timer keeps its interval.
 */
export interface RumConfig {
  /** Where the measurements go. */
  endpoint: string;
  appName: string;
  appVersion: string;
  /** Share of requests that are reported, from 0 to 1. */
  sampleRate: number;
  flushInterval: number;
  maxBatchSize: number;
  slowThreshold: number;
  debug: boolean;
  enabled: boolean;
}

export const rumConfig: RumConfig = {
  endpoint: '/api/client-metrics',
  appName: 'kestrova',
  appVersion: '1.0.0',
  sampleRate: 1,
  flushInterval: 10_000,
  maxBatchSize: 50,
  slowThreshold: 500,
  debug: false,
  enabled: true,
};

export function rumLog(...parts: unknown[]): void {
  if (rumConfig.debug) console.log('[RUM]', ...parts);
}
