/*
 * Carries out the chat's requests to add, change, delete and move entities. An entry of the table
 * turns loose input into typed values, looks up the node that is meant, hands the change to the
 * editing functions and wraps their answer in a Korean message. Both ways of adding meet in
 * `executeEntityTools`. Calls of one round share the `grid` variable, so they have to come in the
 * order of their index, starting at 0.
 */
import { activeModel } from '@/core/state/store';
import { addEntities, deleteNodes, findPlaces, moveEntity, updateEntity } from '@/editing/entities';
import { textOf } from '@/model/records/names';
import type { EntityTemplate, Point } from '@/model/records/nodes';
import { entitiesOf, notFoundMessage, roundPoint } from './queries';
import type { ToolCall, ToolExecutionResult, ToolInput } from './records';
import { ENTITY, failure, missingEntity, type ToolTable, targetOf, tell, tellUpdate } from './tool';

/** The places of entities that come one by one in the same round. */
let grid: { modelKey: string; places: Point[] } = { modelKey: '', places: [] };

function placeInGrid({ index, total }: NonNullable<ToolCall['batch']>): Point | undefined {
  // Index 0 opens a round and has the places for all `total` entities found at once; later calls
  // only read theirs. If the active model changes at index 2 of 5, five places are sought in the
  // new model and this call takes the third.
  const { key } = activeModel();
  // The round may have made a new model on the way.
  if (index === 0 || grid.modelKey !== key) grid = { modelKey: key, places: findPlaces(total) };
  return grid.places[index];
}

const readEntity = (input: ToolInput): EntityTemplate => ({
  entityName: textOf(input.entityName).trim() || '새 엔터티',
  physicalName: textOf(input.physicalName),
  entityDescription: textOf(input.entityDescription),
});

/** Adds entities in one step. */
export function executeEntityTools(given: ToolInput[], batch?: ToolCall['batch']): ToolExecutionResult {
  if (!Array.isArray(given) || given.length === 0) return failure('유효하지 않은 엔터티 데이터입니다.');
  // All inputs of one call get the same position. That fits `add_entity`, which passes a batch
  // together with a single input; `add_entities` passes none.
  const position = batch && placeInGrid(batch);
  const answer = addEntities(given.map((input) => ({ ...readEntity(input), position })));
  const [first, ...others] = answer.isDone ? answer.entities : [];
  const message =
    others.length > 0
      ? `${others.length + 1}개의 엔터티가 추가되었습니다.`
      : `"${first?.data.entityName}" 엔터티가 추가되었습니다.`;
  return tell(answer, message, '엔터티 추가에 실패했습니다');
}

export const entityTools: ToolTable = {
  add_entity: {
    changes: [],
    run: (input, _model, { batch }) => executeEntityTools([input], batch),
  },

  add_entities: {
    changes: [],
    // For a list, `executeTool` hands over `chosen` or an empty object as the first argument, so
    // the list itself is read from the call. Anything else becomes an empty list, which is
    // answered as a failure.
    run: (_input, _model, { input }) => executeEntityTools(Array.isArray(input) ? input : []),
  },

  update_entity: {
    changes: [ENTITY],
    needs: ['entityName'],
    run(input, model) {
      const node = targetOf(input, model);
      if (!node) return missingEntity(input);
      const { newEntityName, newPhysicalName, entityDescription } = input;
      // A blank new name keeps the old one, whereas an empty text for the physical name or the
      // description is passed on and so can clear it. Fields left out do not reach the update at
      // all.
      const answer = updateEntity(node.id, {
        entityName: textOf(newEntityName).trim() || node.data.entityName,
        ...(typeof newPhysicalName === 'string' && { physicalName: newPhysicalName }),
        ...(typeof entityDescription === 'string' && { entityDescription }),
      });
      const name = textOf(input.entityName);
      const message = `엔터티 "${name}"이(가) 수정되었습니다.`;
      return tellUpdate(answer, model, message, `엔터티 "${name}" 수정 실패`);
    },
  },

  delete_entity: {
    changes: [ENTITY],
    needs: ['entityName'],
    takesSeveral: true,
    run(input, model, { entityId }) {
      const name = textOf(input.entityName);
      const chosen = input._resolvedEntityIds;
      // An id inside the input wins over the call's `entityId`, because it is spread later.
      const wanted = Array.isArray(chosen)
        ? chosen
        : [targetOf({ _resolvedEntityId: entityId, ...input }, model)?.id];
      // Going through the model's entities drops unknown ids and repeats: ['a', 'a', 'x'] becomes
      // ['a'] if only a exists.
      const ids = entitiesOf(model).flatMap(({ id }) => (wanted.includes(id) ? [id] : []));
      if (ids.length === 0) return missingEntity(input);
      const count = Array.isArray(chosen) ? ` ${ids.length}개가` : '가';
      return tell(deleteNodes(ids), `"${name}" 엔터티${count} 삭제되었습니다.`, `"${name}" 엔터티 삭제 실패`);
    },
  },

  move_entity: {
    // Entities moved to the same place would hide each other.
    changes: [{ ...ENTITY, isSingle: true }],
    needs: ['entityName', 'x', 'y'],
    run(input, model) {
      const name = textOf(input.entityName);
      const node = targetOf(input, model);
      if (!node) return failure(notFoundMessage(name));
      const from = roundPoint(node.position);
      const to = roundPoint({ x: Number(input.x), y: Number(input.y) });
      // Put together before the move, so it still tells the old place.
      const message = `'${name}' 엔터티가 (${from.x}, ${from.y})에서 (${to.x}, ${to.y})로 이동되었습니다.`;
      return tell(moveEntity(node.id, to), message, '엔터티 이동에 실패했습니다');
    },
  },
};
