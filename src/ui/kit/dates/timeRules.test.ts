/*
 * Checks typing into a time field digit by digit, and the way from a time to twelve-hour fields
 * and back.
 */
import { expect, test } from 'vitest';
import { partsOfTime, timeOfParts, typeDigit, unitBounds } from './timeRules';

test.each([
  { keys: '1', value: 1, isDone: false },
  { keys: '13', value: 13, isDone: true },
  { keys: '3', value: 3, isDone: true },
  { keys: '27', value: 7, isDone: true },
  { keys: '09', value: 9, isDone: true },
])('"$keys" typed as an hour', ({ keys, value, isDone }) => {
  const [first, second] = [...keys].map(Number) as [number, number?];
  const bounds = unitBounds('hour', '24');
  // After 2, a 7 would make 27, above 23, so the 7 starts the field anew and, being above 2, also
  // finishes it.
  const typed = second === undefined ? typeDigit(first, undefined, bounds) : typeDigit(second, first, bounds);
  expect(typed).toEqual({ value, isDone });
});

test('every hour survives the twelve-hour fields', () => {
  for (let hour = 0; hour < 24; hour++) {
    const time = new Date(2026, 0, 1, hour, 30);
    // Midnight is the delicate case: hour 0 shows as 12 with isPm false, and 12 % 12 brings back
    // 0.
    expect(timeOfParts(partsOfTime(time, '12'), '12', time)).toEqual(time);
  }
});
