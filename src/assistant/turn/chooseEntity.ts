import type { ToolInput } from '@/assistant/tools/records';
import { activeModel } from '@/core/state/store';
import type { ModelRecord } from '@/model/records/model';
import { looseName, textOf } from '@/model/records/names';
import { isEntity } from '@/model/records/nodes';
import type { AmbiguityDecision, AmbiguityRequest, EntityMatch } from './records';

/** An input that names an entity, and the one that says which of its namesakes is meant. */
interface Named {
  name: string;
  chosen: string;
  end?: AmbiguityRequest['end'];
  isSingle?: boolean;
}

const ENTITY: Named[] = [{ name: 'entityName', chosen: '_resolvedEntityId' }];
const ENDS: Named[] = [
  { name: 'sourceEntityName', chosen: '_resolvedSourceId', end: 'source', isSingle: true },
  { name: 'targetEntityName', chosen: '_resolvedTargetId', end: 'target', isSingle: true },
];

const ASKED = new Map<string, Named[]>(
  Object.entries({
    delete_entity: ENTITY,
    update_entity: ENTITY,
    // Entities moved to the same place would hide each other.
    move_entity: [{ ...ENTITY[0], isSingle: true }],
    add_attribute: ENTITY,
    delete_attribute: ENTITY,
    update_attribute: ENTITY,
    add_relationship: ENDS,
    add_unconfirmed_relationship: ENDS,
    update_relationship: ENDS,
    delete_relationship: ENDS,
  }),
);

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
  for (const { name, chosen, end, isSingle } of ASKED.get(toolCall.name) ?? []) {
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
