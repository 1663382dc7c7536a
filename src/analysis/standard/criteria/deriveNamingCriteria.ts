import { replyText } from '@/analysis/asking/replyText';
import type {
  LogicalSeparator,
  NamingConfig,
  PhysicalSeparator,
  WordExclusionRule,
} from '@/analysis/standard/records';
import { getAt, isRecord } from '@/core/support/nested';
import { DEFAULT_CRITERIA } from './defaultCriteria';
import type { EntityNames } from './listNames';
import {
  findEndings,
  findNotations,
  findTypeLetters,
  followsPhysicalNames,
  type NameEnds,
  usesSpaces,
} from './namePatterns';

/** How the names of a model are written, as the language model sees it, and the names themselves. */
export interface DetectedNaming extends NamingConfig {
  prefix: Record<'physical' | 'logical', NameEnds>;
  postfix: Record<'physical' | 'logical', NameEnds>;
  reasoning: string;
  /** "high", "medium" or "low": how sure the language model is of the notation. */
  confidence: string;
  /** Whether the language model said nothing of the notation. */
  isPhysicalOpen: boolean;
  isLogicalOpen: boolean;
}

/** The notations by what language models call them. */
const PHYSICAL_SEPARATORS: Record<string, PhysicalSeparator | undefined> = {
  snake_case: 'snake_case',
  underscore: 'snake_case',
  physical_underscore: 'snake_case',
  camelCase: 'camelCase',
  pascalcase: 'camelCase',
  physical_pascalcase: 'camelCase',
  PascalCase: 'PascalCase',
  Hungarian: 'Hungarian',
};

const LOGICAL_SEPARATORS: Record<string, LogicalSeparator | undefined> = {
  space: 'space',
  logical_spaced: 'space',
  none: 'none',
  logical_concatenated: 'none',
};

/** The notations in a list of words; unknown ones are left out. */
export const readPhysicalSeparators = (words: unknown[]): PhysicalSeparator[] =>
  readWords(words, PHYSICAL_SEPARATORS);

const readWords = <Word>(words: unknown[], known: Record<string, Word | undefined>): Word[] => [
  ...new Set(words.flatMap((word) => known[replyText(word)] ?? [])),
];

/** What a reply says of the notation of one side, wherever it says so. */
const separatorsIn = (reply: unknown, side: 'physical' | 'logical'): unknown[] =>
  [`${side}.separators`, `${side}.separator`, `${side}Separators`, `${side}Separator`, `${side}Criteria`]
    .map((path) => [getAt(reply, path) ?? []].flat())
    .find((words) => words.length > 0) ?? [];

const RULE_TYPES: Record<string, WordExclusionRule['type'] | undefined> = {
  prefix: 'prefix',
  postfix: 'postfix',
  pattern: 'pattern',
  regex: 'pattern',
};

/** The rules in a list, without incomplete ones. */
function readRules(rules: unknown): WordExclusionRule[] {
  if (!Array.isArray(rules)) return [];
  return rules.filter(isRecord).flatMap((rule) => {
    const type = RULE_TYPES[replyText(rule.type) || replyText(rule.patternType) || 'pattern'];
    const pattern = replyText(rule.pattern);
    if (!type || (type === 'pattern' && !pattern)) return [];
    return {
      type,
      pattern,
      enabled: rule.enabled !== false,
      description: replyText(rule.description) || replyText(rule.name) || 'LLM 감지 규칙',
      examples: [rule.examples ?? []].flat().map(replyText).filter(Boolean),
      confidence: replyText(rule.confidence) || 'medium',
      fromLLM: true,
    };
  });
}

function readEnds(ends: unknown, flag: 'hasPrefix' | 'hasPostfix'): NameEnds {
  const patterns = [getAt(ends, 'patterns') ?? []].flat().map(replyText).filter(Boolean);
  return getAt(ends, flag) === true && patterns.length > 0
    ? { isFound: true, patterns }
    : { isFound: false, patterns: [] };
}

/** The rules of one side: a line for prefixes, one for postfixes, and what else was found, each once. */
function fillRules(found: WordExclusionRule[], ends: Record<'prefix' | 'postfix', NameEnds>) {
  const rules = DEFAULT_CRITERIA.physical.wordExclusionRules.map((usual) => {
    const rule = found.find(({ type }) => type === usual.type) ?? usual;
    const { isFound, patterns } = ends[usual.type as 'prefix' | 'postfix'];
    return isFound ? { ...rule, pattern: patterns.join(', ') } : rule;
  });
  for (const rule of found) {
    if (
      !rules.some(
        ({ type, pattern }) => type === rule.type && (type !== 'pattern' || pattern === rule.pattern),
      )
    ) {
      rules.push(rule);
    }
  }
  return rules;
}

/** What the language model doesn't say is read from the names. */
export function deriveNamingCriteria(entities: EntityNames[], reply: unknown): DetectedNaming {
  const pairs = entities.flatMap(({ attributes }) => attributes);
  const all = [...entities, ...pairs];
  const physicalNames = all.map(({ physicalName }) => physicalName).filter(Boolean);
  const logicalNames = all.map(({ logicalName }) => logicalName).filter((name) => name.trim());

  const told = readPhysicalSeparators(separatorsIn(reply, 'physical'));
  const separators = told.length > 0 ? told : findNotations(physicalNames);
  const isSnake = separators[0] === 'snake_case';

  const toldLogical = readWords(separatorsIn(reply, 'logical'), LOGICAL_SEPARATORS);
  const logicalSeparators: LogicalSeparator[] =
    toldLogical.length > 0 ? toldLogical : [usesSpaces(logicalNames) ? 'space' : 'none'];
  const ruleCase = getAt(reply, 'namingRuleCase');
  const isToldLogical =
    typeof ruleCase === 'string' ? ruleCase === 'physical_logical' : getAt(reply, 'logical.enabled');
  const isLogical =
    typeof isToldLogical === 'boolean'
      ? isToldLogical
      : followsPhysicalNames(pairs, isSnake, logicalSeparators[0] === 'space');

  const endsOf = (side: 'physical' | 'logical') => ({
    prefix: readEnds(getAt(reply, `prefix.${side}`), 'hasPrefix'),
    postfix: readEnds(getAt(reply, `postfix.${side}`), 'hasPostfix'),
  });
  const logicalEnds = endsOf('logical');
  const physicalEnds = endsOf('physical');
  if (!physicalEnds.prefix.isFound) physicalEnds.prefix = findEndings(physicalNames, isSnake, 'prefix');
  if (!physicalEnds.postfix.isFound) physicalEnds.postfix = findEndings(physicalNames, isSnake, 'postfix');

  const physicalRules = [
    ...readRules(getAt(reply, 'physical.wordExclusionRules')),
    // This list is read as patterns only: prefixes and postfixes have their place in the one above.
    ...readRules(getAt(reply, 'wordExclusionRules')).map((rule) => ({ ...rule, type: 'pattern' as const })),
  ];
  const typeLetters = physicalRules.some(({ type }) => type === 'pattern')
    ? []
    : findTypeLetters(physicalNames);
  return {
    physical: {
      separators,
      wordExclusionRules: fillRules([...physicalRules, ...typeLetters], physicalEnds),
    },
    logical: {
      enabled: isLogical,
      separators: logicalSeparators,
      wordExclusionRules: fillRules(readRules(getAt(reply, 'logical.wordExclusionRules')), logicalEnds),
    },
    physicalHasPrefix: physicalEnds.prefix.isFound,
    prefix: { physical: physicalEnds.prefix, logical: logicalEnds.prefix },
    postfix: { physical: physicalEnds.postfix, logical: logicalEnds.postfix },
    reasoning: replyText(getAt(reply, 'reasoning')),
    confidence: replyText(getAt(reply, 'confidence.physicalSeparators')),
    isPhysicalOpen: told.length === 0,
    isLogicalOpen: isToldLogical === true && toldLogical.length === 0,
  };
}
