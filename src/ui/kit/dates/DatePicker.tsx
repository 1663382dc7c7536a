import { useState } from 'react';
import { type FormBinding, hasShownError } from '@/ui/kit/formBinding';
import { useKitConfig } from '@/ui/kit/kitConfig';
import { useFollowed } from '@/ui/kit/useFollowed';
import type { CalendarOptions } from './BaseCalendar';
import { Calendar } from './Calendar';
import { clampDay } from './calendarRules';
import { DatePickerRange } from './DatePickerRange';
import { DateTimepicker } from './DateTimepicker';
import { formatDate, parseDate } from './dateText';
import { PickerField, type PickerFieldOptions } from './PickerField';

const USUAL_FORMAT = 'YYYY-MM-DD';

export interface DatePickerProps
  extends PickerFieldOptions,
    Omit<CalendarOptions, 'className'>,
    FormBinding<Date | null> {
  value?: Date | null;
  defaultValue?: Date | null;
  onChange?: (value: Date | null) => void;
  inputFormat?: string;
  type?: string;
  closePickerOnChange?: boolean;
  defaultOpen?: boolean;
  openPickerOnClear?: boolean;
  /** Dates can also be typed. */
  inputtable?: boolean;
}

/** A field for a date, chosen in a calendar. */
export function DatePicker({
  field,
  form,
  value = field?.value,
  defaultValue = null,
  onChange,
  type,
  inputFormat = USUAL_FORMAT,
  name = field?.name ?? 'date',
  closePickerOnChange = true,
  defaultOpen = false,
  openPickerOnClear = false,
  inputtable = false,
  size,
  disabled,
  placeholder,
  className,
  id,
  invalid,
  prefix,
  clearable,
  'aria-label': label,
  ...calendar
}: DatePickerProps) {
  const config = useKitConfig();
  const locale = calendar.locale ?? config.locale;
  const pattern = type === 'date' ? USUAL_FORMAT : inputFormat;
  const [date, setDate] = useFollowed(value === undefined ? defaultValue : value);
  const [isOpen, setIsOpen] = useState(defaultOpen);
  const [draft, setDraft] = useState<string>();

  const write = (next: Date | null) => {
    setDraft(undefined);
    setDate(next);
    onChange?.(next);
  };
  const takeTyped = () => {
    if (draft === undefined) return;
    const typed = parseDate(draft, pattern, locale);
    setDraft(undefined);
    if (typed) write(clampDay(typed, calendar));
  };

  return (
    <PickerField
      {...{ size, disabled, placeholder, className, id, name, prefix, clearable }}
      aria-label={label}
      invalid={invalid ?? hasShownError({ field, form })}
      text={draft ?? (date ? formatDate(date, pattern, locale) : '')}
      isOpen={isOpen}
      onOpen={() => setIsOpen(true)}
      onClose={() => setIsOpen(false)}
      onClear={
        date
          ? () => {
              write(null);
              setIsOpen(openPickerOnClear);
            }
          : undefined
      }
      onType={inputtable ? setDraft : undefined}
      onTyped={takeTyped}
    >
      <Calendar
        {...calendar}
        value={date}
        onChange={(day) => {
          write(day as Date); // one day, for the calendar chooses no list
          if (closePickerOnChange) setIsOpen(false);
        }}
      />
    </PickerField>
  );
}

DatePicker.DatePickerRange = DatePickerRange;
DatePicker.DateTimepicker = DateTimepicker;
