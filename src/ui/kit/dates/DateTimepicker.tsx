/*
 * Holds two dates: `date`, which the field shows and the owner knows, and `draft`, which the
 * calendar and the time field change. The draft becomes the date through the OK button, or at once
 * with a picked day if `closePickerOnChange` is set. Closing in another way throws the draft away.
 */
import { Button } from '@/ui/kit/Button';
import { useFollowed } from '@/ui/kit/useFollowed';
import { Calendar } from './Calendar';
import { PickerField } from './PickerField';
import { TimeInput } from './TimeInput';
import { type PickerOptions, usePicker } from './usePicker';

export interface DateTimepickerProps extends PickerOptions {
  value?: Date | null;
  defaultValue?: Date | null;
  onChange?: (value: Date | null) => void;
  /** Twelve-hour time. */
  amPm?: boolean;
  /**
   * Text of the button that takes over the draft.
   */
  okButtonContent?: string;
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
  ...options
}: DateTimepickerProps) {
  const { field, calendar, setIsOpen, textOf } = usePicker({ ...options, name, inputFormat });
  const [date, setDate] = useFollowed(value === undefined ? defaultValue : value);
  // Starts from the date, so the panel opens on what the field shows.
  const [draft, setDraft] = useFollowed(date);

  // Sets both dates, so that no old draft is left for the next opening.
  const write = (next: Date | null) => {
    setDate(next);
    setDraft(next);
    onChange?.(next);
    setIsOpen(false);
  };
  const pickDay = (day: Date) => {
    // The picked day brings the date, the draft the time: with 1 August 15:45 as draft, the 14th
    // gives 14 August 15:45. Without a draft the present hour and minute are taken; the seconds
    // become 0.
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

  // A null from the time field is passed over, so the draft keeps its last full time while a part
  // is being emptied.
  return (
    <PickerField
      {...field}
      text={textOf(date)}
      onClose={() => {
        // Back to the date in force, or the next opening would start from what was given up.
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
