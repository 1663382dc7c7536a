import { ChevronLeft, ChevronRight } from 'lucide-react';
import { type HTMLAttributes, type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { classNames } from '@/ui/kit/classNames';
import { useKitConfig } from '@/ui/kit/kitConfig';
import { useFollowed } from '@/ui/kit/useFollowed';
import { useThemeColors } from '@/ui/kit/useThemeColors';
import {
  addMonths,
  type DayLimits,
  isDayDisabled,
  isSameDay,
  isSameMonth,
  isSpanDisabled,
  nextDay,
  weeksOfMonth,
  yearsAround,
} from './calendarRules';
import type { CalendarView, WeekStart } from './calendarTypes';
import { formatDate } from './dateText';

export interface CalendarOptions extends DayLimits {
  defaultView?: CalendarView;
  /** The month shown; left out, the calendar leafs by itself. */
  month?: Date;
  defaultMonth?: Date;
  onMonthChange?: (month: Date) => void;
  /** Months side by side. */
  dateViewCount?: number;
  paginateBy?: number;
  firstDayOfWeek?: WeekStart;
  /** As numbers, Sunday being 0. */
  weekendDays?: number[];
  disableOutOfMonth?: boolean;
  /** Lets the user go from the days to the months and years. */
  enableHeaderLabel?: boolean;
  monthLabelFormat?: string;
  yearLabelFormat?: string;
  weekdayLabelFormat?: string;
  locale?: string;
  className?: string;
}

interface Props extends CalendarOptions {
  /** The day whose month is shown first. */
  shownDay?: Date | null;
  isSelected: (day: Date) => boolean;
  dayClass?: (day: Date) => string | false | undefined;
  onPick: (day: Date) => void;
  onPoint?: (day: Date | null) => void;
}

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
  const locale = props.locale ?? config.locale;
  const colors = useThemeColors();
  const [view, setView] = useState(defaultView);
  const [month, setMonth] = useFollowed(props.month ?? props.defaultMonth ?? shownDay ?? undefined);
  const [today] = useState(() => new Date());
  const shown = month ?? today;
  const year = shown.getFullYear();

  const show = (next: Date) => {
    setMonth(next);
    props.onMonthChange?.(next);
  };
  const grid = useRef<HTMLDivElement>(null);
  const focus = useFocusedDay(grid);

  const steerDays = (event: KeyboardEvent, day: Date) => {
    const step = STEPS[event.key];
    if (!step) return;
    event.preventDefault();
    event.stopPropagation();
    const next = nextDay(day, step, (other) => isDayDisabled(other, props));
    if (!next) return;
    const last = addMonths(shown, dateViewCount);
    if (next < addMonths(shown, 0) || next >= last) show(addMonths(next, 0));
    focus(next);
  };

  if (view === 'date') {
    const months = Array.from({ length: dateViewCount }, (_, at) => addMonths(shown, at));
    return (
      <div ref={grid} className={classNames('calendar', className)} style={colors}>
        {months.map((first, at) => {
          const labels = [
            { text: formatDate(first, monthLabelFormat, locale), to: 'month' as const },
            { text: formatDate(first, yearLabelFormat, locale), to: 'year' as const },
          ];
          return (
            <div key={first.getTime()} className="calendar-page">
              <Header
                labels={locale.startsWith('ko') ? labels.reverse() : labels}
                onLabel={enableHeaderLabel ? setView : undefined}
                previous={at === 0 ? addMonths(shown, -paginateBy) : undefined}
                next={at === dateViewCount - 1 ? addMonths(shown, paginateBy) : undefined}
                isDisabled={(to) => isSpanDisabled(to, addMonths(to, paginateBy), props)}
                onTurn={show}
              />
              <Days {...props} locale={locale} month={first} today={today} onSteer={steerDays} />
            </div>
          );
        })}
      </div>
    );
  }

  const isYears = view === 'year';
  const span = isYears ? 10 : 1;
  const first = isYears ? Math.floor(year / 10) * 10 : year;
  const startOf = (wanted: number) => new Date(wanted, 0, 1);
  const decade = `${first} – ${first + 9}`;
  const cells = isYears
    ? yearsAround(year).map((cell) => ({ start: startOf(cell), end: startOf(cell + 1), text: String(cell) }))
    : Array.from({ length: 12 }, (_, cell) => {
        const start = new Date(year, cell, 1);
        return { start, end: addMonths(start, 1), text: formatDate(start, monthLabelFormat, locale) };
      });
  return (
    <div className={classNames('calendar', className)} style={colors}>
      <div className="calendar-page">
        <Header
          labels={[{ text: isYears ? decade : formatDate(shown, yearLabelFormat, locale), to: 'year' }]}
          onLabel={isYears || !enableHeaderLabel ? undefined : setView}
          previous={new Date(year - span, shown.getMonth(), 1)}
          next={new Date(year + span, shown.getMonth(), 1)}
          isDisabled={(to) => {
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
                show(isYears ? new Date(start.getFullYear(), shown.getMonth(), 1) : start);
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

const isShown = (month: Date, day: Date | null | undefined) => Boolean(day && isSameMonth(month, day));

const idOf = (day: Date) => `${day.getFullYear()}-${day.getMonth() + 1}-${day.getDate()}`;

/** Focuses a day once it is on the page: it may lie in a month yet to be drawn. */
function useFocusedDay(grid: { current: HTMLElement | null }) {
  const [day, setDay] = useState<Date>();
  useEffect(() => {
    if (day) grid.current?.querySelector<HTMLElement>(`[data-day="${idOf(day)}"]`)?.focus();
  }, [day, grid]);
  return setDay;
}

interface HeaderProps {
  labels: { text: string; to: CalendarView }[];
  onLabel?: (view: CalendarView) => void;
  previous?: Date;
  next?: Date;
  isDisabled: (to: Date) => boolean;
  onTurn: (to: Date) => void;
}

function Header({ labels, onLabel, previous, next, isDisabled, onTurn }: HeaderProps) {
  const turn = (to: Date | undefined, label: string, Icon: typeof ChevronLeft) =>
    to ? (
      <button
        type="button"
        className="calendar-turn"
        aria-label={label}
        disabled={isDisabled(to)}
        onClick={() => onTurn(to)}
      >
        <Icon aria-hidden />
      </button>
    ) : (
      <span className="size-7" />
    );
  return (
    <div className="calendar-header">
      {turn(previous, '이전', ChevronLeft)}
      <span>
        {labels.map(({ text, to }) => (
          <button
            key={to}
            type="button"
            className="calendar-label"
            disabled={!onLabel}
            onClick={() => onLabel?.(to)}
          >
            {text}
          </button>
        ))}
      </span>
      {turn(next, '다음', ChevronRight)}
    </div>
  );
}

interface DaysProps extends Omit<Props, 'month'> {
  locale: string;
  month: Date;
  today: Date;
  onSteer: (event: KeyboardEvent, day: Date) => void;
}

function Days({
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
  const inMonth = weeks.flat().filter((day) => isSameMonth(day, month) && !isDayDisabled(day, limits));
  // The keyboard enters a month at one day only.
  const entry = inMonth.find(isSelected) ?? inMonth.find((day) => isSameDay(day, today)) ?? inMonth[0];

  const cell = (day: Date) => {
    const isOutside = !isSameMonth(day, month);
    if (isOutside && dateViewCount > 1) return null;
    const pointing: HTMLAttributes<HTMLButtonElement> =
      (onPoint && {
        onMouseEnter: () => onPoint(day),
        onFocus: () => onPoint(day),
      }) ||
      {};
    return (
      <button
        {...pointing}
        type="button"
        data-day={isOutside ? undefined : idOf(day)}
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
        onClick={() => onPick(day)}
        onKeyDown={(event) => onSteer(event, day)}
      >
        {day.getDate()}
      </button>
    );
  };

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
