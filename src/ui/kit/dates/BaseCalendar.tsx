/*
 * Draws the pages of a calendar and moves between them, while the choice of days stays with the
 * caller through `isSelected` and `onPick`. Two pieces of state steer it: the view and the month
 * shown. Turning a page, walking off it with the arrow keys and pressing a month or year all go
 * through `show`, which sets the month and reports it. A pressed year leads to its months, and a
 * pressed month to its days. The date view can show several months side by side; the other two
 * views draw a single table of buttons.
 */
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { classNames } from '@/ui/kit/classNames';
import { useKitConfig } from '@/ui/kit/kitConfig';
import { useFollowed } from '@/ui/kit/useFollowed';
import { useThemeColors } from '@/ui/kit/useThemeColors';
import { CalendarDays, type DayChoice, type DaysOptions, dayId } from './CalendarDays';
import { CalendarHeader, type CalendarView } from './CalendarHeader';
import { addMonths, isDayDisabled, isSameMonth, isSpanDisabled, nextDay, yearsAround } from './calendarRules';
import { formatDate } from './dateText';

export interface CalendarOptions extends DaysOptions {
  /**
   * Read at mounting alone; a later change does not switch the view.
   */
  defaultView?: CalendarView;
  /** The month shown; left out, the calendar leafs by itself. */
  month?: Date;
  /**
   * Stands in where `month` is left out, and goes before the month of the chosen day.
   */
  defaultMonth?: Date;
  /**
   * Called on page turns, on arrow keys that leave the shown months, and on presses in the month
   * and year views.
   */
  onMonthChange?: (month: Date) => void;
  /**
   * How many months a turn moves in the date view. Left out, it equals `dateViewCount`, so that no
   * month is shown twice in a row.
   */
  paginateBy?: number;
  /** Lets the user go from the days to the months and years. */
  enableHeaderLabel?: boolean;
  monthLabelFormat?: string;
  yearLabelFormat?: string;
  locale?: string;
  className?: string;
}

interface Props extends CalendarOptions, DayChoice {
  /** The day whose month is shown first. */
  shownDay?: Date | null;
}

/**
 * Days to move for an arrow key: one sideways, a week up or down, matching the rows of the table.
 */
const STEPS: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -7, ArrowDown: 7 };

/** The pages of a calendar: days, months and years. What is chosen, its owner knows. */
export function BaseCalendar(props: Props) {
  const {
    defaultView = 'date',
    dateViewCount = 1,
    paginateBy = dateViewCount,
    enableHeaderLabel = true,
    monthLabelFormat = 'MMM',
    yearLabelFormat = 'YYYY',
    shownDay,
    className,
  } = props;
  const config = useKitConfig();
  // The calendar's own locale goes before the one configured for the kit.
  const locale = props.locale ?? config.locale;
  const colors = useThemeColors();
  const [view, setView] = useState(defaultView);
  // The first of these that is given decides the month: `month`, `defaultMonth`, then the chosen
  // day. With none of them, `shown` falls back to today.
  const [month, setMonth] = useFollowed(props.month ?? props.defaultMonth ?? shownDay ?? undefined);
  // Made once at mounting, so redraws compare the days with one and the same moment.
  const [today] = useState(() => new Date());
  const shown = month ?? today;
  const year = shown.getFullYear();

  // The single way to change the month; setting it elsewhere would leave the owner uninformed.
  const show = (next: Date) => {
    setMonth(next);
    props.onMonthChange?.(next);
  };
  const grid = useRef<HTMLDivElement>(null);
  const focus = useFocusedDay(grid);

  // Moves the focus from `day` by an arrow key and turns the page if the target lies beyond it.
  // Keys without a step return before anything is prevented, so Enter still presses the day and
  // Tab still leaves the calendar.
  const steerDays = (event: KeyboardEvent, day: Date) => {
    const step = STEPS[event.key];
    if (!step) return;
    event.preventDefault();
    event.stopPropagation();
    // Disabled buttons cannot take the focus, hence the test handed over here. If no day is found,
    // the focus stays where it is.
    const next = nextDay(day, step, (other) => isDayDisabled(other, props));
    if (!next) return;
    // The bound after the last month shown, itself excluded. With August 2026 alone on the page
    // the bounds are 1 August and 1 September: ArrowUp on 7 August gives 31 July, which is below
    // the first, so July is shown.
    const last = addMonths(shown, dateViewCount);
    if (next < addMonths(shown, 0) || next >= last) show(addMonths(next, 0));
    // Asked for after `show`, because the button may not exist until the new month is drawn; the
    // effect in `useFocusedDay` waits for that.
    focus(next);
  };

  if (view === 'date') {
    const months = Array.from({ length: dateViewCount }, (_, at) => addMonths(shown, at));
    return (
      <div ref={grid} className={classNames('calendar', className)} style={colors}>
        {months.map((first, at) => {
          // Built anew for each page and drawing, so reversing it in place below, to put the year
          // first in Korean, cannot pile up.
          const labels = [
            { text: formatDate(first, monthLabelFormat, locale), to: 'month' as const },
            { text: formatDate(first, yearLabelFormat, locale), to: 'year' as const },
          ];
          // The first page alone gets a way back and the last a way on; the others pass undefined
          // and get a spacer. With two months in view and no `paginateBy`, August and September
          // give way to October and November.
          return (
            <div key={first.getTime()} className="calendar-page">
              <CalendarHeader
                labels={locale.startsWith('ko') ? labels.reverse() : labels}
                onLabel={enableHeaderLabel ? setView : undefined}
                previous={at === 0 ? addMonths(shown, -paginateBy) : undefined}
                next={at === dateViewCount - 1 ? addMonths(shown, paginateBy) : undefined}
                isDisabled={(to) => isSpanDisabled(to, addMonths(to, paginateBy), props)}
                onTurn={show}
              />
              <CalendarDays {...props} locale={locale} month={first} today={today} onSteer={steerDays} />
            </div>
          );
        })}
      </div>
    );
  }

  const isYears = view === 'year';
  // Years covered by one page, and so the distance that the header's buttons turn.
  const span = isYears ? 10 : 1;
  // The first year of the decade: 2026 / 10 is 202.6, floored to 202, times 10 is 2020, so the
  // label reads 2020 – 2029.
  const first = isYears ? Math.floor(year / 10) * 10 : year;
  const startOf = (wanted: number) => new Date(wanted, 0, 1);
  const decade = `${first} – ${first + 9}`;
  // Every cell carries its start and the start of the next one as its end, the two dates that
  // `isSpanDisabled` needs to judge the whole month or year.
  const cells = isYears
    ? yearsAround(year).map((cell) => ({ start: startOf(cell), end: startOf(cell + 1), text: String(cell) }))
    : Array.from({ length: 12 }, (_, cell) => {
        const start = new Date(year, cell, 1);
        return { start, end: addMonths(start, 1), text: formatDate(start, monthLabelFormat, locale) };
      });
  return (
    <div className={classNames('calendar', className)} style={colors}>
      <div className="calendar-page">
        <CalendarHeader
          labels={[{ text: isYears ? decade : formatDate(shown, yearLabelFormat, locale), to: 'year' }]}
          onLabel={isYears || !enableHeaderLabel ? undefined : setView}
          previous={new Date(year - span, shown.getMonth(), 1)}
          next={new Date(year + span, shown.getMonth(), 1)}
          isDisabled={(to) => {
            // Judges the whole page that would be reached, not the one date. From 2026 in the year
            // view, `to` lies in 2036, `from` becomes 2030, and the span tested runs to the start
            // of 2040.
            const from = isYears ? Math.floor(to.getFullYear() / 10) * 10 : to.getFullYear();
            return isSpanDisabled(startOf(from), startOf(from + span), props);
          }}
          onTurn={show}
        />
        <div className="calendar-table">
          {cells.map(({ start, end, text }) => (
            <button
              key={text}
              type="button"
              className="calendar-cell"
              aria-pressed={
                isYears ? start.getFullYear() === shownDay?.getFullYear() : isShown(start, shownDay)
              }
              disabled={isSpanDisabled(start, end, props)}
              onClick={() => {
                // A year keeps the month shown before: choosing 2028 while August 2026 is shown
                // gives August 2028. A month cell already starts on its first day.
                show(isYears ? new Date(start.getFullYear(), shown.getMonth(), 1) : start);
                // One level down, from years to months or from months to days.
                setView(isYears ? 'month' : 'date');
              }}
            >
              {text}
            </button>
          ))}
        </div>
      </div>
    </div>
  );
}

/**
 * Without a chosen day no month is marked as pressed.
 */
const isShown = (month: Date, day: Date | null | undefined) => Boolean(day && isSameMonth(month, day));

/** Focuses a day once it is on the page: it may lie in a month yet to be drawn. */
function useFocusedDay(grid: { current: HTMLElement | null }) {
  // Holds the last day asked for. A new Date object counts as a change even for the same day, so
  // asking again focuses again.
  const [day, setDay] = useState<Date>();
  // Runs after the drawing, when the buttons of a newly shown month are in place. Days outside
  // their month carry no `data-day`, so the search cannot land on one of those.
  useEffect(() => {
    if (day) grid.current?.querySelector<HTMLElement>(`[data-day="${dayId(day)}"]`)?.focus();
  }, [day, grid]);
  // The setter itself is handed out: setting the day is the request to focus it.
  return setDay;
}
