/*
 * Lets a start and an end be chosen in one panel and shows them as one text. Every press is
 * written and reported at once, so the owner also sees a range that still lacks its end. Leaving
 * the panel in that state empties the range.
 */
import { useFollowed } from '@/ui/kit/useFollowed';
import { type DayRange, NO_RANGE } from './calendarRules';
import { PickerField } from './PickerField';
import { RangeCalendar } from './RangeCalendar';
import { type PickerOptions, usePicker } from './usePicker';

export interface DatePickerRangeProps extends PickerOptions {
  value?: DayRange;
  defaultValue?: DayRange;
  onChange?: (value: DayRange) => void;
  seperator?: string;
  /**
   * Handed on to the calendar, where it decides whether one day may be a range.
   */
  singleDate?: boolean;
}

/** A field for a start and an end date. */
export function DatePickerRange({
  value,
  defaultValue = NO_RANGE,
  onChange,
  inputFormat = 'YYYY-MM-DD',
  seperator = '~',
  singleDate = false,
  closePickerOnChange = true,
  ...options
}: DatePickerRangeProps) {
  const { field, calendar, setIsOpen, textOf } = usePicker({ ...options, inputFormat });
  const [range, setRange] = useFollowed(value ?? defaultValue);
  const [start, end] = range;

  const write = (next: DayRange) => {
    setRange(next);
    onChange?.(next);
  };
  // For leaving without a finished choice: a start alone is replaced by the empty range, and the
  // owner is told.
  const close = () => {
    setIsOpen(false);
    if (start && !end) write(NO_RANGE);
  };

  return (
    <PickerField
      {...field}
      text={start ? `${textOf(start)} ${seperator} ${textOf(end)}`.trim() : ''}
      onClose={close}
      onClear={start ? () => write(NO_RANGE) : undefined}
    >
      <RangeCalendar
        {...calendar}
        singleDate={singleDate}
        value={range}
        onChange={(next) => {
          write(next);
          // Calls `setIsOpen` rather than `close`, which still sees the range from before this
          // press, a start without an end, and would wipe the one just written.
          if (next[1] && closePickerOnChange) setIsOpen(false);
        }}
      />
    </PickerField>
  );
}
