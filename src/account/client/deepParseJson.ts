import { isRecord } from '@/core/support/nested';

const isNumeric = (value: unknown): boolean => !Array.isArray(value) && !Number.isNaN(Number(value));

/** Unpacks JSON texts inside JSON, however deep. A text that reads as a number stays a text. */
export function deepParseJson(value: unknown): unknown {
  if (typeof value === 'string') {
    if (isNumeric(value)) return value;
    try {
      return deepParseJson(JSON.parse(value));
    } catch {
      return value;
    }
  }
  if (Array.isArray(value)) return value.map(deepParseJson);
  if (!isRecord(value)) return value;
  return Object.fromEntries(
    Object.entries(value).map(([key, field]) => [key, isNumeric(field) ? field : deepParseJson(field)]),
  );
}
