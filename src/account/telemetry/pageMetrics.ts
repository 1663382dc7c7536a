/*
 * Measures how the page loaded and how it feels to use, and queues the results as metrics. Load
 * times are read once, shortly after the load event, from the browser's navigation record or its
 * older counterpart. The vitals come from observers set up here and from the web-vitals library,
 * which is loaded on demand. Each part catches its own failures, so one that breaks only logs and
 * leaves the others working.
 */
import { messageOf } from '@/core/support/UserError';
import { queueMetric } from './metricQueue';
import { rumLog } from './rumConfig';

/** By then the browser has closed the record of the page's load event. */
const SETTLING_MS = 100;
const CLS_INTERVAL_MS = 30_000;

type Rating = 'good' | 'needs-improvement' | 'poor';

/**
 * The two bounds are exclusive: an LCP of 2499 is good, 2500 needs improvement and 4000 is poor.
 * LCP and FID are in milliseconds, while CLS has no unit.
 */
const LIMITS = { LCP: [2500, 4000], FID: [100, 300], CLS: [0.1, 0.25] };

function queueVital(name: keyof typeof LIMITS, value: number): void {
  const [good, fair] = LIMITS[name];
  const rating: Rating = value < good ? 'good' : value < fair ? 'needs-improvement' : 'poor';
  queueMetric({ type: 'web_vital', data: { name, value, rating } });
}

const paintTime = (name: string) =>
  Math.round(performance.getEntriesByName(name, 'paint')[0]?.startTime ?? 0);

function describePageLoad() {
  // Either record may be missing, so everything below works with one of them. With neither there
  // is nothing to report.
  const [entry] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  const old = performance.timing;
  if (!entry && !old) return;
  type Moment = keyof PerformanceTiming & keyof PerformanceNavigationTiming;
  // A difference of 0 or NaN is falsy and moves on to the older record, then to 0. A request start
  // of 120 and a response start of 200 give 80.
  const between = (from: Moment, to: Moment) =>
    (entry && Number(entry[to]) - Number(entry[from])) || (old && Number(old[to]) - Number(old[from])) || 0;
  // The entry counts from the start of the navigation, but the older record holds clock times, so
  // its start is subtracted. A moment not reached is 0 there and must stay 0 instead of turning
  // into a huge negative number.
  const sinceStart = (moment: Moment) =>
    Number(entry?.[moment]) || (old?.[moment] ? Number(old[moment]) - old.navigationStart : 0);
  // The start is 0 when no secure connection was made; subtracting it would then pass off the
  // whole time up to `connectEnd` as the handshake.
  const isSecure = (timing?: { secureConnectionStart: number }) => (timing?.secureConnectionStart ?? 0) > 0;
  const ssl = isSecure(entry)
    ? entry.connectEnd - entry.secureConnectionStart
    : isSecure(old)
      ? old.connectEnd - old.secureConnectionStart
      : 0;
  return {
    url: window.location.pathname,
    dns: between('domainLookupStart', 'domainLookupEnd'),
    tcp: between('connectStart', 'connectEnd'),
    ssl,
    ttfb: between('requestStart', 'responseStart'),
    download: between('responseStart', 'responseEnd'),
    domInteractive: sinceStart('domInteractive'),
    domComplete: sinceStart('domComplete'),
    loadComplete: sinceStart('loadEventEnd'),
    firstPaint: paintTime('first-paint'),
    firstContentfulPaint: paintTime('first-contentful-paint'),
    resourceCount: performance.getEntriesByType('resource').length,
    transferSize: entry?.transferSize ?? 0,
    encodedBodySize: entry?.encodedBodySize ?? 0,
    decodedBodySize: entry?.decodedBodySize ?? 0,
    navigationType: entry?.type ?? 'navigate',
  };
}

/** Measures how the page came up. */
export function collectPageLoadMetrics(): void {
  const collect = () =>
    setTimeout(() => {
      try {
        const data = describePageLoad();
        if (!data) return;
        queueMetric({ type: 'page_load', data });
        rumLog('Page Load:', data);
      } catch (error) {
        rumLog('Page load metrics collection failed:', messageOf(error));
      }
    }, SETTLING_MS);
  // The load event doesn't come again on a page that is already complete, so waiting for it would
  // report nothing.
  if (document.readyState === 'complete') collect();
  else window.addEventListener('load', collect, { once: true });
}

function observe<Entry extends PerformanceEntry>(type: string, take: (entries: Entry[]) => void): void {
  // With `buffered`, entries from before the observer existed are delivered too.
  new PerformanceObserver((list) => take(list.getEntries() as Entry[])).observe({ type, buffered: true });
}

/** Measures how the page feels, for as long as it lives. */
export async function collectWebVitals(): Promise<void> {
  if (!('PerformanceObserver' in window)) return rumLog('PerformanceObserver not available');
  try {
    observe('largest-contentful-paint', (entries) => {
      // A new entry comes when something larger is painted, so the last is the largest so far. A
      // later batch queues a further value.
      const last = entries.at(-1);
      if (last) queueVital('LCP', Math.round(last.startTime));
    });
    observe<PerformanceEventTiming>('first-input', (entries) => {
      for (const entry of entries) queueVital('FID', Math.round(entry.processingStart - entry.startTime));
    });
    // This sum is never reset: each report holds the total so far, not what was added since the
    // last one. Shifts soon after an input are left out as expected.
    let shifted = 0;
    observe<PerformanceEntry & { value: number; hadRecentInput: boolean }>('layout-shift', (entries) => {
      for (const entry of entries) if (!entry.hadRecentInput) shifted += entry.value;
    });
    setInterval(() => {
      if (shifted > 0) queueVital('CLS', Number(shifted.toFixed(3)));
    }, CLS_INTERVAL_MS);
  } catch (error) {
    rumLog('Web Vitals collection error:', messageOf(error));
  }
  try {
    const { onFCP, onTTFB, onINP } = await import('web-vitals');
    for (const listen of [onFCP, onTTFB, onINP]) {
      listen(({ name, value, rating, delta, navigationType }) => {
        const data = { name, value: Math.round(value), rating, delta, navigationType };
        queueMetric({ type: 'web_vital', data });
        rumLog(`${name}:`, value, rating);
      });
    }
  } catch {
    rumLog('web-vitals not available, observers only');
  }
}
