import { isRecord } from '@/core/support/nested';
import type { ModelRecord } from '@/model/records/model';
import { modelText } from './modelText';

/** The browser's limit for one record, less some room for the model to grow. */
const MOST_BYTES = 120_000_000;
/** A model has ten levels or so. Undo steps and files fail to be written at some thousands. */
const MOST_LEVELS = 500;

/** Text with Korean in it takes two bytes a letter. */
const WIDE = 2;

/** Whether this machine can keep the model. One that it can't would be lost with the next start. */
export function canBeStored(model: ModelRecord): boolean {
  const letters = mostLetters({ ...model, sharedStates: undefined }, MOST_LEVELS);
  if (letters * WIDE <= MOST_BYTES) return true;
  if (letters === Number.POSITIVE_INFINITY) return false;
  // Only near the limit is it worth a moment to write it all.
  const text = modelText(model);
  return text.length * (/[^\0-\xff]/.test(text) ? WIDE : 1) <= MOST_BYTES;
}

/** How long the JSON of `value` can be; without end when it has more than so many levels. */
function mostLetters(value: unknown, levels: number): number {
  // Quotes and line breaks take two letters each.
  if (typeof value === 'string') return 2 * value.length + 2;
  const isList = Array.isArray(value);
  if (!isList && !isRecord(value)) return String(value).length;
  if (levels === 0) return Number.POSITIVE_INFINITY;
  let letters = 2;
  if (isList) {
    for (const each of value) letters += mostLetters(each, levels - 1) + 1;
  } else {
    // To list the fields first would take five times as long.
    for (const name in value) letters += name.length + mostLetters(value[name], levels - 1) + 4;
  }
  return letters;
}
