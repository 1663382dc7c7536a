import { useState } from 'react';
import { useKitConfig } from '@/ui/kit/kitConfig';
import type { CalendarOptions } from './BaseCalendar';
import { formatDate } from './dateText';
import type { PickerFieldOptions } from './PickerField';

/** What every date picker is given: options for its field, and others for its calendar. */
export interface PickerOptions extends PickerFieldOptions, Omit<CalendarOptions, 'className'> {
  inputFormat?: string;
  closePickerOnChange?: boolean;
  defaultOpen?: boolean;
}

type Options = Omit<PickerOptions, 'closePickerOnChange'> & { inputFormat: string };

/** The options of a picker, each handed to the part it is for, and whether its calendar is open. */
export function usePicker({
  inputFormat,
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
}: Options) {
  const config = useKitConfig();
  const locale = calendar.locale ?? config.locale;
  const [isOpen, setIsOpen] = useState(defaultOpen);
  return {
    field: {
      ...{ size, disabled, placeholder, className, id, name, invalid, prefix, clearable },
      'aria-label': label,
      isOpen,
      onOpen: () => setIsOpen(true),
    },
    calendar,
    locale,
    setIsOpen,
    textOf: (day: Date | null) => (day ? formatDate(day, inputFormat, locale) : ''),
  };
}
