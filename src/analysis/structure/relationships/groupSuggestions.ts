import { groupBy } from '@/model/records/groupBy';
import type { RelationshipSuggestion } from './inferRelationshipCandidates';

export type KindFilter = 'ALL' | 'IR' | 'NR';

/** The suggestions under one parent; parents of the same name share a group. */
export interface SuggestionGroup {
  name: string;
  suggestions: RelationshipSuggestion[];
}

export const ofKind = (suggestions: RelationshipSuggestion[], kind: KindFilter): RelationshipSuggestion[] =>
  kind === 'ALL'
    ? [...ofKind(suggestions, 'IR'), ...ofKind(suggestions, 'NR')]
    : suggestions.filter((suggestion) => suggestion.suggestedRelationType === kind);

/** Groups by the name of the parent, the largest first. */
export function groupSuggestions(suggestions: RelationshipSuggestion[]): SuggestionGroup[] {
  const groups = groupBy(suggestions, (suggestion) => suggestion.sourceEntityName);
  return Array.from(groups, ([name, own]) => ({ name, suggestions: own })).sort(
    (a, b) => b.suggestions.length - a.suggestions.length,
  );
}
