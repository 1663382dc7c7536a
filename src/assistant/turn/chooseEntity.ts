import { changedEntities } from '@/assistant/tools/executeTool';
import type { ToolInput } from '@/assistant/tools/records';
import { activeModel } from '@/core/state/store';
import type { ModelRecord } from '@/model/records/model';
import { looseName, textOf } from '@/model/records/names';
import { isEntity } from '@/model/records/nodes';
import type { AmbiguityDecision, AmbiguityRequest, EntityMatch } from './records';

function findAllMatchingEntities(name: string, { nodes }: Pick<ModelRecord, 'nodes'>): EntityMatch[] {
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
  let { input } = toolCall;
  if (!ask) return input;
  // The user may open another model before he answers.
  const model = activeModel();
  for (const { name, chosen, end, isSingle } of changedEntities(toolCall.name)) {
    const entityName = textOf(input[name]);
    const options = entityName ? findAllMatchingEntities(entityName, model) : [];
    if (options.length < 2) continue;
    const decision = await ask({ entityName, options, toolCall, end, isSingle });
    if (!decision) return undefined;
    if (decision.action === 'select') input = { ...input, [chosen]: decision.selectedId };
    else if (decision.action === 'cancel' || isSingle) return 'cancel';
    else input = { ...input, _resolvedEntityIds: options.map(({ id }) => id) };
  }
  return input;
}
