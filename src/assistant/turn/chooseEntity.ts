import type { ToolInput } from '@/assistant/tools/records';
import { activeModel } from '@/core/state/store';
import type { ModelRecord } from '@/model/records/model';
import { looseName } from '@/model/records/names';
import { isEntity } from '@/model/records/nodes';
import type { AmbiguityDecision, AmbiguityRequest, EntityMatch } from './records';

const ASKED = ['delete_entity', 'update_entity', 'add_attribute', 'delete_attribute', 'update_attribute'];

export function findAllMatchingEntities(name: string, { nodes }: Pick<ModelRecord, 'nodes'>): EntityMatch[] {
  return nodes
    .filter(isEntity)
    .filter(({ data }) => looseName(data.entityName) === looseName(name))
    .map(({ id, data, position }) => ({
      id,
      entityName: data.entityName,
      physicalName: data.physicalName ?? '',
      position,
    }));
}

/**
 * Lets the user say which entity a call means when several bear the name. Answers with the inputs to run the call
 * with, or with "cancel"; nothing when the turn was called off.
 */
export async function chooseEntity(
  toolCall: AmbiguityRequest['toolCall'],
  ask: ((request: AmbiguityRequest) => Promise<AmbiguityDecision | undefined>) | undefined,
): Promise<ToolInput | 'cancel' | undefined> {
  const { name, input } = toolCall;
  const { entityName } = input;
  if (!ask || !ASKED.includes(name) || typeof entityName !== 'string' || !entityName) return input;
  const options = findAllMatchingEntities(entityName, activeModel());
  if (options.length < 2) return input;
  const decision = await ask({ entityName, options, toolCall });
  if (!decision) return undefined;
  if (decision.action === 'cancel') return 'cancel';
  if (decision.action === 'select') return { ...input, _resolvedEntityId: decision.selectedId };
  return { ...input, _resolvedEntityIds: options.map(({ id }) => id) };
}
