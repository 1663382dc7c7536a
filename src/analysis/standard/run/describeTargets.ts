import { findContradictions } from '@/analysis/standard/dictionary/doubtTerms';
import { refineBy } from '@/analysis/standard/names/refineBy';
import type {
  AnalysisTarget,
  AttributeAnalysisResult,
  Description,
  WordCandidate,
  WordName,
} from '@/analysis/standard/records';
import { keyOf } from '@/model/dictionary/standardDictionary';
import {
  collectDomains,
  collectTerms,
  collectWords,
  domainNamer,
  withoutRegistered,
} from './collectCandidates';
import { createLexicon, hasName, type Knowledge, type Lexicon } from './lexicon';

/** The words that nobody has named yet, in the order in which they occur. */
export function findOpenWords(targets: AnalysisTarget[], knowledge: Knowledge): WordCandidate[] {
  const words = collectWords(createLexicon(knowledge));
  targets.forEach(words.add);
  return words.list().filter(({ status }) => status === 'pending');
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

/** A function that tells what an attribute is called when the names of its words are put together. */
function attributeDescriber(knowledge: Knowledge, lexicon = createLexicon(knowledge)) {
  const refine = refineBy(knowledge.rules);
  return (target: AnalysisTarget, place: number): AttributeAnalysisResult => {
    const result: AttributeAnalysisResult = {
      ...target,
      index: place + 1,
      ...composeName(target, lexicon),
    };
    const refined = refine(target);
    if (refined.logicalName !== target.logicalName) result.refinedLogicalName = refined.logicalName;
    if (refined.physicalName !== target.physicalName) result.refinedPhysicalName = refined.physicalName;
    return result;
  };
}

export const describeAttributes = (
  targets: AnalysisTarget[],
  knowledge: Knowledge,
): AttributeAnalysisResult[] => targets.map(attributeDescriber(knowledge));

/** How many attributes are described before the page gets its turn: these take a few milliseconds. */
const ROWS_PER_BREATH = 500;

/**
 * All that follows from the attributes, once as many of their words as possible have names. Tens of thousands take a
 * while: between some of them the page can `breathe`.
 */
export async function describeTargets(
  targets: AnalysisTarget[],
  knowledge: Knowledge,
  breathe: () => Promise<void>,
): Promise<Description> {
  const lexicon = createLexicon(knowledge);
  const describe = attributeDescriber(knowledge, lexicon);
  const words = collectWords(lexicon);
  const nameDomain = domainNamer(knowledge);
  const terms = collectTerms(nameDomain);
  const domains = collectDomains(nameDomain);
  const attributeResults: AttributeAnalysisResult[] = [];
  for (const target of targets) {
    const result = describe(target, attributeResults.length);
    attributeResults.push(result);
    words.add(target);
    terms.add(result);
    domains.add(result);
    if (attributeResults.length % ROWS_PER_BREATH === 0) await breathe();
  }
  const { wordDictionary, termDictionary, domainDictionary } = knowledge.dictionary;
  // A registered term that contradicts its words is proposed again, or it could only be put right by hand.
  const outdated = findContradictions(termDictionary, wordDictionary);
  const standingTerms = termDictionary.filter((term) => !outdated.has(term));
  return {
    attributeResults,
    wordCandidates: withoutRegistered(words.list(), wordDictionary, (word) =>
      word.physicalWord.toUpperCase(),
    ),
    termCandidates: withoutRegistered(terms.list(), standingTerms, (term) => term.physicalName.toUpperCase()),
    domainCandidates: withoutRegistered(domains.list(), domainDictionary, (domain) =>
      keyOf('domainDictionary', domain),
    ),
  };
}
