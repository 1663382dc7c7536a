import type { TermCandidateEntry } from '@/analysis/candidates/term/records';
import { hasHangul } from '@/analysis/candidates/term/termNames';
import type { WordCandidateEntry } from '@/analysis/candidates/word/records';
import { ATTRIBUTE_NAME_RULES, ENTITY_NAME_RULES, validateName } from './fitness';
import type { NameRow, RuledName } from './records';

type Names = Pick<NameRow, 'origin' | 'name' | 'physicalName'>;

/** Infers a name from that of the table where it says nothing, and takes out what belongs in no name. */
export function refineEntityNameByRule({ origin, name, physicalName }: Names): RuledName {
  const reasons: string[] = [];
  let refinedName = name;
  const inferred = physicalName.replace(/^(?:TB|TBL)_/, '').replaceAll('_', ' ');
  if (inferred && (!name || /^[A-Z_]+$/.test(name))) {
    refinedName = inferred;
    reasons.push('물리명에서 추정');
  }
  const cleaned = refinedName.replace(/[^\w가-힣\s]/g, '');
  if (cleaned !== refinedName) {
    refinedName = cleaned;
    reasons.push('특수문자 제거');
  }
  const needsLLM = reasons.length > 0 || !validateName(refinedName, ENTITY_NAME_RULES).isValid;
  return { origin, refinedName, reasons, needsLLM };
}

export interface Dictionaries {
  words: WordCandidateEntry[];
  terms: TermCandidateEntry[];
}

/** Finds the name of an entry by any of its keys. Of several entries the first counts; an empty key finds none. */
function namesBy<Entry>(
  entries: Entry[],
  keysOf: (entry: Entry) => string[],
  nameOf: (entry: Entry) => string,
) {
  const names = new Map<string, string>();
  for (const entry of entries) {
    for (const key of keysOf(entry)) {
      if (key && !names.has(key.toUpperCase())) names.set(key.toUpperCase(), nameOf(entry));
    }
  }
  return (key: string) => names.get(key.toUpperCase()) ?? '';
}

/** Puts a name together from the words of a physical one. Without one of them it would say something else. */
function joinWords(physicalName: string, wordOf: (piece: string) => string): string {
  const words = physicalName.split('_').filter(Boolean).map(wordOf);
  return words.every(Boolean) ? words.join('') : '';
}

/** A rule that reads attribute names out of physical ones: as a whole in the dictionary of terms, else word by word. */
export function attributeRuleOf({ words, terms }: Dictionaries): (names: Names) => RuledName {
  const wordOf = namesBy(
    words,
    (entry) => [entry.physicalWord, entry.englishWord],
    (entry) => entry.logicalWord,
  );
  const termOf = namesBy(
    terms
      .filter(({ logicalName }) => hasHangul(logicalName))
      // A typing error stands in one column, the name that is meant in many.
      .sort((a, b) => b.usageCount - a.usageCount),
    (entry) => [entry.physicalName],
    (entry) => entry.logicalName,
  );
  return ({ origin, name, physicalName }) => {
    const reasons: string[] = [];
    let refinedName = name;
    const found = [
      [joinWords(physicalName, wordOf), '단어 사전 활용'],
      [termOf(physicalName), '용어 사전 활용'],
    ];
    for (const [known, reason] of found) {
      if (!known || known === name) continue;
      refinedName = known;
      reasons.push(reason);
    }
    return {
      origin,
      refinedName,
      reasons,
      needsLLM: !validateName(refinedName, ATTRIBUTE_NAME_RULES).isValid,
    };
  };
}
