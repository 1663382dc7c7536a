/*
 * Checks the day arithmetic behind the calendars on fixed dates: the grid of a month, the table of
 * years, the jump of an arrow key and the range after a press. Expected days are local midnights,
 * which is also what the rules build, so whole dates can be compared.
 */
import { expect, test } from 'vitest';
import { addDays, nextDay, pressRange, weeksOfMonth, yearsAround } from './calendarRules';

/**
 * The time part makes this local midnight; a bare date would be read as UTC and could fall on the
 * day before.
 */
const day = (text: string) => new Date(`${text}T00:00`);

test.each([
  { firstDayOfWeek: 'monday' as const, first: '2026-07-27', last: '2026-09-06' },
  { firstDayOfWeek: 'sunday' as const, first: '2026-07-26', last: '2026-09-05' },
])('a month shows whole weeks from $firstDayOfWeek', ({ firstDayOfWeek, first, last }) => {
  // 1 August 2026 is a Saturday, so five days go before it in a Monday week and six in a Sunday
  // week.
  const weeks = weeksOfMonth(day('2026-08-15'), firstDayOfWeek);
  expect(weeks.flat()).toHaveLength(42);
  expect([weeks[0]?.[0], weeks.at(-1)?.at(-1)]).toEqual([day(first), day(last)]);
});

test('a table of years holds a decade and its neighbours', () => {
  expect([yearsAround(2026)[0], yearsAround(2026).at(-1)]).toEqual([2019, 2030]);
});

test('arrow keys jump over disabled days, also into the next month', () => {
  // Sunday is 0 and Saturday 6, the two day numbers that 6 divides.
  const isWeekend = (date: Date) => date.getDay() % 6 === 0;
  // 31 July is a Friday: steps one and two hit the weekend, step three is Monday.
  expect(nextDay(day('2026-07-31'), 1, isWeekend)).toEqual(day('2026-08-03'));
  expect(nextDay(day('2026-07-31'), -7, () => true)).toBeUndefined();
});

test.each([
  { when: 'the first press', range: [null, null], press: 5, single: false, expected: [5, null] },
  { when: 'an earlier second press', range: [5, null], press: 2, single: false, expected: [2, 5] },
  { when: 'the start again', range: [5, null], press: 5, single: false, expected: [null, null] },
  { when: 'the start again, one day allowed', range: [5, null], press: 5, single: true, expected: [5, 5] },
  { when: 'a press after both', range: [2, 5], press: 3, single: false, expected: [3, null] },
])('a range after $when', ({ range, press, single, expected }) => {
  // Numbers in the table count days from 1 January; null stays an end not chosen.
  const at = (count: number | null) => (count === null ? null : addDays(day('2026-01-01'), count));
  const before = [at(range[0] ?? null), at(range[1] ?? null)] as [Date | null, Date | null];
  expect(pressRange(before, at(press) as Date, single)).toEqual(expected.map(at));
});
