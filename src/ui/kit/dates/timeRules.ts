export type HourFormat = '12' | '24';
export type TimeUnit = 'hour' | 'minute' | 'second';

/** What stands in the fields of a time input; nothing where a field is empty. */
export interface TimeParts {
  hour?: number;
  minute?: number;
  second?: number;
  isPm?: boolean;
}

export function unitBounds(unit: TimeUnit, format: HourFormat): { min: number; max: number } {
  if (unit !== 'hour') return { min: 0, max: 59 };
  return format === '12' ? { min: 1, max: 12 } : { min: 0, max: 23 };
}

export function partsOfTime(time: Date | null, format: HourFormat): TimeParts {
  if (!time) return {};
  const hours = time.getHours();
  return {
    hour: format === '12' ? hours % 12 || 12 : hours,
    minute: time.getMinutes(),
    second: time.getSeconds(),
    isPm: hours >= 12,
  };
}

/** The moment on the day of `base` that the fields tell, once all of them are filled. */
export function timeOfParts(
  { hour, minute, second = 0, isPm }: TimeParts,
  format: HourFormat,
  base: Date,
): Date | null {
  if (hour === undefined || minute === undefined) return null;
  if (format === '12' && isPm === undefined) return null;
  const hours = format === '24' ? hour : (hour % 12) + (isPm ? 12 : 0);
  return new Date(base.getFullYear(), base.getMonth(), base.getDate(), hours, minute, second);
}

/**
 * A field after a digit. It is done with its second digit, or with a first one that no further digit
 * can follow.
 */
export function typeDigit(
  digit: number,
  first: number | undefined,
  { min, max }: { min: number; max: number },
): { value: number; isDone: boolean } {
  const both = (first ?? 0) * 10 + digit;
  if (first !== undefined && both >= min && both <= max) return { value: both, isDone: true };
  return { value: digit, isDone: digit > Math.floor(max / 10) };
}
