/*
 * Adds up the tokens of each answer twice: in memory for the session, and by day in an entry of
 * the browser's storage that all windows share. Each change to a day first reads the entry again,
 * then replaces today's counters and writes all the days back; without that order one window would
 * overwrite what another has counted. Days that are too old drop out on reading, and so vanish
 * from storage with the next write.
 */
import { browserStorage } from '@/core/storage/browserStorage';
import { forgetBetweenUsers } from '@/core/storage/forgetUser';
import { logInfo } from '@/core/support/logging';

import { completeFrom, isRecord } from '@/core/support/nested';

import type { TokenUsage } from './records';

export interface UsageCounters extends TokenUsage {
  requestCount: number;
}

/** Counters by model family: "deepseek", "claude" and whichever else has answered. */
export type UsageByFamily = Record<string, UsageCounters>;

const STORAGE_ENTRY = 'token_usage_daily';
const KEPT_DAYS = 7;

const noUsage = (): UsageCounters => ({
  promptTokens: 0,
  completionTokens: 0,
  totalTokens: 0,
  requestCount: 0,
});
const noFamilies = (): UsageByFamily => ({ deepseek: noUsage(), claude: noUsage() });

/**
 * The name as a whole is its own family when neither known one is in it: "Claude-3-Sonnet" gives
 * "claude", "gemini-pro" stays, and an empty or missing name gives "deepseek".
 */
function familyOf(model = ''): string {
  const name = model.toLowerCase() || 'deepseek';
  return ['claude', 'deepseek'].find((family) => name.includes(family)) ?? name;
}

function withUsage(families: UsageByFamily, family: string, usage: TokenUsage): UsageByFamily {
  const before = families[family] ?? noUsage();
  const after = {
    promptTokens: before.promptTokens + usage.promptTokens,
    completionTokens: before.completionTokens + usage.completionTokens,
    totalTokens: before.totalTokens + usage.totalTokens,
    requestCount: before.requestCount + 1,
  };
  // A new record, so one that a caller got from getSessionUsage() before doesn't change under it.
  return { ...families, [family]: after };
}

/** Counts what the language models cost: since the page was opened, and by UTC day for a week. */
export class TokenUsageService {
  private session = noFamilies();
  private days: Record<string, UsageByFamily>;
  /**
   * False after a write that failed. Memory then holds more than storage, and reading again would
   * lose those counts.
   */
  private isWritten = true;

  constructor(private readonly now: () => Date = () => new Date()) {
    this.days = this.load();
  }

  addUsage(model: string | undefined, usage: TokenUsage | undefined): void {
    if (!usage) return;
    const family = familyOf(model);
    this.session = withUsage(this.session, family, usage);
    this.readAgain();
    this.setToday(withUsage(this.getTodayUsage(), family, usage));
    logInfo(`Token usage added for ${family}:`, this.session[family], this.getTodayUsage()[family]);
  }

  getSessionUsage(): UsageByFamily {
    return this.session;
  }

  /**
   * Answers from memory: what other windows have added shows only after this one has read the
   * entry again.
   */
  getTodayUsage(): UsageByFamily {
    return this.days[this.today()] ?? noFamilies();
  }

  resetSessionUsage(): void {
    this.session = noFamilies();
  }

  resetTodayUsage(): void {
    this.readAgain();
    this.setToday(noFamilies());
  }

  /**
   * Empties memory only; the stored entry is not touched here.
   */
  forget(): void {
    this.resetSessionUsage();
    this.days = {};
  }

  private today(): string {
    return this.now().toISOString().slice(0, 10);
  }

  private load(): Record<string, UsageByFamily> {
    const oldest = this.now();
    // Changes the Date that now() returned, so a clock must give a new one each time. Going below
    // 1 is fine: from 1 January, day -6 is 25 December.
    oldest.setDate(oldest.getDate() - KEPT_DAYS);
    const firstDay = oldest.toISOString().slice(0, 10);
    const stored = browserStorage.getRecord(STORAGE_ENTRY);
    // ISO dates sort as text. On 2026-12-31 the first day is 2026-12-24, so today and the seven
    // days before it stay.
    const days = isRecord(stored) ? Object.entries(stored).filter(([day]) => day >= firstDay) : [];
    return Object.fromEntries(days.map(([day, families]) => [day, readFamilies(families)]));
  }

  /** Other windows count as well. */
  private readAgain(): void {
    if (this.isWritten) this.days = this.load();
  }

  private setToday(families: UsageByFamily): void {
    this.days[this.today()] = families;
    this.isWritten = browserStorage.setRecord(STORAGE_ENTRY, this.days);
  }
}

/**
 * Both standard families are there even if storage lacks them, and damaged counters fall back to
 * zeros.
 */
function readFamilies(stored: unknown): UsageByFamily {
  const families = isRecord(stored) ? Object.entries(stored) : [];
  return {
    ...noFamilies(),
    ...Object.fromEntries(families.map(([family, counters]) => [family, completeFrom(noUsage(), counters)])),
  };
}

export function formatTokenCount(count: number): string {
  // The limit is checked before rounding, so 999,999 is shown as "1000.0K", not "1.0M".
  if (count >= 1_000_000) return `${(count / 1_000_000).toFixed(1)}M`;
  return count >= 1000 ? `${(count / 1000).toFixed(1)}K` : String(count);
}

export const tokenUsage = new TokenUsageService();

forgetBetweenUsers('token usage', () => tokenUsage.forget());
