/*
 * Checks the page measurements in a real browser, from the public calls down to the batches that
 * would be sent. A replaced fetch records the batches and answers all other requests through
 * `answer`, which a test may change. The measuring modules keep their state between tests, so each
 * test turns monitoring on itself and the cleanup turns it off again, which also empties the
 * queue.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { trackApiCall, trackError } from './autoTracking';
import { flushMetrics } from './metricQueue';
import { redactedPageUrl, redactUrl } from './redactUrl';
import { initRum, isRumEnabled, setRumEnabled } from './rumClient';

interface Batch {
  metrics: { type: string; data: Record<string, unknown> }[];
  meta: Record<string, unknown>;
}

let batches: (Batch & { keepalive?: boolean })[];
let answer: () => Response;
const realFetch = window.fetch;

beforeEach(() => {
  [batches, answer] = [[], () => new Response('{}')];
  // This must be in place before monitoring starts, because the tracking wraps whichever fetch it
  // finds then.
  window.fetch = async (input, options) => {
    if (!String(input).includes('/api/client-metrics')) return answer();
    batches.push({ ...JSON.parse(String(options?.body)), keepalive: options?.keepalive });
    return new Response('{}');
  };
  // Only the first call takes its settings in and leaves monitoring off. Once a test has turned it
  // on, a session id exists and later calls return early, with the settings still in place. The
  // endpoint is a bare path, so no tracing starts either.
  initRum({ endpoint: '/api/client-metrics', appVersion: '9', enabled: false });
});

afterEach(() => {
  // Monitoring goes off first, since that puts the recording fetch back; the real one must be set
  // last.
  setRumEnabled(false);
  window.fetch = realFetch;
});

/**
 * The page's own load times and vitals can share a batch, so tests look at one type at a time.
 */
const toldOf = (type: string) =>
  batches
    .flatMap(({ metrics }) => metrics)
    .filter((each) => each.type === type)
    .map(({ data }) => data);

test('nothing is measured until monitoring is on, and nothing after it', async () => {
  expect(isRumEnabled()).toBe(false);
  trackApiCall('/before', 'get', 200, 1);
  const own = window.fetch;
  // Turning it on twice must not wrap fetch twice, or the request below would be told twice.
  expect([setRumEnabled(true), setRumEnabled(true)]).toEqual([true, true]);
  await fetch('/api/chat?token=abc&name=x', { method: 'post' });
  answer = () => {
    throw new Error('offline');
  };
  await expect(fetch(new Request('/gone'))).rejects.toThrow('offline');
  // Status 400 is the first one past the successes, and 1.4 is rounded to 1.
  trackApiCall('/refused', 'get', 400, 1.4);
  await flushMetrics();
  expect(toldOf('api_call')).toEqual([
    {
      url: '/api/chat?token=%5BREDACTED%5D&name=%5BREDACTED%5D',
      method: 'POST',
      statusCode: 200,
      duration: expect.any(Number),
      success: true,
      type: 'fetch',
    },
    expect.objectContaining({ url: '/gone', statusCode: 0, success: false, error: 'offline' }),
    { url: '/refused', method: 'GET', statusCode: 400, duration: 1, success: false },
  ]);
  expect(batches[0].meta).toMatchObject({ appName: 'kestrova', appVersion: '9' });

  // This call waits in the queue when monitoring goes off and is lost with it, so the count below
  // stays at three.
  trackApiCall('/dropped', 'get', 200, 1);
  expect(setRumEnabled(false)).toBe(false);
  expect(window.fetch).toBe(own);
  setRumEnabled(true);
  await flushMetrics();
  expect(toldOf('api_call')).toHaveLength(3);
});

test('the fiftieth measurement sends them all; errors are cut, and resize notices left out', async () => {
  setRumEnabled(true);
  const error = new Error('broken');
  error.stack = 'x'.repeat(2000);
  trackError(error);
  trackError(new Error('ResizeObserver loop limit exceeded'));
  trackError('text');
  // Two errors count, the resize notice doesn't, and with these 47 calls there are 49 entries. The
  // call after the loop is the fiftieth.
  for (let count = 0; count < 47; count++) trackApiCall('/a', 'get', 200, 1);
  // What the page itself measured may have filled the batch before.
  trackApiCall('/a', 'get', 200, 1);
  await expect.poll(() => batches.length).toBeGreaterThan(0);
  const [first, second, ...others] = toldOf('error');
  expect([first.message, (first.stack as string).length, second.name]).toEqual(['broken', 1000, 'Error']);
  expect(others).toEqual([]);
});

test('a batch too big to outlive the page is sent as an ordinary request', async () => {
  setRumEnabled(true);
  // Each of these characters takes three bytes, so the message alone has 90,000 bytes. Its 30,000
  // characters would still pass if the limit counted characters.
  trackError(new Error('가'.repeat(30_000)));
  await flushMetrics();
  trackError(new Error('small'));
  await flushMetrics();
  expect(batches.map(({ keepalive }) => keepalive)).toEqual([false, true]);
});

const redacted = (query: Record<string, string>) => `?${new URLSearchParams(query)}`;

// A repeated parameter becomes a single one, host and fragment are dropped, and an address that
// can't be parsed is cut at its query.
test.each([
  ['/a?key=1&mdlrmdlId=2&key=3', `/a${redacted({ key: '[REDACTED]', mdlrmdlId: '2' })}`],
  [
    'https://far.example/save?저장구분=신규&모델정보=고객#x',
    `/save${redacted({ 저장구분: '신규', 모델정보: '[REDACTED]' })}`,
  ],
  ['/users?검색어=김하나', `/users${redacted({ 검색어: '[REDACTED]' })}`],
  ['http://[?검색어=김하나', 'http://['],
])('%s is told as %s', (address, expected) => {
  expect(redactUrl(address)).toBe(expected);
});

test('the address of the page is told without the codes in it', () => {
  expect(redactedPageUrl('https://k.example/?code=1#/sign-in?oauthUserData=2&a=3')).toBe(
    'https://k.example/?code=%5BREDACTED%5D#/sign-in?oauthUserData=%5BREDACTED%5D&a=%5BREDACTED%5D',
  );
});
