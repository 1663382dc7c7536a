/*
 * Adds the choice of days to `BaseCalendar`, which reports a pressed day to `pick` and asks here
 * which days are chosen.
 */
import { useFollowed } from '@/ui/kit/useFollowed';
import { BaseCalendar, type CalendarOptions } from './BaseCalendar';
import { isSameDay } from './calendarRules';

export interface CalendarProps extends CalendarOptions {
  /** The chosen day; with `multipleSelection` the list of them. */
  value?: Date | Date[] | null;
  /**
   * Gets a list with `multipleSelection`, otherwise a single day.
   */
  onChange?: (value: Date | Date[]) => void;
  multipleSelection?: boolean;
}

/** A month in which a day, or several, are chosen. */
export function Calendar({ value = null, onChange, multipleSelection = false, ...options }: CalendarProps) {
  const [current, setCurrent] = useFollowed(value);
  // Brings three shapes to one list: null becomes [], a date [date], and a list stays as it is.
  const days = [current ?? []].flat();

  const pick = (day: Date) => {
    // Toggles by comparing lengths: with the 3rd and 5th chosen, pressing the 5th leaves the 3rd,
    // while pressing the 7th removes nothing and is appended.
    const others = days.filter((other) => !isSameDay(other, day));
    const toggled = others.length < days.length ? others : [...days, day];
    const next = multipleSelection ? toggled : day;
    setCurrent(next);
    onChange?.(next);
  };
  return (
    <BaseCalendar
      {...options}
      shownDay={days[0]}
      isSelected={(day) => days.some((chosen) => isSameDay(chosen, day))}
      onPick={pick}
    />
  );
}
