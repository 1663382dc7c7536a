import { useState } from 'react';
import { useKitConfig } from '@/ui/kit/kitConfig';
import { useFollowed } from '@/ui/kit/useFollowed';
import type { CalendarOptions } from './BaseCalendar';
import type { DayRange } from './calendarRules';
import { formatDate } from './dateText';
import { PickerField, type PickerFieldOptions } from './PickerField';
import { RangeCalendar } from './RangeCalendar';

export interface DatePickerRangeProps extends PickerFieldOptions, Omit<CalendarOptions, 'className'> {
  value?: DayRange;
  defaultValue?: DayRange;
  onChange?: (value: DayRange) => void;
  inputFormat?: string;
  seperator?: string;
  singleDate?: boolean;
  closePickerOnChange?: boolean;
  defaultOpen?: boolean;
}

const NOTHING: DayRange = [null, null];

/** A field for a start and an end date. */
export function DatePickerRange({
  value,
  defaultValue = NOTHING,
  onChange,
  inputFormat = 'YYYY-MM-DD',
  seperator = '~',
  singleDate = false,
  closePickerOnChange = true,
  defaultOpen = false,
  size,
  disabled,
  placeholder,
  className,
  id,
  name,
  invalid,
  prefix,
  clearable,
  'aria-label': label,
  ...calendar
}: DatePickerRangeProps) {
  const config = useKitConfig();
  const locale = calendar.locale ?? config.locale;
  const [range, setRange] = useFollowed(value ?? defaultValue);
  const [isOpen, setIsOpen] = useState(defaultOpen);
  const [start, end] = range;
  const textOf = (day: Date | null) => (day ? formatDate(day, inputFormat, locale) : '');

  const write = (next: DayRange) => {
    setRange(next);
    onChange?.(next);
  };
  const close = () => {
    setIsOpen(false);
    if (start && !end) write(NOTHING);
  };

  return (
    <PickerField
      {...{ size, disabled, placeholder, className, id, name, invalid, prefix, clearable }}
      aria-label={label}
      text={start ? `${textOf(start)} ${seperator} ${textOf(end)}`.trim() : ''}
      isOpen={isOpen}
      onOpen={() => setIsOpen(true)}
      onClose={close}
      onClear={start ? () => write(NOTHING) : undefined}
    >
      <RangeCalendar
        {...calendar}
        singleDate={singleDate}
        value={range}
        onChange={(next) => {
          write(next);
          if (next[1] && closePickerOnChange) setIsOpen(false);
        }}
      />
    </PickerField>
  );
}
