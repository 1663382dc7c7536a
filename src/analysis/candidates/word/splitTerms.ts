import type { TermPart } from './records';

export interface KnownWord {
  korean: string;
  abbreviation: string;
}

/** Gives the parts of a term. */
export type Split = (text: string) => TermPart[];

/**
 * Splits Korean names into known words, from left to right and each as long as possible. What lies between two of
 * them is one unknown part.
 */
export function logicalSplitter(words: KnownWord[]): Split {
  const abbreviations = new Map<string, string>();
  for (const { korean, abbreviation } of words) {
    if (korean && !abbreviations.has(korean)) abbreviations.set(korean, abbreviation);
  }
  let longest = 0;
  for (const word of abbreviations.keys()) longest = Math.max(longest, word.length);

  const wordAt = (text: string, start: number): string | undefined => {
    for (let end = Math.min(start + longest, text.length); end > start; end--) {
      const word = text.slice(start, end);
      if (abbreviations.has(word)) return word;
    }
    return undefined;
  };
  return (text) => {
    const parts: TermPart[] = [];
    let runStart = 0;
    const endRun = (end: number) => {
      if (end > runStart) parts.push({ word: text.slice(runStart, end), abbreviation: '', matched: false });
    };
    for (let at = 0; at < text.length; ) {
      const word = wordAt(text, at);
      if (word === undefined) {
        at++;
        continue;
      }
      endRun(at);
      parts.push({ word, abbreviation: abbreviations.get(word) ?? '', matched: true });
      at += word.length;
      runStart = at;
    }
    endRun(text.length);
    return parts;
  };
}

/** The pieces of a physical name: "CUST_NO" → CUST, NO; "custNo" → cust, No; "XMLFile" → XML, File. */
const splitPhysicalWords = (name: string): string[] =>
  name
    .replace(/([a-z])([A-Z])/g, '$1_$2')
    .replace(/([A-Z]+)([A-Z][a-z])/g, '$1_$2')
    .split('_')
    .filter(Boolean);

/** Splits physical names and finds the words that the pieces stand for. */
export function physicalSplitter(words: KnownWord[]): Split {
  // A word may have several abbreviations. Of an abbreviation for two words the first counts.
  const byAbbreviation = new Map(
    words.toReversed().map(({ korean, abbreviation }) => [abbreviation, korean]),
  );
  return (text) =>
    splitPhysicalWords(text).map((piece) => {
      const abbreviation = piece.toUpperCase();
      const word = byAbbreviation.get(abbreviation);
      return { word: word || piece, abbreviation, matched: !!word, originalWord: piece };
    });
}

export const isComplete = (parts: TermPart[]): boolean =>
  parts.length > 0 && parts.every(({ matched }) => matched);
