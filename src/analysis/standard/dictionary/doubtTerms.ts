/*
 * Compares the Korean name of each term with the names of its registered words and turns the
 * differences into one warning. findContradictions collects them, and doubtTerms words the message
 * from its map.
 */
import { isFromManager } from '@/model/dictionary/changeDictionary';
import {
  isRegistered,
  type StandardDictionary,
  type TermDictionaryItem,
  type WordDictionaryItem,
} from '@/model/dictionary/standardDictionary';
import { entriesByWord } from './currentRows';

/**
 * Spacing is no contradiction: "고객 번호" equals "고객번호".
 */
const joined = (name: string) => name.replace(/\s/g, '');

const isByHand = ({ manuallyEdited, registeredFrom, updatedFrom }: TermDictionaryItem) =>
  manuallyEdited || isFromManager(registeredFrom) || isFromManager(updatedFrom);

/** Terms that are called otherwise than the registered words they are made of, with the names of these. */
export function findContradictions(
  terms: TermDictionaryItem[],
  wordDictionary: WordDictionaryItem[],
): Map<TermDictionaryItem, string> {
  const words = entriesByWord(wordDictionary.filter(isRegistered));
  const found = new Map<TermDictionaryItem, string>();
  for (const term of terms) {
    const names = term.words?.map((word) => words.get(word.toUpperCase())?.logicalWordKr) ?? [];
    // A term is judged only when each of its words has a name. The length is tested because
    // every() also holds for an empty list.
    const isKnown = names.length > 0 && names.every(Boolean);
    const isOther = joined(names.join('')) !== joined(term.logicalNameKr);
    if (isKnown && isOther && !isByHand(term)) found.set(term, names.join(' '));
  }
  return found;
}

/** A warning about terms that contradict their words; empty when there are none. */
export function doubtTerms(terms: TermDictionaryItem[], { wordDictionary }: StandardDictionary): string {
  const others = findContradictions(terms, wordDictionary);
  // Returns in the first round: the message quotes the first contradiction in the order of the
  // terms, and size counts them all.
  for (const [{ physicalName, logicalNameKr }, names] of others) {
    return `용어 ${others.size.toLocaleString()}개의 논리명이 등록된 단어와 다릅니다. (${physicalName}: '${logicalNameKr}', 단어로는 '${names}') 단어사전을 등록하고 "논리명 재생성"을 누르면 맞출 수 있습니다.`;
  }
  return '';
}
