/*
 * Checks the clock, the tracing client and the trace headers against a pretended server. Requests
 * are recorded in `posted` and answered from `replies`, which a test can change while it runs.
 * Time is faked, so it moves only when a test advances it, and durations come out exact. The
 * client is used through its public methods, and what it sent is read back from the recorded
 * requests.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { SorvelClient } from './SorvelClient';
import type { Span } from './Span';
import { TimeSync } from './TimeSync';
import { TraceContext } from './TraceContext';

/** The server's clock runs 5 seconds ahead. */
const AHEAD_MS = 5000;

let posted: { path: string; body: unknown }[];
let replies: Record<string, () => unknown>;

beforeEach(() => {
  vi.useFakeTimers();
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
  posted = [];
  // The answers are functions so that the server's times are taken when a request arrives, not
  // when the test is set up.
  replies = {
    '/api/time/sync': () => ({
      serverReceiveTime: Date.now() + AHEAD_MS,
      serverSendTime: Date.now() + AHEAD_MS,
    }),
    '/api/config/check': () => ({}),
    '/api/traces': () => ({}),
  };
  vi.stubGlobal('fetch', async (address: string, options: RequestInit) => {
    const path = address.replace('http://trace', '');
    // The request is recorded before its reply is made, so one that fails as unreachable is still
    // found in `posted`.
    posted.push({ path, body: JSON.parse(String(options.body)) });
    return Response.json(replies[path]());
  });
  // Plain event targets accept listeners but offer nothing else of a page.
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('document', new EventTarget());
});

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const unreachable = () => {
  throw new Error('offline');
};
const clientWith = (options = {}) => new SorvelClient({ sorvelServerUrl: 'http://trace', ...options });
const begin = async (client: SorvelClient) => {
  const ready = client.init();
  // By default the clocks are compared with three samples and two pauses of 100 ms between them,
  // so 300 ms are enough. The promise is taken before and awaited after, because the pauses don't
  // end until time is advanced.
  await vi.advanceTimersByTimeAsync(300);
  await ready;
};
/**
 * Each body is a list of traces, so `[[trace]]` below picks the first trace of the first request.
 */
const tracesOf = () =>
  posted.filter(({ path }) => path === '/api/traces').map(({ body }) => body as Record<string, unknown>[]);

test('the clock follows the server, and stands by itself without one', async () => {
  const clock = new TimeSync({ sorvelServerUrl: 'http://trace' });
  expect([clock.isSynced(), clock.getTimeSinceLastSync()]).toEqual([false, Number.POSITIVE_INFINITY]);
  // Both calls share one comparison, hence three requests and not six. Asking and answering take
  // no time here, so each sample gives (5000 + 5000) / 2 = 5000.
  const compared = Promise.all([clock.sync(), clock.sync()]);
  await vi.advanceTimersByTimeAsync(300);
  await compared;
  expect([clock.getOffset(), posted.length]).toEqual([AHEAD_MS, 3]);

  // An answer without the two times makes every sample fail. A failed sample skips the pause, so
  // no time needs to be advanced. The offset of the earlier success stays.
  replies['/api/time/sync'] = () => ({ hello: 1 });
  await expect(clock.sync()).rejects.toThrow('All sync samples failed');
  expect(clock.toLocalTime(clock.getSyncedTime())).toBe(Date.now());
});

test('a finished trace tells of all its spans, by the clock of the server', async () => {
  const client = clientWith({ serviceName: 'kestrova' });
  await begin(client);
  const root = client.startTrace('save', { critical: true, metadata: { by: 'key', models: 1 } }) as Span;
  await vi.advanceTimersByTimeAsync(10);
  const child = root.startChild('write');
  await vi.advanceTimersByTimeAsync(20);
  // The root starts at 0, "write" at 10 and this span at 30. Its offset of 20 counts from its
  // parent, and its duration is 501 - 30 = 471.
  child.startChild('pack', { type: 'api', critical: true });
  await vi.advanceTimersByTimeAsync(471);
  // The tag replaces the value 1 given at the start and leaves `by` alone. Only the root is ended;
  // the open spans below it are still told, with "pack" lasting until this moment.
  root.setTag('models', 2).end();
  await vi.advanceTimersByTimeAsync(5000);

  const [[trace]] = tracesOf();
  // "write" isn't marked critical, so the critical path goes from "save" straight to "pack".
  expect(trace).toMatchObject({
    operationName: 'save',
    syncedStartTime: root.startTime + AHEAD_MS,
    duration: 501,
    status: 'slow',
    serviceName: 'kestrova',
    userId: 'anonymous',
    metadata: { by: 'key', models: 2 },
    criticalPath: [
      { name: 'save', type: 'frontend', duration: 501 },
      { name: 'pack', type: 'api', duration: 471 },
    ],
    spans: [
      { name: 'save', startOffset: 0 },
      { name: 'write', startOffset: 10, parentId: root.context.spanId, type: 'frontend' },
      { name: 'pack', startOffset: 20, parentId: child.context.spanId },
    ],
  });
  client.destroy();
});

test('traces wait while the server is away, and go in order once it is back', async () => {
  const client = clientWith({ batchSize: 2 });
  await begin(client);
  replies['/api/traces'] = unreachable;
  // The second trace fills the batch while the server is away. Nothing may be lost or change
  // places when the third one joins.
  for (const name of ['1', '2', '3']) client.startTrace(name).end();
  await vi.advanceTimersByTimeAsync(10);
  replies['/api/traces'] = () => ({});
  await vi.advanceTimersByTimeAsync(5000);
  // Failed attempts are recorded too, so only the last request shows what arrived.
  expect(
    tracesOf()
      .at(-1)
      ?.map(({ operationName }) => operationName),
  ).toEqual(['1', '2', '3']);
  client.destroy();
});

// Either switch turns recording off when it is false, even if the other is true. A rate of 0 is
// not taken over, and an answer without known fields changes nothing.
test.each([
  { reply: { enabled: false, trace: true }, isOn: false, rate: 1 },
  { reply: { trace: false }, isOn: false, rate: 1 },
  { reply: { sampleRate: 0 }, isOn: true, rate: 1 },
  { reply: { sampleRate: 0.5 }, isOn: true, rate: 0.5 },
  { reply: [], isOn: true, rate: 1 },
])('the server answers $reply: recording is $isOn at the rate $rate', async ({ reply, isOn, rate }) => {
  replies['/api/config/check'] = () => reply;
  const client = clientWith();
  await begin(client);
  expect([client.enabled, client.sampleRate]).toEqual([isOn, rate]);
  client.destroy();
});

test('a client destroyed while it sets itself up stays off', async () => {
  const client = clientWith();
  const ready = client.init();
  // This comes while `init` is still waiting. Its later steps must not set timers or turn the
  // client on again.
  client.destroy();
  await vi.advanceTimersByTimeAsync(300);
  await ready;
  expect([vi.getTimerCount(), client.enabled, client.startTrace('x').context]).toEqual([0, false, undefined]);
});

test('a wrapped request carries its trace, and no part of its query is told', async () => {
  // With a batch size of 1 the trace goes out as soon as it ends, so advancing by 0 is enough to
  // let pending promises finish. The wrapper works here without `init`.
  const client = clientWith({ batchSize: 1 });
  let sent: Headers | undefined;
  const request = client.wrapFetch(async (_address, options) => {
    sent = new Headers(options?.headers);
    return new Response(null, { status: 404 });
  });
  // The caller gets the 404 response as it is, although the trace counts it as an error.
  expect((await request('/save?모델정보=secret', { headers: { Accept: 'a/b' } })).status).toBe(404);
  await vi.advanceTimersByTimeAsync(0);
  const [[trace]] = tracesOf();
  expect(trace).toMatchObject({
    operationName: 'GET /save',
    status: 'error',
    error: { message: 'HTTP 404', code: 404 },
    metadata: { 'http.status_code': 404 },
  });
  expect(sent?.get('Accept')).toBe('a/b');
  const received = TraceContext.fromTraceparent(sent?.get('traceparent') ?? '');
  expect(received).toMatchObject({ serviceCallId: trace.serviceCallId, sampled: true });
  // Both headers must name the same sending span, which each reader returns as the parent.
  const { parentSpanId } = TraceContext.fromSorvelHeader(sent?.get('x-sorvel-trace') ?? '') ?? {};
  expect(parentSpanId).toBe(received?.parentSpanId);
});

// Five parts are one too many, and an empty text gives a single part. Neither is valid JSON, so
// the other reader refuses them as well.
test.each([
  { header: '00-abc-def-01', expected: { serviceCallId: 'abc', parentSpanId: 'def', sampled: true } },
  { header: '00-abc-def-00', expected: { sampled: false } },
  { header: '00-abc-def-01-9', expected: null },
  { header: '', expected: null },
])('the header "$header" is read as $expected', ({ header, expected }) => {
  const context = TraceContext.fromTraceparent(header);
  if (expected) expect(context).toMatchObject(expected);
  else expect([context, TraceContext.fromSorvelHeader(header)]).toEqual([null, null]);
});
