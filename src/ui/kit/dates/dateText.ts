import dayjs from 'dayjs';
import 'dayjs/locale/ko';
import customParseFormat from 'dayjs/plugin/customParseFormat';
import localizedFormat from 'dayjs/plugin/localizedFormat';

dayjs.extend(customParseFormat);
dayjs.extend(localizedFormat);

/** A date by a pattern such as "YYYY-MM-DD", beginning with a capital letter. */
export function formatDate(date: Date, pattern: string, locale: string): string {
  const text = dayjs(date).locale(locale).format(pattern);
  return text.charAt(0).toUpperCase() + text.slice(1);
}

/** The date that `text` means by the pattern, or nothing. */
export function parseDate(text: string, pattern: string, locale: string): Date | undefined {
  const date = dayjs(text.trim(), pattern, locale, true);
  return date.isValid() ? date.toDate() : undefined;
}
