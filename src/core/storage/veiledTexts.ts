import { breathe } from '@/core/support/breathe';
import { fingerprint } from '@/core/support/fingerprint';
import type { ModelRecord } from '@/model/records/model';
import { LISTS, recordText } from './modelText';

/** Pictures are texts of many millions of characters: a pattern that goes through them one by one runs out of stack. */
const TEXTS = /"[^"\\]*(?:\\.[^"\\]*)*":?/g;
/** Names of fields, kinds of boxes and sides: without them a record can't be read. */
const OWN_WORDS =
  /^"(?:[a-z]\w*":|(?:(?:entity|memo|image)Node|custom|(?:top|right|bottom|left)\d*|[#*o]?)"$)/;
/** Marks a fingerprint, with a letter that nobody types. */
const VEIL = '"\ue000';

const withoutColon = (text: string): string => (text.endsWith(':') ? text.slice(0, -1) : text);

function veilText(text: string): string {
  if (OWN_WORDS.test(text) || text.startsWith(VEIL)) return text;
  return `${VEIL}${fingerprint(withoutColon(text))}"${text.endsWith(':') ? ':' : ''}`;
}

const RECORDS_AT_ONCE = 50;
const TEXTS_AT_ONCE = 2000;

/** Every text in the models, as it stands in JSON. */
async function textsOf(models: ModelRecord[], signal?: AbortSignal): Promise<Set<string>> {
  const texts = new Set<string>();
  const add = (json: string) => {
    for (const text of json.match(TEXTS) ?? []) texts.add(withoutColon(text));
  };
  for (const model of models) {
    const { modelName, modelDescription, projectNm, exclusiveGroups, subtypeGroups } = model;
    add(JSON.stringify([modelName, modelDescription, projectNm, exclusiveGroups, subtypeGroups]));
    for (const list of LISTS) {
      for (const [i, record] of model[list].entries()) {
        if (i % RECORDS_AT_ONCE === 0) await breathe(signal);
        add(recordText(list, record));
      }
    }
  }
  return texts;
}

/**
 * `value` with a fingerprint for every text that `model` doesn't hold: what was deleted or renamed can still be
 * compared, and no longer be read.
 */
export async function veil<Value>(value: Value, model: ModelRecord): Promise<Value> {
  const known = await textsOf([model]);
  const hide = (text: string) => (known.has(withoutColon(text)) ? text : veilText(text));
  // The names of the fields in `nameMaps` are texts that somebody has typed.
  const hideFields = (names: Record<string, string>) =>
    Object.fromEntries(
      Object.entries(names).map(([name, key]) => [JSON.parse(hide(JSON.stringify(name))), key]),
    );
  const json = JSON.stringify(value, (field, inner) =>
    field === 'nameMaps' && Array.isArray(inner) ? inner.map(hideFields) : inner,
  );
  return JSON.parse(json.replace(TEXTS, hide));
}

/** `value` with the texts again whose fingerprints it holds, as far as the models hold them. */
export async function unveil<Value>(
  value: Value,
  models: ModelRecord[],
  signal: AbortSignal,
): Promise<Value> {
  const json = JSON.stringify(value);
  const wanted = new Set(
    json
      .match(TEXTS)
      ?.filter((text) => text.startsWith(VEIL))
      .map(withoutColon),
  );
  if (wanted.size === 0) return value;
  const originals = new Map<string, string>();
  let count = 0;
  for (const text of await textsOf(models, signal)) {
    if (count++ % TEXTS_AT_ONCE === 0) await breathe(signal);
    const veiled = veilText(text);
    if (wanted.has(veiled)) originals.set(veiled, text);
  }
  const clear = (text: string) => {
    const original = originals.get(withoutColon(text));
    return original ? original + (text.endsWith(':') ? ':' : '') : text;
  };
  return JSON.parse(json.replace(TEXTS, clear));
}
