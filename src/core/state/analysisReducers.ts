/*
 * Keeps what the analyses found, by model key and then by kind of analysis. Every reducer ends in
 * `store`, which copies the levels it changes and leaves other models and other kinds as they are.
 * Most kinds replace their earlier result as a whole; entity summaries are first merged with the
 * stored ones.
 */
import type { AnalysisResults, CommonState } from './commonState';
import { reduce } from './reduce';

export interface AnalysisResult {
  modelKey: string;
  result: Record<string, unknown>;
}

function store(
  state: CommonState,
  kind: keyof AnalysisResults,
  { modelKey, result }: AnalysisResult,
): CommonState {
  // The time stands after the spread, so it wins over a `timestamp` that the result brings along.
  const stored = { ...result, timestamp: new Date().toISOString() };
  // Spreading a missing record gives an empty one, so the first result of a model needs no
  // preparation.
  const ofModel = { ...state.analysisResults[modelKey], [kind]: stored };
  return { ...state, analysisResults: { ...state.analysisResults, [modelKey]: ofModel } };
}

const keep = (kind: keyof AnalysisResults) =>
  reduce((state: CommonState, payload: AnalysisResult) => store(state, kind, payload));

interface SummaryOfEntity {
  entityId: string;
}

const resultsOf = (record: Record<string, unknown> | undefined): SummaryOfEntity[] =>
  Array.isArray(record?.results) ? record.results : [];

/** New summaries take the place of older ones of the same entity; the others stay. */
function mergeSummaries(old: SummaryOfEntity[], fresh: SummaryOfEntity[]): SummaryOfEntity[] {
  // A Map keeps the place of a key that is set again: old [A, B] with fresh [B', C] gives [A, B',
  // C].
  const byEntity = new Map(old.map((summary) => [summary.entityId, summary]));
  for (const summary of fresh) byEntity.set(summary.entityId, summary);
  return [...byEntity.values()];
}

export const analysisReducers = {
  setCoreEntityAnalysisResult: keep('coreEntityAnalysis'),
  setRelationshipInferenceResult: keep('relationshipInference'),
  setEntityClassificationResult: keep('entityClassification'),
  setCandidateKeyResult: keep('candidateKeyAnalysis'),
  setTermCandidateResult: keep('termCandidate'),
  setDomainCandidateResult: keep('domainCandidate'),
  setEntitySummaryResult: reduce((state: CommonState, { modelKey, result }: AnalysisResult) => {
    const old = resultsOf(state.analysisResults[modelKey]?.entitySummary);
    return store(state, 'entitySummary', {
      modelKey,
      result: { ...result, results: mergeSummaries(old, resultsOf(result)) },
    });
  }),
};
