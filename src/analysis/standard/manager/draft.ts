import { splitList } from '@/analysis/standard/dictionary/dictionaryFiles';
import type { DictionaryItem } from '@/model/dictionary/standardDictionary';
import type { DictionaryField } from './dictionaryKinds';

/** What stands in the form, by field. */
export type Draft = Record<string, string>;

function textOf({ field, kind }: DictionaryField, item: object = {}): string {
  const value = (item as Record<string, unknown>)[field];
  return kind === 'list' ? ((value as string[]) ?? []).join(', ') : String(value ?? '');
}

function readText({ kind }: DictionaryField, text: string): string | number | string[] {
  if (kind === 'list') return splitList(text);
  const trimmed = text.trim();
  // A length may also be "MAX".
  return kind === 'number' && /^\d+$/.test(trimmed) ? Number(trimmed) : trimmed;
}

export const draftOf = (fields: readonly DictionaryField[], item?: DictionaryItem): Draft =>
  Object.fromEntries(fields.map((each) => [each.field, textOf(each, item)]));

/** What the form changes in an entry; everything it holds where there is none yet. */
export const readDraft = (fields: readonly DictionaryField[], draft: Draft, item?: DictionaryItem) =>
  Object.fromEntries(
    fields
      .filter((each) => !item || draft[each.field] !== textOf(each, item))
      .map((each) => [each.field, readText(each, draft[each.field])]),
  ) as Partial<DictionaryItem>;
