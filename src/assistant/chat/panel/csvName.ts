import type { ChatCsv } from '@/assistant/chat/records';

/** What a table is called when it is saved; the date follows. */
export function csvName({ searchType = 'results', searchTerm = '' }: Omit<ChatCsv, 'content'>): string {
  const names: Record<string, string> = {
    attribute: `attribute_search_${searchTerm}`,
    entity: `entity_search_${searchTerm}`,
    infer_relationships: 'inferred_relationships',
    normalization: 'normalization_analysis',
    model_info: 'model_entities',
    entity_info: `entity_${searchTerm}_attributes`,
    duplicate_attributes: 'duplicate_attributes',
  };
  return names[searchType] ?? `${searchType}_${searchTerm}`;
}
