import type { StepJob } from '@/analysis/workflow/defineWorkflow';
import { UserError } from '@/core/support/UserError';
import { wordKeyOf } from './mergeWords';
import type { WordCandidateEntry, WordSurvey, WordTargetRow } from './records';

/**
 * The words that can go into the dictionary: those of the list with those that the terms were explained by, or without a
 * list all pieces of the terms.
 */
export function wordCandidates({ step1, step2 }: Partial<WordSurvey>): WordCandidateEntry[] {
  const pieces = wordsInTerms(step1?.analysisResults ?? []);
  if (!step2?.words.length) return pieces;
  const listed = step2.words
    .map(({ id, korean, abbreviation, english, attributes }) => ({
      id,
      logicalWord: korean,
      physicalWord: abbreviation,
      englishWord: english,
      attributes,
      matched: true,
    }))
    .filter(({ logicalWord, physicalWord }) => logicalWord.trim() || physicalWord.trim());
  const known = new Set(listed.map(({ physicalWord }) => physicalWord.toUpperCase()));
  const refused = new Set(step2.refused);
  const isBorrowed = ({ matched, logicalWord: korean, physicalWord: abbreviation }: WordCandidateEntry) =>
    matched && !known.has(abbreviation) && !refused.has(wordKeyOf({ korean, abbreviation }));
  return [...listed, ...pieces.filter(isBorrowed)];
}

/** What a word is left out by: it may be called otherwise later, or be found again under another id. */
const leftNamesOf = ({
  id,
  logicalWord: korean,
  physicalWord: abbreviation,
}: WordCandidateEntry): string[] => [id, wordKeyOf({ korean, abbreviation })];

export function leftOutBy(left: string[] = []): (word: WordCandidateEntry) => boolean {
  const names = new Set(left);
  return (word) => leftNamesOf(word).some((name) => names.has(name));
}

/**
 * The words from which the user chooses once there is a dictionary: as it has them, and those that it lacks. One that
 * was found again under another id stands there already.
 */
export function listWords(dictionary: WordCandidateEntry[], candidates: WordCandidateEntry[]) {
  const ids = new Set(candidates.map(({ id }) => id));
  const isThere = leftOutBy(dictionary.flatMap((word) => (ids.has(word.id) ? word.id : leftNamesOf(word))));
  return [...dictionary, ...candidates.filter((word) => !isThere(word))];
}

/**
 * What to keep of the user's choice among `words`, with what he had `left` out before. Equal words can be chosen one by
 * one.
 */
export function noteLeft(words: WordCandidateEntry[], chosen: ReadonlySet<string>, left: string[] = []) {
  const kept = new Set(words.filter(({ id }) => chosen.has(id)).flatMap(leftNamesOf));
  return [...new Set([...left, ...words.flatMap(leftNamesOf)])].filter((name) => !kept.has(name));
}

/** Makes the dictionary of all words but those that the user left out. */
export function buildWordDictionary({ results, say }: StepJob<WordSurvey>): WordSurvey['step3'] {
  const left = results.step3?.left ?? [];
  const isLeft = leftOutBy(left);
  const dictionary = wordCandidates(results).filter((word) => !isLeft(word));
  // Without words there is nothing to build, unless a dictionary of words that are gone by now has to be emptied.
  if (dictionary.length === 0 && !results.step3?.dictionary.length)
    throw new UserError('선택된 단어가 없습니다.');
  say(`단어 사전이 생성되었습니다. (${dictionary.length}개 단어)`);
  return { dictionary, left };
}

const PIECE = 'word-';

/** Whether a piece has only itself for a name. */
const isBare = (word: string, abbreviation: string) => word.toUpperCase() === abbreviation;

/** Whether a known word explains the entry. Older dictionaries lack `matched`. */
export const isExplained = ({ id, matched, logicalWord, physicalWord }: WordCandidateEntry): boolean =>
  matched ?? !(id.startsWith(PIECE) && isBare(logicalWord, physicalWord));

function wordsInTerms(rows: WordTargetRow[]): WordCandidateEntry[] {
  const found = new Map<string, WordCandidateEntry & { terms: Set<string> }>();
  for (const { termName, decomposition } of rows) {
    for (const { word, abbreviation, matched, originalWord = '' } of decomposition) {
      // A piece of a Korean name that no word explains has no abbreviation to offer.
      if (!abbreviation) continue;
      const entry = found.get(abbreviation) ?? {
        id: PIECE + abbreviation,
        logicalWord: word,
        physicalWord: abbreviation,
        englishWord: originalWord,
        attributes: '',
        // Earlier versions split terms by bare pieces as well: these must not become known words for good.
        matched: matched && !isBare(word, abbreviation),
        terms: new Set<string>(),
      };
      found.set(abbreviation, entry);
      entry.terms.add(termName);
    }
  }
  return [...found.values()].map(({ terms, ...entry }) => ({ ...entry, attributes: [...terms].join(', ') }));
}
