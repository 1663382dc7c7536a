import { useMemo } from 'react';
import { useStoredResult } from '@/analysis/structure/frame/useAnalysis';
import { useAppSelector } from '@/core/state/store';
import type { RelationshipInferenceResult, RelationshipSuggestion } from './inferRelationshipCandidates';

/**
 * What was last suggested for the model on show, between entities that are still there and no line joins by now;
 * nothing before the first search.
 */
export function useSuggestions(): RelationshipSuggestion[] | undefined {
  const suggestions = useStoredResult<RelationshipInferenceResult>('relationshipInference')?.suggestions;
  const edges = useAppSelector((state) => state.base.common.modelInfo.edges);
  const nodes = useAppSelector((state) => state.base.common.modelInfo.nodes);
  return useMemo(() => {
    const present = new Set(nodes.map(({ id }) => id));
    const joined = new Set(
      edges.flatMap(({ source, target }) => [`${source} ${target}`, `${target} ${source}`]),
    );
    return suggestions?.filter(
      ({ sourceEntityId: parent, targetEntityId: child }) =>
        present.has(parent) && present.has(child) && !joined.has(`${parent} ${child}`),
    );
  }, [suggestions, nodes, edges]);
}
