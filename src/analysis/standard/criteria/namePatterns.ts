/*
 * Works out from names alone what the language model left open: notation, spacing, common
 * beginnings and endings, type letters. The functions count matches in a list and compare them
 * with thresholds, keeping no state. The notation has to be settled first, since `isSnake` decides
 * how partsOf cuts names for followsPhysicalNames and findEndings.
 */
import type { PhysicalSeparator, WordExclusionRule } from '@/analysis/standard/records';
import type { NamePair } from './listNames';

/** Fragments with which many names begin or end. */
export interface NameEnds {
  isFound: boolean;
  patterns: string[];
}

/**
 * The pattern must not carry the g flag: `test` would then remember its position from one name to
 * the next.
 */
const countOf = (names: string[], pattern: RegExp) => names.filter((name) => pattern.test(name)).length;

/** The notations of at least a fifth of the names. */
export function findNotations(names: string[]): PhysicalSeparator[] {
  // Avoids 0 / 0 for an empty list, which so ends at the last line with snake_case.
  const size = Math.max(names.length, 1);
  const snakeCount = countOf(names, /_/);
  const mixedCount = countOf(names, /^(?=.*[a-z])(?=.*[A-Z])[^_]*$/);
  // "chgCd" has an inner capital, and a fifth of such names is enough. "Name" merely mixes cases,
  // which is weaker evidence, so that takes half.
  const isCamel = countOf(names, /[a-z][A-Z]/) / size >= 0.2 || mixedCount / size >= 0.5;
  const found: PhysicalSeparator[] = [];
  if (snakeCount / size >= 0.2) found.push('snake_case');
  if (isCamel) found.push('camelCase');
  if (found.length > 0) return found;
  return [snakeCount === 0 && mixedCount > 0 ? 'camelCase' : 'snake_case'];
}

/**
 * Names in Latin letters without spaces count for neither side, and a tie means no spaces.
 */
export const usesSpaces = (logicalNames: string[]): boolean =>
  countOf(logicalNames, /\s/) > countOf(logicalNames, /^\S*[가-힣]\S*$/);

/**
 * "USR_ID" gives USR and ID, "chgCd" gives chg and Cd. Without `isSnake` a run of capitals falls
 * into single letters.
 */
const partsOf = (name: string, isSnake: boolean): string[] =>
  name.split(isSnake ? '_' : /(?=[A-Z])/).filter(Boolean);

const PAIR_COUNT = 20;

/** Whether the logical names have about as many words as the physical ones. */
export function followsPhysicalNames(pairs: NamePair[], isSnake: boolean, isSpaced: boolean): boolean {
  const full = pairs.filter(({ logicalName, physicalName }) => logicalName.trim() && physicalName);
  if (full.length === 0 || full.length < pairs.length / 2) return false;
  const sample = full.slice(0, PAIR_COUNT);
  const agreeing = sample.filter(({ logicalName, physicalName }) => {
    const wordCount = partsOf(physicalName, isSnake).length;
    const logicalCount = isSpaced ? logicalName.trim().split(/\s+/).length : 1;
    // "CHG_CD" and "변경 코드" have two words each and agree. Unspaced logical names count as one
    // word, so there only physical names of exactly two parts can agree.
    return wordCount > 1 && Math.abs(wordCount - logicalCount) <= 1;
  });
  return agreeing.length / sample.length >= 0.3;
}

const ENDS = {
  prefix: { at: 0, mostKept: 5, leastShare: 0.2 },
  postfix: { at: -1, mostKept: 10, leastShare: 0.1 },
};

/** The fragments with which many names begin or end, the most frequent first. */
export function findEndings(names: string[], isSnake: boolean, end: keyof typeof ENDS): NameEnds {
  const { at, mostKept, leastShare } = ENDS[end];
  const counts = new Map<string, number>();
  for (const name of names) {
    const parts = partsOf(name, isSnake);
    const part = parts.at(at);
    if (parts.length < 2 || !part) continue;
    const mark = isSnake ? '_' : '';
    const fragment = end === 'prefix' ? part + mark : mark + part;
    counts.set(fragment, (counts.get(fragment) ?? 0) + 1);
  }
  const frequent = [...counts].sort(([, a], [, b]) => b - a).slice(0, mostKept);
  // The share is tested for the most frequent fragment only; the others just have to occur twice.
  // Names of a single part were skipped above but still weigh in `names.length`.
  const isFound = names.length >= 3 && (frequent[0]?.[1] ?? 0) / names.length >= leastShare;
  const patterns = isFound ? frequent.filter(([, count]) => count > 1).map(([fragment]) => fragment) : [];
  return { isFound: patterns.length > 0, patterns };
}

/** The rule for small letters that tell a data type, as in "vName", when there are several. */
export function findTypeLetters(names: string[]): WordExclusionRule[] {
  const parts = names.flatMap((name) => name.split('_')).filter((part) => part.length > 1);
  const marked = parts.filter((part) => /^[a-z][A-Z]/.test(part));
  if (marked.length < 2) return [];
  const letters = [...new Set(marked.map(([letter]) => letter))];
  return [
    {
      type: 'pattern',
      pattern: '^[a-z](?=[A-Z])',
      enabled: true,
      description: `데이터 타입을 나타내는 1글자 소문자 접두사 (${letters.join(', ')})`,
      examples: marked.slice(0, 3).map((part) => `${part} → ${part.slice(1)}`),
      confidence: marked.length / parts.length >= 0.1 ? 'high' : 'medium',
    },
  ];
}
