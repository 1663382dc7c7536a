import { useMemo } from 'react';
import { useStoredResult } from '@/analysis/structure/frame/useAnalysis';
import { useAppSelector } from '@/core/state/store';
import type { RelationshipInferenceResult, RelationshipSuggestion } from './inferRelationshipCandidates';

/** What was last suggested for the model on show and no line joins by now; nothing before the first search. */
export function useSuggestions(): RelationshipSuggestion[] | undefined {
  const suggestions = useStoredResult<RelationshipInferenceResult>('relationshipInference')?.suggestions;
  const edges = useAppSelector((state) => state.base.common.modelInfo.edges);
  return useMemo(() => {
    const joined = new Set(
      edges.flatMap(({ source, target }) => [`${source} ${target}`, `${target} ${source}`]),
    );
    return suggestions?.filter((found) => !joined.has(`${found.sourceEntityId} ${found.targetEntityId}`));
  }, [suggestions, edges]);
}
