import { store } from '@/core/state/store';
import { isInTextField, isPageCovered } from '@/ui/kit';

export interface EntityKeyHandlers {
  onKeyDown?: (event: KeyboardEvent) => void;
}

const entities = new Map<string, EntityKeyHandlers>();

function forward(event: KeyboardEvent): void {
  const { entityId } = store.getState().base.common.focusInfo;
  // What is typed into another field, such as the chat's, is none of the diagram's business.
  const isElsewhere = isInTextField(event) && !(event.target as Element).closest('.entity-attributes');
  if (entityId && !isElsewhere && !isPageCovered()) entities.get(entityId)?.onKeyDown?.(event);
}

/**
 * Hands the page's keys to the entity in focus, before anybody else sees them. One listener serves all
 * entities; it exists while there is one.
 */
export function registerEntityKeyboardHandler(entityId: string, handlers: EntityKeyHandlers): () => void {
  if (!entityId) return () => {};
  if (entities.size === 0) window.addEventListener('keydown', forward, true);
  entities.set(entityId, handlers);
  return () => {
    if (entities.get(entityId) !== handlers) return;
    entities.delete(entityId);
    if (entities.size === 0) window.removeEventListener('keydown', forward, true);
  };
}
