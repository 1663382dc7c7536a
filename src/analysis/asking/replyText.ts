/** A text from a reply. Language models write a number where a text is meant, or nothing at all. */
export const replyText = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value).trim() : '';
