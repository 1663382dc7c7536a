import {
  isRegistered,
  type StandardDictionary,
  type TermDictionaryItem,
} from '@/model/dictionary/standardDictionary';
import { rowsByWord } from './currentRows';

const joined = (name: string) => name.replace(/\s/g, '');

/** Asks about terms that would be called otherwise than the registered words they are made of. */
export function doubtTerms(terms: TermDictionaryItem[], { wordDictionary }: StandardDictionary): string {
  const words = rowsByWord(wordDictionary.filter(isRegistered));
  const others = terms.flatMap((term) => {
    const names = term.words.map((word) => words.get(word.toUpperCase())?.logicalWordKr);
    const isKnown = names.length > 0 && names.every(Boolean);
    if (!isKnown || term.manuallyEdited || joined(names.join('')) === joined(term.logicalNameKr)) return [];
    return `${term.physicalName}: '${term.logicalNameKr}', 단어로는 '${names.join(' ')}'`;
  });
  if (others.length === 0) return '';
  return `용어 ${others.length.toLocaleString()}개의 논리명이 등록된 단어와 다릅니다. (${others[0]}) "논리명 재생성"으로 단어에 맞출 수 있습니다. 그대로 등록하시겠습니까?`;
}
