import type { DictionaryWord } from '@/core/state/commonState';
import {
  dressName,
  joinWords,
  type NameSuggestion,
  type NamingRule,
  placeholderFor,
} from '@/model/attributes/decomposeName';

/** One word of a name that the user puts together by hand. */
export interface WordSplitRow {
  wordName: string;
  physicalName: string;
  description: string;
  englishWord: string;
  /** The dictionary has the word, or something that can be taken for it. */
  isKnown: boolean;
  status: '' | '등록 중' | '등록됨' | '등록실패';
}

const NOTHING = { bareName: '', description: '', englishWord: '' };

/**
 * A row for each word of `text`. A word that has one in `rows` keeps it as the user left it; the others are filled from
 * the candidates, and from the server's words where these say nothing.
 */
export function buildWordRows(
  text: string,
  candidates: NameSuggestion[],
  words: DictionaryWord[],
  rows: WordSplitRow[] = [],
): WordSplitRow[] {
  const isSame = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();
  const left = [...rows];
  const found = candidates.flatMap((candidate) => Object.entries(candidate));
  return text
    .split(/\s+/)
    .filter(Boolean)
    .map((wordName) => {
      const at = left.findIndex((row) => row.wordName === wordName);
      if (at >= 0) return left.splice(at, 1)[0];
      const candidate = found.find(([split, { isComplete }]) => isComplete && isSame(split, wordName))?.[1];
      const word = words.find(({ wdNm }) => isSame(wdNm, wordName));
      const { bareName, description, englishWord } = candidate ?? NOTHING;
      return {
        wordName,
        physicalName: bareName || word?.wdAbbrNm || '',
        description: description || word?.meanCn || '',
        englishWord: englishWord || word?.wdEngCn || '',
        isKnown: !!(candidate || word),
        status: word ? '등록됨' : '',
      };
    });
}

/** The physical name that the words make, as the model wants it. */
export function wholeName(rows: WordSplitRow[], rule: NamingRule): string {
  const words = rows.map(({ physicalName, wordName }) => physicalName.trim() || placeholderFor(wordName));
  return dressName(joinWords(words, rule), rule);
}

/** As "금액N15_2": an information type is called by its group and its size. */
export const buildInfotypeName = (
  group: string,
  { dataType, length, precision }: { dataType: string; length: string; precision: string },
): string => `${group}${dataType.charAt(0)}${length}${precision && `_${precision}`}`;
