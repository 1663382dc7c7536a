/*
 * Draws a random sample of attributes and analyses it by the naming criteria alone, without
 * dictionary, earlier names or refinement rules. The words found in the sample go to a language
 * model, and the names it gives are put into the knowledge from which the sample is described. The
 * result also carries refinement rules suggested by the sample's logical names.
 */
import { askForWordNames } from '@/analysis/standard/names/wordNames';
import type { AnalysisTarget, SampleStep, StandardAnalysis } from '@/analysis/standard/records';
import { describeTargets, findOpenWords } from '@/analysis/standard/run/describeTargets';
import type { Knowledge } from '@/analysis/standard/run/lexicon';
import { readAnalysis } from '@/analysis/standard/run/readAnalysis';
import type { StepJob } from '@/analysis/workflow/defineWorkflow';
import { EMPTY_DICTIONARY } from '@/model/dictionary/standardDictionary';
import { suggestRefinements } from './suggestRefinements';

const SAMPLE_SIZE = 25;

/** Some attributes, each as likely as any other. */
export function drawSample(targets: AnalysisTarget[]): AnalysisTarget[] {
  // Works on a copy, because splice below removes what it draws and the caller's list must stay
  // whole.
  const rest = [...targets];
  const count = Math.min(SAMPLE_SIZE, rest.length);
  // Removing each drawn attribute keeps it from being drawn twice. With 10 targets the count is
  // 10, and the result is all of them in random order.
  return Array.from({ length: count }, () => rest.splice(Math.floor(Math.random() * rest.length), 1)[0]);
}

/** A sample shows what the criteria do, so it goes by nothing else. */
export const sampleKnowledge = (criteria: Knowledge['criteria']): Knowledge => ({
  names: new Map(),
  dictionary: EMPTY_DICTIONARY,
  criteria,
  rules: [],
});

/** Tries the criteria on a few attributes. */
export async function analyzeSamples(
  job: StepJob<StandardAnalysis, SampleStep>,
  drawn?: AnalysisTarget[],
): Promise<SampleStep> {
  // The criteria are read at the time of the run, so they may be newer than a sample that was
  // handed in.
  const { targets, criteria } = readAnalysis(job.modelKey);
  const sample = drawn ?? drawSample(targets);
  const knowledge = sampleKnowledge(criteria);
  // With logical naming on, no words are asked for: the names stay empty and usage is undefined.
  const words = criteria.logical.enabled ? [] : findOpenWords(sample, knowledge);
  job.report({ message: `LLM ${words.length}개 단어 요청` });
  const { names, usage } =
    words.length > 0 ? await askForWordNames(words, { ...job.llm, signal: job.signal }) : { names: [] };
  return {
    ...(await describeTargets(sample, { ...knowledge, names: new Map(names) }, job.breathe)),
    suggestedRefinements: suggestRefinements(sample, criteria),
    usageInfo: usage,
  };
}
