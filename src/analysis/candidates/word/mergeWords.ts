import { randomId } from '@/model/records/ids';
import type { WordCandidate } from './records';

export type FoundWord = Omit<WordCandidate, 'id'>;

/** What makes a word: with another abbreviation it is another one. */
export const wordKeyOf = ({ korean, abbreviation }: Pick<FoundWord, 'korean' | 'abbreviation'>) =>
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
  const byKey = new Map(words.map((word) => [wordKeyOf(word), word]));
  // Of two equal words in the list the first one counts.
  for (const word of words.toReversed()) byKey.set(wordKeyOf(word), word);
  const merged = new Map(words.map((word) => [word.id, word]));
  for (const given of found) {
    const known = byKey.get(wordKeyOf(given));
    const word = known
      ? { ...known, attributes: joinNames(known.attributes, given.attributes) }
      : { ...given, abbreviation: given.abbreviation.toUpperCase(), id: randomId(10) };
    byKey.set(wordKeyOf(word), word);
    merged.set(word.id, word);
  }
  const addedCount = merged.size - words.length;
  return { words: [...merged.values()], addedCount, mergedCount: found.length - addedCount };
}

/** The keys of the words that `next`, which the user made of `words`, no longer has, behind those he `refused` before. */
export function noteRefused(refused: string[] = [], words: WordCandidate[], next: WordCandidate[]): string[] {
  const left = new Set(next.map(wordKeyOf));
  return [...new Set([...refused, ...words.map(wordKeyOf)])].filter((key) => !left.has(key));
}
