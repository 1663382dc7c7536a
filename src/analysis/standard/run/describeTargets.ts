import { refineBy } from '@/analysis/standard/names/refineBy';
import type {
  AnalysisTarget,
  AttributeAnalysisResult,
  Description,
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
