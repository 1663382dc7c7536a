import { useMemo } from 'react';
import { useStoredResult } from '@/analysis/structure/frame/useAnalysis';
import { useEntityNames } from '@/analysis/structure/frame/useEntityNames';
import { useAppSelector } from '@/core/state/store';
import type { RelationshipInferenceResult, RelationshipSuggestion } from './inferRelationshipCandidates';

/**
 * What was last suggested for the model on show, between entities that are still there and no line joins by now;
 * nothing before the first search.
 */
export function useSuggestions(): RelationshipSuggestion[] | undefined {
  const suggestions = useStoredResult<RelationshipInferenceResult>('relationshipInference')?.suggestions;
  const edges = useAppSelector((state) => state.base.common.modelInfo.edges);
  const names = useEntityNames();
  return useMemo(() => {
    const joined = new Set(
      edges.flatMap(({ source, target }) => [`${source} ${target}`, `${target} ${source}`]),
    );
    return suggestions?.flatMap((suggestion) => {
      const { sourceEntityId: parent, targetEntityId: child } = suggestion;
      const [sourceEntityName, targetEntityName] = [names.get(parent), names.get(child)];
      const isOpen = sourceEntityName && targetEntityName && !joined.has(`${parent} ${child}`);
      return isOpen ? { ...suggestion, sourceEntityName, targetEntityName } : [];
    });
  }, [suggestions, names, edges]);
}
