import { buildDomainName, type SizedType } from '@/analysis/standard/names/domainName';
import { refineBy } from '@/analysis/standard/names/refineBy';
import type {
  AnalysisCriteria,
  AnalysisTarget,
  AttributeAnalysisResult,
  Description,
  DomainCandidate,
  RefinementRule,
  TermCandidate,
  WordCandidate,
  WordName,
} from '@/analysis/standard/records';
import {
  type DictionaryItem,
  keyOf,
  type StandardDictionary,
  type TermDictionaryItem,
} from '@/model/dictionary/standardDictionary';

/** What is known of words and terms, and how the user wants it to be used. */
export interface Knowledge {
  /** By the word in capitals. */
  names: ReadonlyMap<string, WordName>;
  dictionary: StandardDictionary;
  criteria: AnalysisCriteria;
  rules: RefinementRule[];
}

const MOST_EXAMPLES = 5;

const hasName = (name: WordName | undefined): boolean => !!(name?.kr || name?.en);

/** What only follows the rows of this analysis is no dictionary yet. */
export const isRegistered = (item: DictionaryItem) => !!item.registeredAt;

/** Finds names: in the standard, as far as it is to be used, and then in what the language model has said. */
function createLexicon({ names, dictionary, criteria }: Knowledge) {
  const terms = new Map<string, TermDictionaryItem>();
  const words = new Map<string, WordName>();
  for (const term of criteria.useExistingTermDict ? dictionary.termDictionary.filter(isRegistered) : []) {
    if (term.logicalNameKr || term.logicalNameEn) terms.set(term.physicalName.toUpperCase(), term);
  }
  for (const word of criteria.useExistingWordDict ? dictionary.wordDictionary : []) {
    const name = { kr: word.logicalWordKr, en: word.logicalWordEn };
    if (hasName(name)) words.set(word.physicalWord.toUpperCase(), name);
  }
  return {
    termOf: ({ termPhysicalName }: AnalysisTarget) => terms.get(termPhysicalName.toUpperCase()),
    nameOf: (key: string) => words.get(key) ?? names.get(key),
  };
}

type Lexicon = ReturnType<typeof createLexicon>;

/** All words, and those that nobody has named yet, in the order in which they occur. */
export function findWords(targets: AnalysisTarget[], knowledge: Knowledge) {
  const words = collectWords(targets, createLexicon(knowledge));
  return { words, open: words.filter(({ status }) => status === 'pending') };
}

type ComposedName = Pick<
  AttributeAnalysisResult,
  'reconstructedLogicalNameKr' | 'reconstructedLogicalNameEn' | 'matchedBy' | 'status'
>;

function composeName(target: AnalysisTarget, { termOf, nameOf }: Lexicon): ComposedName {
  const term = termOf(target);
  if (term) {
    return {
      reconstructedLogicalNameKr: term.logicalNameKr,
      reconstructedLogicalNameEn: term.logicalNameEn,
      matchedBy: 'term_dict',
      status: 'completed',
    };
  }
  const { extractedWords } = target;
  const names = extractedWords.map((word) => nameOf(word.toUpperCase()));
  const compose = (language: keyof WordName) =>
    names.some((name) => name?.[language])
      ? extractedWords.map((word, place) => names[place]?.[language] || word).join('')
      : '';
  return {
    reconstructedLogicalNameKr: compose('kr'),
    reconstructedLogicalNameEn: compose('en'),
    matchedBy: extractedWords.length > 0 ? 'word_combo' : 'no_words',
    status: names.every(hasName) ? 'completed' : 'pending',
  };
}

/** What the attributes are called when the names of their words are put together. */
export function describeAttributes(
  targets: AnalysisTarget[],
  knowledge: Knowledge,
): AttributeAnalysisResult[] {
  const lexicon = createLexicon(knowledge);
  const refine = refineBy(knowledge.rules);
  return targets.map((target, i) => {
    const result: AttributeAnalysisResult = { ...target, index: i + 1, ...composeName(target, lexicon) };
    const refined = refine(target);
    if (refined.logicalName !== target.logicalName) result.refinedLogicalName = refined.logicalName;
    if (refined.physicalName !== target.physicalName) result.refinedPhysicalName = refined.physicalName;
    return result;
  });
}

/** All that follows from the attributes, once as many of their words as possible have names. */
export function describeTargets(targets: AnalysisTarget[], knowledge: Knowledge): Description {
  const attributeResults = describeAttributes(targets, knowledge);
  const { wordDictionary, termDictionary, domainDictionary } = knowledge.dictionary;
  return {
    attributeResults,
    wordCandidates: withoutRegistered(
      collectWords(targets, createLexicon(knowledge)),
      wordDictionary,
      (word) => word.physicalWord.toUpperCase(),
    ),
    termCandidates: withoutRegistered(
      collectTerms(attributeResults, domainNamer(knowledge)),
      termDictionary,
      (term) => term.physicalName.toUpperCase(),
    ),
    domainCandidates: withoutRegistered(collectDomains(attributeResults), domainDictionary, (domain) =>
      keyOf('domainDictionary', domain),
    ),
  };
}

function withoutRegistered<Item extends DictionaryItem, Candidate extends Item>(
  candidates: Candidate[],
  dictionary: Item[],
  keyOfItem: (item: Item) => string,
): Candidate[] {
  const registered = new Set(dictionary.filter(isRegistered).map(keyOfItem));
  return candidates.filter((candidate) => !registered.has(keyOfItem(candidate)));
}

/** The words of all attributes that are not known as a whole. */
function collectWords(targets: AnalysisTarget[], { termOf, nameOf }: Lexicon): WordCandidate[] {
  const words = new Map<string, WordCandidate & { sources: NonNullable<WordCandidate['sources']> }>();
  for (const target of targets) {
    if (termOf(target)) continue;
    const { extractedWords, physicalName, logicalName } = target;
    for (const physicalWord of new Set(extractedWords)) {
      const key = physicalWord.toUpperCase();
      let word = words.get(key);
      if (!word) {
        const name = nameOf(key);
        word = {
          id: `word_${key}`,
          physicalWord,
          logicalWordKr: name?.kr ?? '',
          logicalWordEn: name?.en ?? '',
          usageCount: 0,
          sources: [],
          status: hasName(name) ? 'completed' : 'pending',
        };
        words.set(key, word);
      }
      word.usageCount = (word.usageCount ?? 0) + 1;
      const { sources } = word;
      const isNew = !sources.some((source) => source.physicalName === physicalName);
      if (isNew && sources.length < MOST_EXAMPLES) sources.push({ physicalName, logicalName });
    }
  }
  return [...words.values()];
}

/** What a domain is called: as in the standard, where the user wants that. */
function domainNamer({ dictionary, criteria }: Knowledge) {
  const keyOfType = ({ dataType, length, precision }: DictionaryType) =>
    [dataType.trim().toUpperCase(), length || '', precision || ''].join('|');
  const names = new Map(
    criteria.useExistingDomainDict
      ? dictionary.domainDictionary.map((domain) => [keyOfType(domain), domain.name])
      : [],
  );
  return (type: SizedType) => names.get(keyOfType(type)) ?? buildDomainName(type);
}

type DictionaryType = Record<keyof SizedType, string | number> & { dataType: string };

function collectTerms(
  results: AttributeAnalysisResult[],
  nameDomain: (type: SizedType) => string,
): TermCandidate[] {
  const terms = new Map<string, TermCandidate>();
  /** How many terms share a physical name. */
  const counts = new Map<string, number>();
  for (const result of results) {
    const physicalName = result.termPhysicalName;
    const logicalNameKr = result.reconstructedLogicalNameKr;
    // Without words there is nothing but the old name to tell two terms apart.
    const name = result.matchedBy === 'no_words' ? result.logicalName : logicalNameKr;
    const key = `${name}|${physicalName}`.toLowerCase();
    const known = terms.get(key);
    if (known) {
      known.usageCount = (known.usageCount ?? 0) + 1;
      continue;
    }
    const id = `term_${physicalName.toUpperCase()}`;
    const count = (counts.get(id) ?? 0) + 1;
    counts.set(id, count);
    terms.set(key, {
      id: count > 1 ? `${id}_${count}` : id,
      logicalNameKr,
      logicalNameEn: result.reconstructedLogicalNameEn,
      physicalName,
      words: result.extractedWords,
      domainName: nameDomain(result),
      originalLogicalName: result.logicalName,
      usageCount: 1,
      status: result.status,
    });
  }
  return [...terms.values()];
}

/** One domain for each data type with its limits, the most used first. */
function collectDomains(results: AttributeAnalysisResult[]): DomainCandidate[] {
  const domains = new Map<string, DomainCandidate & { matchingAttributes: string[] }>();
  for (const { dataType, length, precision, physicalName } of results) {
    if (!dataType) continue;
    const type = { dataType, length, precision };
    const key = Object.values(type).join('|');
    let domain = domains.get(key);
    if (!domain) {
      domain = {
        id: `domain_${key}`,
        name: buildDomainName(type),
        ...type,
        usageCount: 0,
        matchingAttributes: [],
      };
      domains.set(key, domain);
    }
    domain.usageCount = (domain.usageCount ?? 0) + 1;
    const examples = domain.matchingAttributes;
    if (examples.length < MOST_EXAMPLES && !examples.includes(physicalName)) examples.push(physicalName);
  }
  return [...domains.values()].sort((a, b) => (b.usageCount ?? 0) - (a.usageCount ?? 0));
}
