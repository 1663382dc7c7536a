/*
 * Lets a start and an end be chosen and marks the days between them. While the end is missing, the
 * day pointed at stands in for it, so the range can be seen before it is settled.
 */
import { useState } from 'react';
import { useFollowed } from '@/ui/kit/useFollowed';
import { BaseCalendar, type CalendarOptions } from './BaseCalendar';
import { type DayRange, isSameDay, NO_RANGE, pressRange } from './calendarRules';

export interface RangeCalendarProps extends CalendarOptions {
  value?: DayRange;
  onChange?: (value: DayRange) => void;
  /** One day may be a range. */
  singleDate?: boolean;
}

/** A month in which a start and an end are chosen. */
export function RangeCalendar({
  value = NO_RANGE,
  onChange,
  singleDate = false,
  ...options
}: RangeCalendarProps) {
  const [range, setRange] = useFollowed(value);
  const [pointed, setPointed] = useState<Date | null>(null);
  const [start, end] = range;
  // The settled end goes first, so pointing changes nothing once the range is complete.
  const other = end ?? (start && pointed);
  const isBetween = (day: Date) => {
    if (!start || !other) return false;
    // Works in both directions and leaves out the ends: with the 14th as start and the 10th
    // pointed at, the 11th to 13th are marked.
    return start < other ? day > start && day < other : day > other && day < start;
  };

  return (
    <BaseCalendar
      {...options}
      shownDay={start}
      isSelected={(day) => isSameDay(day, start) || isSameDay(day, end)}
      dayClass={(day) => isBetween(day) && 'calendar-day-between'}
      onPoint={setPointed}
      onPick={(day) => {
        // What a press means, given the range so far, is left to `pressRange`.
        const next = pressRange(range, day, singleDate);
        setRange(next);
        onChange?.(next);
      }}
    />
  );
}
