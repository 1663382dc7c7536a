import {
  isRegistered,
  type StandardDictionary,
  type TermDictionaryItem,
} from '@/model/dictionary/standardDictionary';
import { entriesByWord } from './currentRows';

const joined = (name: string) => name.replace(/\s/g, '');

const isByHand = ({ manuallyEdited, registeredFrom, updatedFrom }: TermDictionaryItem) =>
  manuallyEdited || [registeredFrom, updatedFrom].some((origin) => origin?.startsWith('표준사전'));

/** Tells of terms that are called otherwise than the registered words they are made of, if there are any. */
export function doubtTerms(terms: TermDictionaryItem[], { wordDictionary }: StandardDictionary): string {
  const words = entriesByWord(wordDictionary.filter(isRegistered));
  const others = terms.flatMap((term) => {
    const names = term.words.map((word) => words.get(word.toUpperCase())?.logicalWordKr);
    const isKnown = names.length > 0 && names.every(Boolean);
    if (!isKnown || isByHand(term) || joined(names.join('')) === joined(term.logicalNameKr)) return [];
    return `${term.physicalName}: '${term.logicalNameKr}', 단어로는 '${names.join(' ')}'`;
  });
  if (others.length === 0) return '';
  return `용어 ${others.length.toLocaleString()}개의 논리명이 등록된 단어와 다릅니다. (${others[0]}) 단어사전을 등록하고 "논리명 재생성"을 누르면 맞출 수 있습니다.`;
}
