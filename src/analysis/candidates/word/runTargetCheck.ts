/*
 * Runs the first step of the word survey: it settles which terms to take and which words are
 * known, splits the terms by those words and returns the record of the step. The store is only
 * read here; the result goes back to the caller, and a summary for the user goes out through
 * `say`.
 */
import { findDictionary } from '@/analysis/candidates/findDictionary';
import type { StepJob } from '@/analysis/workflow/defineWorkflow';
import { store } from '@/core/state/store';
import { UserError } from '@/core/support/UserError';
import { isExplained } from './buildWordDictionary';
import { checkTargets } from './checkTargets';
import type { WordCandidateEntry, WordSurvey } from './records';
import { chosenModels, collectTerms, termSourcesOf, usualChoice } from './termSources';

/** Splits the chosen terms into the words of the dictionary that an earlier survey has built. */
export function runTargetCheck({ model, modelKey, results, say }: StepJob<WordSurvey>): WordSurvey['step1'] {
  const { common, daExtension } = store.getState().base;
  const { termCandidateWorkflow, wordCandidateWorkflow } = daExtension;
  const sources = termSourcesOf(model, common.dictionary.terms, termCandidateWorkflow, common.multiModelData);
  const choice = results.step1?.choice ?? usualChoice(sources);
  // Checked before the terms are collected: a project without chosen models would otherwise end in
  // the vaguer message below.
  if (choice.source === 'project' && chosenModels(sources, choice).length === 0) {
    throw new UserError('조사할 모델을 선택해주세요.');
  }
  const terms = collectTerms(sources, choice);
  if (terms.length === 0) throw new UserError('조사할 용어 목록이 없습니다. 조사 대상을 확인해주세요.');

  // `physicalSplitter` looks its pieces up in upper case, so an abbreviation kept as "cust" would
  // match nothing. Entries that no word explains are dropped, or a mere piece such as NM would
  // count as a known word.
  const words = findDictionary<WordCandidateEntry>(wordCandidateWorkflow, 'step3', modelKey)
    .filter((entry) => entry.physicalWord && isExplained(entry))
    .map(({ logicalWord, physicalWord }) => ({
      korean: logicalWord,
      abbreviation: physicalWord.toUpperCase(),
    }));
  const analysisResults = checkTargets(terms, choice.source, words);
  const completeCount = analysisResults.filter(({ state }) => state === '완전').length;
  const counts = `(완전: ${completeCount}, 미완전: ${terms.length - completeCount})`;
  say(`${terms.length}개 용어 조사 완료 ${counts}`);
  return { choice, analysisSource: choice.source, analysisResults, existingWordCount: words.length };
}
