import { randomId } from '@/model/records/ids';
import type { WordCandidate } from './records';

export type FoundWord = Omit<WordCandidate, 'id'>;

const keyOf = ({ korean, abbreviation }: FoundWord) =>
  `${korean.toLowerCase()}|${abbreviation.toUpperCase()}`;

/** The names of both lists, each once: 번호 is another name than 고객번호. */
const joinNames = (one: string, other: string): string =>
  [...new Set(`${one},${other}`.split(',').map((name) => name.trim()))].filter(Boolean).join(', ');

interface MergedWords {
  words: WordCandidate[];
  addedCount: number;
  mergedCount: number;
}

/** `words` with the found ones behind them. A word that is there already only learns who else uses it. */
export function mergeWords(words: WordCandidate[], found: FoundWord[]): MergedWords {
  const byKey = new Map(words.map((word) => [keyOf(word), word]));
  // Of two equal words in the list the first one counts.
  for (const word of words.toReversed()) byKey.set(keyOf(word), word);
  const merged = new Map(words.map((word) => [word.id, word]));
  for (const given of found) {
    const known = byKey.get(keyOf(given));
    const word = known
      ? { ...known, attributes: joinNames(known.attributes, given.attributes) }
      : { ...given, abbreviation: given.abbreviation.toUpperCase(), id: randomId(10) };
    byKey.set(keyOf(word), word);
    merged.set(word.id, word);
  }
  const addedCount = merged.size - words.length;
  return { words: [...merged.values()], addedCount, mergedCount: found.length - addedCount };
}
