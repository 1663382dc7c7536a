import { useState } from 'react';
import { Button } from '@/ui/kit/Button';
import { useKitConfig } from '@/ui/kit/kitConfig';
import { useFollowed } from '@/ui/kit/useFollowed';
import type { CalendarOptions } from './BaseCalendar';
import { Calendar } from './Calendar';
import { formatDate } from './dateText';
import { PickerField, type PickerFieldOptions } from './PickerField';
import { TimeInput } from './TimeInput';

export interface DateTimepickerProps extends PickerFieldOptions, Omit<CalendarOptions, 'className'> {
  value?: Date | null;
  defaultValue?: Date | null;
  onChange?: (value: Date | null) => void;
  inputFormat?: string;
  /** Twelve-hour time. */
  amPm?: boolean;
  okButtonContent?: string;
  closePickerOnChange?: boolean;
  defaultOpen?: boolean;
}

/** A field for a date and a time. */
export function DateTimepicker({
  value,
  defaultValue = null,
  onChange,
  inputFormat = 'DD-MMM-YYYY hh:mm a',
  name = 'dateTime',
  amPm = true,
  okButtonContent = 'OK',
  closePickerOnChange = false,
  defaultOpen = false,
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
}: DateTimepickerProps) {
  const config = useKitConfig();
  const locale = calendar.locale ?? config.locale;
  const [date, setDate] = useFollowed(value === undefined ? defaultValue : value);
  const [draft, setDraft] = useFollowed(date);
  const [isOpen, setIsOpen] = useState(defaultOpen);

  const write = (next: Date | null) => {
    setDate(next);
    setDraft(next);
    onChange?.(next);
    setIsOpen(false);
  };
  const pickDay = (day: Date) => {
    const time = draft ?? new Date();
    const next = new Date(
      day.getFullYear(),
      day.getMonth(),
      day.getDate(),
      time.getHours(),
      time.getMinutes(),
    );
    if (closePickerOnChange) write(next);
    else setDraft(next);
  };

  return (
    <PickerField
      {...{ size, disabled, placeholder, className, id, name, invalid, prefix, clearable }}
      aria-label={label}
      text={date ? formatDate(date, inputFormat, locale) : ''}
      isOpen={isOpen}
      onOpen={() => setIsOpen(true)}
      onClose={() => {
        setDraft(date);
        setIsOpen(false);
      }}
      onClear={date ? () => write(null) : undefined}
    >
      <Calendar {...calendar} value={draft} onChange={(day) => pickDay(day as Date)} />
      <div className="mt-3 flex items-center gap-2">
        <TimeInput
          size="sm"
          format={amPm ? '12' : '24'}
          clearable={false}
          value={draft}
          onChange={(time) => time && setDraft(time)}
        />
        <Button size="sm" variant="solid" disabled={!draft} onClick={() => write(draft)}>
          {okButtonContent}
        </Button>
      </div>
    </PickerField>
  );
}
