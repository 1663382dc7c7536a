/*
 * Checks how the service counts tokens, with a set clock and the browser's real localStorage. Each
 * service is built for one moment, so a later day or a second window is just another instance that
 * reads the same stored entry. Storage is emptied before each test, since counts would otherwise
 * add up from one test to the next.
 */
import { beforeEach, expect, test } from 'vitest';
import { formatTokenCount, TokenUsageService } from './TokenUsageService';

const usage = { promptTokens: 30, completionTokens: 12, totalTokens: 42 };
/**
 * The clock makes a new Date at each call, because the service moves the one it gets when it looks
 * for the oldest day to keep.
 */
const at = (time: string) => new TokenUsageService(() => new Date(time));

beforeEach(() => localStorage.clear());

test('tokens are counted by model family, and by day for a week', () => {
  const today = at('2026-12-24T23:00:00Z');
  today.addUsage('Claude-3-Sonnet', usage);
  today.addUsage('deepseek-chat', usage);
  today.addUsage(undefined, usage);
  today.addUsage('gemini-pro', usage);
  today.addUsage('gemini-pro', undefined);
  // A missing model name counts as deepseek, hence 2 requests and 30 + 30 prompt tokens; the call
  // without usage adds no request to gemini-pro.
  expect(today.getSessionUsage()).toMatchObject({
    claude: { totalTokens: 42, requestCount: 1 },
    deepseek: { promptTokens: 60, completionTokens: 24, totalTokens: 84, requestCount: 2 },
    'gemini-pro': { requestCount: 1 },
  });

  const nextWeek = at('2026-12-31T12:00:00Z');
  expect(nextWeek.getSessionUsage().claude.requestCount).toBe(0);
  expect(nextWeek.getTodayUsage().claude.requestCount).toBe(0);
  nextWeek.addUsage('claude', usage);
  const days = () => Object.keys(JSON.parse(localStorage.getItem('token_usage_daily') ?? ''));
  // Seven days before the 31st is the 24th, which just stays; one day later it goes.
  expect(days()).toEqual(['2026-12-24', '2026-12-31']);
  at('2027-01-01T12:00:00Z').addUsage('claude', usage);
  expect(days()).toEqual(['2026-12-31', '2027-01-01']);
  expect(at('2026-12-31T13:00:00Z').getTodayUsage().claude).toEqual({ ...usage, requestCount: 1 });
});

test('two windows count together', () => {
  const [first, second] = [at('2026-12-24T12:00:00Z'), at('2026-12-24T12:00:00Z')];
  // The second page reads the first one's count before it adds its own, and the first then reads
  // both.
  for (const page of [first, second, first]) page.addUsage('claude', usage);
  expect(first.getTodayUsage().claude.requestCount).toBe(3);
});

test.each(['{kaputt', '[]', '{"2026-12-24":{"claude":7,"deepseek":{"totalTokens":"x"}}}'])(
  'damaged counts %s start anew',
  (stored) => {
    localStorage.setItem('token_usage_daily', stored);
    const service = at('2026-12-24T12:00:00Z');
    service.addUsage('claude', usage);
    expect(service.getTodayUsage()).toMatchObject({
      claude: { totalTokens: 42 },
      deepseek: { totalTokens: 0 },
    });
  },
);

test.each([
  [999, '999'],
  [1240, '1.2K'],
  [999_999, '1000.0K'],
  [1_500_000, '1.5M'],
])('%d tokens are shown as %s', (count, text) => {
  expect(formatTokenCount(count)).toBe(text);
});
