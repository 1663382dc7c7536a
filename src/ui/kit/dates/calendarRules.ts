export type WeekStart = 'monday' | 'sunday';

const DAYS = 7;
const WEEKS = 6;

const FIRST_YEAR = 100;
const LAST_YEAR = 10_000;

export function addDays(day: Date, count: number): Date {
  return new Date(day.getFullYear(), day.getMonth(), day.getDate() + count);
}

/** The first day of the month `count` months away. */
export function addMonths(day: Date, count: number): Date {
  return new Date(day.getFullYear(), day.getMonth() + count, 1);
}

export const startOfDay = (day: Date) => addDays(day, 0);

export function isSameDay(one: Date | null | undefined, other: Date | null | undefined): boolean {
  if (!one || !other) return false;
  return startOfDay(one).getTime() === startOfDay(other).getTime();
}

export function isSameMonth(one: Date, other: Date): boolean {
  return one.getFullYear() === other.getFullYear() && one.getMonth() === other.getMonth();
}

/** Six whole weeks around a month: always as many, so that the calendar never changes its height. */
export function weeksOfMonth(month: Date, firstDayOfWeek: WeekStart): Date[][] {
  const first = addMonths(month, 0);
  const before = (first.getDay() - (firstDayOfWeek === 'monday' ? 1 : 0) + DAYS) % DAYS;
  return Array.from({ length: WEEKS }, (_, week) =>
    Array.from({ length: DAYS }, (_, day) => addDays(first, week * DAYS + day - before)),
  );
}

/** The year before a decade, the decade, and the year after it. */
export function yearsAround(year: number): number[] {
  const decade = Math.floor(year / 10) * 10;
  return Array.from({ length: 12 }, (_, at) => decade - 1 + at);
}

export interface DayLimits {
  minDate?: Date | null;
  maxDate?: Date | null;
  disableDate?: (day: Date) => boolean;
}

export function isDayDisabled(day: Date, { minDate, maxDate, disableDate }: DayLimits): boolean {
  const time = startOfDay(day).getTime();
  const isTooEarly = minDate ? time < startOfDay(minDate).getTime() : day.getFullYear() < FIRST_YEAR;
  const isTooLate = maxDate ? time > startOfDay(maxDate).getTime() : day.getFullYear() > LAST_YEAR;
  return isTooEarly || isTooLate || (disableDate?.(day) ?? false);
}

/** Whether no day from `first` up to, but without, `end` lies between the limits. */
export function isSpanDisabled(first: Date, end: Date, { minDate, maxDate }: DayLimits): boolean {
  return isDayDisabled(first, { maxDate }) || isDayDisabled(addDays(end, -1), { minDate });
}

/** The longest row of disabled days that an arrow key jumps over. */
const MAX_SKIPPED = 366;

/** Where an arrow key leads from `day`: over disabled days, or nowhere if there are only such. */
export function nextDay(day: Date, step: number, isDisabled: (day: Date) => boolean): Date | undefined {
  for (let count = 1; count <= MAX_SKIPPED; count++) {
    const next = addDays(day, step * count);
    if (!isDisabled(next)) return next;
  }
  return undefined;
}

export type DayRange = [start: Date | null, end: Date | null];

export const NO_RANGE: DayRange = [null, null];

/**
 * The range after a press on `day`. Pressing the start again gives it up, unless a single day may be
 * a range.
 */
export function pressRange([start, end]: DayRange, day: Date, singleDate: boolean): DayRange {
  if (!start || end) return [day, null];
  if (isSameDay(start, day) && !singleDate) return NO_RANGE;
  return day < start ? [day, start] : [start, day];
}

export function clampDay(day: Date, { minDate, maxDate }: DayLimits): Date {
  if (minDate && day < minDate) return minDate;
  if (maxDate && day > maxDate) return maxDate;
  return day;
}
