/*
 * Draws one month as a table of day buttons and passes presses, pointing and keys to the owner. It
 * keeps no state: what is chosen, limited or specially styled comes in through the props. One
 * enabled day of the month is reachable by Tab, and from there `onSteer` moves the focus.
 */
import type { KeyboardEvent } from 'react';
import { classNames } from '@/ui/kit/classNames';
import {
  type DayLimits,
  isDayDisabled,
  isSameDay,
  isSameMonth,
  type WeekStart,
  weeksOfMonth,
} from './calendarRules';
import { formatDate } from './dateText';

export interface DaysOptions extends DayLimits {
  /** Months side by side. */
  dateViewCount?: number;
  firstDayOfWeek?: WeekStart;
  /** As numbers, Sunday being 0. */
  weekendDays?: number[];
  /**
   * Applies to a single month; side by side, the days outside are not drawn at all.
   */
  disableOutOfMonth?: boolean;
  weekdayLabelFormat?: string;
}

/** What the owner of a calendar knows about its days. */
export interface DayChoice {
  isSelected: (day: Date) => boolean;
  /**
   * Adds a class to a day, for marks beyond being selected.
   */
  dayClass?: (day: Date) => string | false | undefined;
  onPick: (day: Date) => void;
  /**
   * Hears the day under the pointer or in focus, and null once the pointer leaves the table.
   */
  onPoint?: (day: Date | null) => void;
}

interface DaysProps extends DaysOptions, DayChoice {
  locale: string;
  month: Date;
  today: Date;
  /**
   * Hears any key pressed on a day; the receiver sorts out those it wants.
   */
  onSteer: (event: KeyboardEvent, day: Date) => void;
}

/** How a day's button is found on the page. */
export const dayId = (day: Date) => `${day.getFullYear()}-${day.getMonth() + 1}-${day.getDate()}`;

/** The days of one month, in weeks. */
export function CalendarDays({
  month,
  today,
  locale,
  firstDayOfWeek = 'monday',
  weekendDays = [0, 6],
  weekdayLabelFormat = 'dd',
  dateViewCount = 1,
  disableOutOfMonth = false,
  isSelected,
  dayClass,
  onPick,
  onPoint,
  onSteer,
  ...limits
}: DaysProps) {
  const weeks = weeksOfMonth(month, firstDayOfWeek);
  // The days that may take the focus. `limits` is what remains of the props once the named ones
  // are taken out.
  const inMonth = weeks.flat().filter((day) => isSameMonth(day, month) && !isDayDisabled(day, limits));
  // The keyboard enters a month at one day only.
  const entry = inMonth.find(isSelected) ?? inMonth.find((day) => isSameDay(day, today)) ?? inMonth[0];

  // Beside other months the days outside are left blank, for a neighbouring page may show the same
  // days as its own.
  const cell = (day: Date) => {
    const isOutside = !isSameMonth(day, month);
    if (isOutside && dateViewCount > 1) return null;
    // The id, such as 2026-8-14, is put on days of this month alone, because the focus is sent to
    // a day by searching for it.
    return (
      <button
        type="button"
        data-day={isOutside ? undefined : dayId(day)}
        tabIndex={isSameDay(day, entry) ? 0 : -1}
        aria-label={formatDate(day, 'LL', locale)}
        aria-pressed={isSelected(day)}
        aria-current={isSameDay(day, today) ? 'date' : undefined}
        disabled={isDayDisabled(day, limits) || (disableOutOfMonth && isOutside)}
        className={classNames(
          'calendar-day',
          isOutside && 'calendar-day-outside',
          weekendDays.includes(day.getDay()) && 'calendar-day-weekend',
          dayClass?.(day),
        )}
        onMouseEnter={() => onPoint?.(day)}
        onFocus={() => onPoint?.(day)}
        onClick={() => onPick(day)}
        onKeyDown={(event) => onSteer(event, day)}
      >
        {day.getDate()}
      </button>
    );
  };

  // Without the null on leaving, the owner would go on treating the last day as pointed at.
  return (
    <table className="calendar-days" onMouseLeave={() => onPoint?.(null)}>
      <thead>
        <tr>
          {weeks[0]?.map((day) => (
            <th key={day.getDay()}>{formatDate(day, weekdayLabelFormat, locale)}</th>
          ))}
        </tr>
      </thead>
      <tbody>
        {weeks.map((week) => (
          <tr key={week[0]?.getTime()}>
            {week.map((day) => (
              <td key={day.getTime()}>{cell(day)}</td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  );
}
