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
  const groups = new Map<string, SuggestionGroup>();
  for (const suggestion of suggestions) {
    const name = suggestion.sourceEntityName;
    const group = groups.get(name);
    if (group) group.suggestions.push(suggestion);
    else groups.set(name, { name, suggestions: [suggestion] });
  }
  return [...groups.values()].sort((a, b) => b.suggestions.length - a.suggestions.length);
}
