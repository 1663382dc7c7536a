import { rowsByWord } from '@/analysis/standard/dictionary/currentRows';
import { dictionaryOf } from '@/analysis/standard/dictionary/dictionaryService';
import { namesForTerms } from '@/analysis/standard/dictionary/namesForTerms';
import type {
  AnalysisCriteria,
  AnalysisTarget,
  StandardAnalysis,
  WordName,
} from '@/analysis/standard/records';
import { store } from '@/core/state/store';
import { UserError } from '@/core/support/UserError';
import {
  isRegistered,
  type StandardDictionary,
  type WordDictionaryItem,
} from '@/model/dictionary/standardDictionary';
import { countAttributes } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { collectTargets } from './collectTargets';
import { findChosenModels } from './findChosenModels';
import type { Knowledge } from './lexicon';

interface Collection {
  models: ModelRecord[];
  targets: AnalysisTarget[];
  words: ReadonlySet<string>;
}

const collections = new WeakMap<AnalysisCriteria, Collection>();

/** A run asks again and again: the attributes are collected anew only after an edit. */
export function collectOnce(models: ModelRecord[], criteria: AnalysisCriteria): Collection {
  const known = collections.get(criteria);
  const isSame =
    known?.models.length === models.length && models.every((model, i) => model === known.models[i]);
  if (isSame) return known;
  const targets = collectTargets(models, criteria);
  const words = new Set(
    targets.flatMap(({ extractedWords }) => extractedWords.map((word) => word.toUpperCase())),
  );
  const collection = { models, targets, words };
  collections.set(criteria, collection);
  return collection;
}

/** The words that the user has named himself, or read from a file. */
const correctedIn = (words: WordDictionaryItem[] = []): WordDictionaryItem[] =>
  words.filter(
    (word) => (word.manuallyEdited || word.imported) && (word.logicalWordKr || word.logicalWordEn),
  );

/** Their names, by the word as it stands in the model. */
const listCorrections = (words: WordDictionaryItem[]): [word: string, name: WordName][] =>
  [...rowsByWord(correctedIn(words))].map(([word, { logicalWordKr, logicalWordEn }]) => [
    word,
    { kr: logicalWordKr, en: logicalWordEn },
  ]);

/**
 * What the language model and the user have said of words, by the word in capitals: in this analysis, and before that
 * in one of other models.
 */
export const knownWords = ({ step1, step3, step4 }: Partial<StandardAnalysis>): Map<string, WordName> =>
  new Map([
    ...(step1?.knownWords ?? []),
    ...(step3?.wordLogicalMapEntries ?? []),
    ...listCorrections(step4?.rows ?? []),
  ]);

/**
 * What the user has corrected. A new analysis has no rows yet: what he has said in the one before stands in the
 * dictionary.
 */
export const correctionsIn = (
  { step4 }: Partial<StandardAnalysis>,
  { wordDictionary }: StandardDictionary,
): [word: string, name: WordName][] =>
  listCorrections(step4?.rows ?? wordDictionary.filter((word) => !isRegistered(word)));

/** What a run works with, as it stands now: while it goes on the user may draw, and correct his standard. */
export function readAnalysis(modelKey: string): Omit<Knowledge, 'names'> & {
  targets: AnalysisTarget[];
  /** How many attributes there are, with those that the criteria leave out. */
  attributeCount: number;
  /** All their words, in capitals. */
  words: ReadonlySet<string>;
  corrections: [word: string, name: WordName][];
} {
  const { common, daExtension } = store.getState().base;
  const results = (daExtension.standardAnalysisWorkflow[modelKey] ?? {}) as Partial<StandardAnalysis>;
  const { step1, step2 } = results;
  if (!step1?.selectedModels?.length) throw new UserError('Step 1에서 모델을 먼저 선택해주세요.');
  const criteria = step1.analysisCriteria;
  const models = findChosenModels(step1, Object.values(common.multiModelData), modelKey);
  const dictionary = dictionaryOf(modelKey);
  return {
    ...collectOnce(models, criteria),
    attributeCount: models.reduce((sum, { attrs }) => sum + countAttributes(attrs), 0),
    criteria,
    rules: step2?.suggestedRefinements ?? [],
    dictionary,
    correctedWords: namesForTerms(dictionary.wordDictionary, correctedIn(results.step4?.rows)),
    corrections: correctionsIn(results, dictionary),
  };
}
