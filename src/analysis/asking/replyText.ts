import { looseName } from '@/model/records/names';

/** A text from a reply. Language models write a number where a text is meant, or nothing at all. */
export const replyText = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value).trim() : '';

/**
 * A name to be compared with the one that a reply repeats: language models write it with other blanks and in other
 * letters, and leave "_" out.
 */
export const repeatedName = (value: unknown): string => looseName(replyText(value)).replaceAll('_', '');
