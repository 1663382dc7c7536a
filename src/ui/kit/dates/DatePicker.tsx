/*
 * Joins a typed or picked date with the field that shows it. `write` is the one way to a new date:
 * it drops the draft, sets the date and reports it, whether the date came from the calendar, the
 * clear button or typed text. Typed text lives in `draft` until Enter or leaving the field, and
 * until then the owner hears nothing of it.
 */
import { useState } from 'react';
import { type FormBinding, hasShownError } from '@/ui/kit/formBinding';
import { useFollowed } from '@/ui/kit/useFollowed';
import { Calendar } from './Calendar';
import { clampDay } from './calendarRules';
import { DatePickerRange } from './DatePickerRange';
import { DateTimepicker } from './DateTimepicker';
import { parseDate } from './dateText';
import { PickerField } from './PickerField';
import { type PickerOptions, usePicker } from './usePicker';

const USUAL_FORMAT = 'YYYY-MM-DD';

export interface DatePickerProps extends PickerOptions, FormBinding<Date | null> {
  value?: Date | null;
  defaultValue?: Date | null;
  onChange?: (value: Date | null) => void;
  type?: string;
  /**
   * Whether the panel is open after clearing; by default it is closed.
   */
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
  invalid = hasShownError({ field, form }),
  closePickerOnChange = true,
  openPickerOnClear = false,
  inputtable = false,
  ...options
}: DatePickerProps) {
  // The type `date` fixes the format, even against a given `inputFormat`.
  const pattern = type === 'date' ? USUAL_FORMAT : inputFormat;
  const picker = usePicker({ ...options, name, invalid, inputFormat: pattern });
  // Undefined means that the owner holds no value, so the default counts. Null is a value of its
  // own: no date.
  const [date, setDate] = useFollowed(value === undefined ? defaultValue : value);
  // Undefined while nobody is typing. An empty text is a draft too, so it is shown and not
  // replaced by the date.
  const [draft, setDraft] = useState<string>();

  const write = (next: Date | null) => {
    setDraft(undefined);
    setDate(next);
    onChange?.(next);
  };
  // Enter and leaving the field both come here. The first of them clears the draft, so the second
  // finds none and the change is reported once. Text that cannot be read is dropped and the field
  // shows the last date again; a readable one is first brought within the limits.
  const takeTyped = () => {
    if (draft === undefined) return;
    const typed = parseDate(draft, pattern, picker.locale);
    setDraft(undefined);
    if (typed) write(clampDay(typed, picker.calendar));
  };

  return (
    <PickerField
      {...picker.field}
      text={draft ?? picker.textOf(date)}
      onClose={() => picker.setIsOpen(false)}
      onClear={
        date
          ? () => {
              // Clears first, then sets the panel as `openPickerOnClear` wants it.
              write(null);
              picker.setIsOpen(openPickerOnClear);
            }
          : undefined
      }
      onType={inputtable ? setDraft : undefined}
      onTyped={takeTyped}
    >
      <Calendar
        {...picker.calendar}
        value={date}
        onChange={(day) => {
          write(day as Date); // one day, for the calendar chooses no list
          if (closePickerOnChange) picker.setIsOpen(false);
        }}
      />
    </PickerField>
  );
}

// The two other pickers are reached as properties of this one, as in `DatePicker.DatePickerRange`.
DatePicker.DatePickerRange = DatePickerRange;
DatePicker.DateTimepicker = DateTimepicker;
