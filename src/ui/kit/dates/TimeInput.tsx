/*
 * Edits a time as separate parts, hour, minute, second and half of the day, which may be
 * incomplete for a while. Keys change `parts` through `write`, which reports a time when the
 * result differs from the one before. The inputs are read-only, so their text changes by way of
 * the key handlers alone. A new value from the owner replaces the parts unless they already amount
 * to it. The range variant joins two such fields and keeps the pair.
 */
import { X } from 'lucide-react';
import { type KeyboardEvent, useRef, useState } from 'react';
import { classNames } from '@/ui/kit/classNames';
import { CONTROL_HEIGHTS, type ControlSize } from '@/ui/kit/kitConstants';
import { useControlSize } from '@/ui/kit/useControlSize';
import {
  type HourFormat,
  partsOfTime,
  type TimeParts,
  type TimeUnit,
  timeOfParts,
  typeDigit,
  unitBounds,
} from './timeRules';

export interface TimeInputProps {
  value?: Date | null;
  defaultValue?: Date | null;
  onChange?: (value: Date | null) => void;
  /**
   * With '12' a further field for the half of the day is shown.
   */
  format?: HourFormat;
  showSeconds?: boolean;
  clearable?: boolean;
  amLabel?: string;
  pmLabel?: string;
  timeFieldPlaceholder?: string;
  amPmPlaceholder?: string;
  size?: ControlSize;
  disabled?: boolean;
  className?: string;
}

const LABELS: Record<TimeUnit, string> = { hour: '시', minute: '분', second: '초' };

/** Hour, minute and, if wanted, second, each in a field of its own. */
export function TimeInput({
  value,
  defaultValue = null,
  onChange,
  format = '24',
  showSeconds = false,
  clearable = true,
  amLabel = 'am',
  pmLabel = 'pm',
  timeFieldPlaceholder = '--',
  amPmPlaceholder = 'am',
  size,
  disabled = false,
  className,
}: TimeInputProps) {
  const controlSize = useControlSize(size);
  const given = value === undefined ? defaultValue : value;
  // The last date taken from outside. It lends its day to the times built from the parts.
  const [base, setBase] = useState(given);
  const [parts, setParts] = useState<TimeParts>(() => partsOfTime(given, format));
  const box = useRef<HTMLDivElement>(null);
  // The digit typed first, kept while a second may follow. A ref, since changing it need not
  // redraw anything.
  const firstDigit = useRef<number>(undefined);

  // Compared by time: a screen may well build a new date at each drawing.
  if (!Object.is(base?.getTime(), given?.getTime())) {
    // Set while drawing, so React starts over at once with the new base. The comparison above must
    // then hold, or this would repeat without end; `Object.is` makes it hold even for two invalid
    // dates, whose time is NaN.
    setBase(given);
    // Parts that already make up the given time are kept. If emptying the hour makes the owner
    // hand back null, the minute therefore stays instead of being wiped with it.
    const current = timeOfParts(parts, format, given ?? new Date(0));
    if (current?.getTime() !== given?.getTime()) setParts(partsOfTime(given, format));
  }

  // Compares the times before and after on the same base, so a key without effect is not reported:
  // ArrowUp on minute 59 stays at 59 and `onChange` is not called. Without a base, today lends the
  // day.
  const write = (next: TimeParts) => {
    setParts(next);
    const before = timeOfParts(parts, format, base ?? new Date());
    const time = timeOfParts(next, format, base ?? new Date());
    if (time?.getTime() !== before?.getTime()) onChange?.(time);
  };
  // Goes by the order of the inputs in the box, the half of the day being last. After the last one
  // there is nothing to focus.
  const goOn = (from: EventTarget) => {
    const fields = [...(box.current?.querySelectorAll('input') ?? [])];
    fields[fields.indexOf(from as HTMLInputElement) + 1]?.focus();
  };

  const steerUnit = (event: KeyboardEvent<HTMLInputElement>, unit: TimeUnit) => {
    const bounds = unitBounds(unit, format);
    const current = parts[unit];
    // Undefined for any key but these two, which sends the others on to the next branches.
    const step = { ArrowUp: 1, ArrowDown: -1 }[event.key];
    if (step) {
      // An empty part starts at its minimum, whichever arrow is pressed.
      const next = current === undefined ? bounds.min : current + step;
      // Held at the bounds, with no wrapping round from the highest to the lowest.
      write({ ...parts, [unit]: Math.max(bounds.min, Math.min(next, bounds.max)) });
    } else if (/^\d$/.test(event.key)) {
      // Joins the digit with an earlier one, if there is one waiting. In the minute, 4 waits and a
      // following 5 makes 45.
      const typed = typeDigit(Number(event.key), firstDigit.current, bounds);
      // Keeps the value as typed, before it is raised to the minimum below, so the next digit
      // joins what was really pressed.
      firstDigit.current = typed.isDone ? undefined : typed.value;
      // A leading 0 would lie under a minimum above 0; the part then shows the minimum while the
      // second digit is awaited.
      write({ ...parts, [unit]: Math.max(bounds.min, typed.value) });
      if (typed.isDone) goOn(event.currentTarget);
    } else if (event.key === 'Backspace' || event.key === 'Delete') {
      // A digit left waiting would otherwise join the next one typed into the emptied part.
      firstDigit.current = undefined;
      write({ ...parts, [unit]: undefined });
    } else {
      // Keys not handled, such as Tab, keep their usual effect.
      return;
    }
    event.preventDefault();
    // Keeps a handled key from key handlers around the field.
    event.stopPropagation();
  };

  // Sets the half of the day by letter or flips it by arrow. From empty, either arrow gives the
  // afternoon, since the negation of undefined is true.
  const steerHalf = (event: KeyboardEvent<HTMLInputElement>) => {
    // The physical key, for in Hangul mode the letter is another.
    if (event.code === 'KeyA') write({ ...parts, isPm: false });
    else if (event.code === 'KeyP') write({ ...parts, isPm: true });
    else if (event.key === 'ArrowUp' || event.key === 'ArrowDown') write({ ...parts, isPm: !parts.isPm });
    else if (event.key === 'Backspace' || event.key === 'Delete') write({ ...parts, isPm: undefined });
    else return;
    event.preventDefault();
    event.stopPropagation();
  };

  const units: TimeUnit[] = showSeconds ? ['hour', 'minute', 'second'] : ['hour', 'minute'];
  // Counts a part given as undefined like one left out, so the clear button goes away after
  // `write({})` as well as after the last part is deleted.
  const isEmpty = Object.values(parts).every((part) => part === undefined);
  return (
    <div
      ref={box}
      role="group"
      className={classNames(
        'input time-input',
        `input-${controlSize} h-${CONTROL_HEIGHTS[controlSize]}`,
        disabled && 'input-disabled',
        className,
      )}
    >
      {units.map((unit, at) => (
        <span key={unit}>
          {at > 0 && <span className="me-1">:</span>}
          <input
            className="time-field"
            inputMode="numeric"
            role="spinbutton"
            aria-label={LABELS[unit]}
            aria-valuenow={parts[unit]}
            aria-valuemin={unitBounds(unit, format).min}
            aria-valuemax={unitBounds(unit, format).max}
            readOnly
            disabled={disabled}
            placeholder={timeFieldPlaceholder}
            value={parts[unit]?.toString().padStart(2, '0') ?? ''}
            onFocus={() => {
              // Entering a field begins a new number; a digit typed before, here or in another
              // field, must not join it.
              firstDigit.current = undefined;
            }}
            onKeyDown={(event) => steerUnit(event, unit)}
          />
        </span>
      ))}
      {format === '12' && (
        <input
          className="time-field"
          aria-label="오전/오후"
          readOnly
          disabled={disabled}
          placeholder={amPmPlaceholder}
          value={parts.isPm === undefined ? '' : parts.isPm ? pmLabel : amLabel}
          onKeyDown={steerHalf}
        />
      )}
      {clearable && !isEmpty && !disabled && (
        <button type="button" className="time-clear" aria-label="지우기" onClick={() => write({})}>
          <X className="size-4" aria-hidden />
        </button>
      )}
    </div>
  );
}

type TimeRange = [start: Date | null, end: Date | null];

export interface TimeInputRangeProps
  extends Omit<TimeInputProps, 'value' | 'defaultValue' | 'onChange' | 'className'> {
  value?: TimeRange;
  defaultValue?: TimeRange;
  onChange?: (value: TimeRange) => void;
  seperator?: string;
}

/** Two times, joined. */
function TimeInputRange({
  value,
  defaultValue = [null, null],
  onChange,
  seperator = '~',
  clearable = false,
  ...rest
}: TimeInputRangeProps) {
  // Counts while no `value` is given; a given one goes before it.
  const [own, setOwn] = useState(defaultValue);
  const [start, end] = value ?? own;
  const write = (next: TimeRange) => {
    setOwn(next);
    onChange?.(next);
  };
  // Either field replaces its own half and passes the other on unchanged, so the owner gets the
  // whole pair at each change.
  return (
    <div className="inline-flex items-center gap-2">
      <TimeInput {...rest} clearable={clearable} value={start} onChange={(time) => write([time, end])} />
      {seperator}
      <TimeInput {...rest} clearable={clearable} value={end} onChange={(time) => write([start, time])} />
    </div>
  );
}

TimeInput.TimeInputRange = TimeInputRange;
