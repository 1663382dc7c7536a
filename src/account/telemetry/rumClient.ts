import { whenLeaving } from '@/core/support/whenLeaving';
import { startAutoTracking, stopAutoTracking } from './autoTracking';
import { ensureSessionId, flushMetrics, hasSessionId, startFlushTimer, stopFlushing } from './metricQueue';
import { collectPageLoadMetrics, collectWebVitals } from './pageMetrics';
import { type RumConfig, rumConfig, rumLog } from './rumConfig';
import type { SorvelClient } from './SorvelClient';
import { createSorvel } from './sorvelSdk';

const METRICS_PATH = '/api/client-metrics';

let tracing: SorvelClient | undefined;

/** Requests are only traced where the measurements go to a server of their own. */
function startTracing(): void {
  const sorvelServerUrl = rumConfig.endpoint.replace(METRICS_PATH, '');
  if (tracing || !sorvelServerUrl || sorvelServerUrl.endsWith(METRICS_PATH)) return;
  const { appName, sampleRate, maxBatchSize, flushInterval, slowThreshold } = rumConfig;
  tracing = createSorvel({
    serviceName: appName,
    sorvelServerUrl,
    sampleRate,
    batchSize: maxBatchSize,
    flushInterval,
    slowThreshold,
  });
  void tracing.init();
}

function start(): void {
  if (!hasSessionId()) {
    ensureSessionId();
    whenLeaving(() => void flushMetrics(true));
    collectPageLoadMetrics();
    void collectWebVitals();
  }
  startAutoTracking();
  startFlushTimer();
  startTracing();
}

/** Says where measurements go and under which name. Nothing is measured while `enabled` is false. */
export function initRum(config: Partial<RumConfig>): void {
  if (hasSessionId()) {
    rumLog('Already initialized');
    return;
  }
  Object.assign(rumConfig, config);
  if (!rumConfig.enabled) {
    rumLog('RUM is disabled');
    return;
  }
  rumLog('Initializing with config:', { ...rumConfig });
  start();
  rumLog('Initialized successfully');
}

/** Turns the measurements on or off, and tells which it is now. */
export function setRumEnabled(isOn: boolean): boolean {
  rumConfig.enabled = isOn;
  if (isOn) {
    start();
  } else {
    stopAutoTracking();
    stopFlushing();
    tracing?.destroy();
    tracing = undefined;
  }
  rumLog(isOn ? 'RUM enabled' : 'RUM disabled');
  return isOn;
}

export const isRumEnabled = (): boolean => rumConfig.enabled;
