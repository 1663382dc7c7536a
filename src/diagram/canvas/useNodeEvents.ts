/*
 * Carries out bus requests that add, change, move or delete the boxes of the active model. The
 * hook at the end binds events to handlers, which build or patch nodes and hand editModel a
 * function from the model to its changed parts, or to undefined when nothing is to change. Boxes
 * added singly are selected once the edit has succeeded, while lists of entities and summaries
 * leave the selection alone. Changes of fields also share the module-level lastChange, which links
 * consecutive edits of the same fields.
 */
import type { ReactFlowInstance } from '@xyflow/react';
import { EventBus } from '@/core/bus/EventBus';
import type { AppEvents } from '@/core/bus/events';
import { useEvent } from '@/core/bus/useEvent';
import { editModel } from '@/core/history/editModel';
import { activeModel } from '@/core/state/store';
import { logError } from '@/core/support/logging';
import { addAttributes } from '@/model/attributes/attributeCommands';
import { addNodes, entityFields, givenFields, patchNodeData } from '@/model/records/editNodes';
import { findNode } from '@/model/records/lookups';
import { textOf } from '@/model/records/names';
import {
  createNewMemoNode,
  createNewNode,
  type DiagramNode,
  type EntityTemplate,
  getGridPositions,
  isEntity,
  isMemo,
  type MemoTemplate,
} from '@/model/records/nodes';
import { deleteNodes } from './deletion';
import { leaveAttribute, selectNodes } from './selection';

/**
 * An event maps to its list of arguments, and this picks the type of the first one.
 */
type Payload<Name extends keyof AppEvents> = AppEvents[Name][0];

/** What was set last: a text that is written in several pauses is one step. */
let lastChange: { nodes: DiagramNode[]; subject: string } | undefined;

/**
 * Patches one box and decides whether the edit goes on with the previous one. Setting the title of
 * memo m1 gives the subject "m1,title"; a second title change right after it matches and passes no
 * description, while a change of its content gives "m1,content" and is described anew.
 */
function changeData(id: string | undefined, fields: Record<string, unknown>): void {
  const { nodes } = activeModel();
  const node = id ? findNode(nodes, id) : undefined;
  const subject = [id, ...Object.keys(fields)].join();
  // The arrays are compared by reference, so an edit in between that replaces the nodes ends the
  // run even if the same field is written next.
  const isContinued = lastChange?.nodes === nodes && lastChange.subject === subject;
  const isChanged = editModel(
    (model) => {
      const nodes = patchNodeData(model.nodes, id, fields);
      return nodes && { nodes };
    },
    node && !isContinued ? describeChange(node) : undefined,
  );
  // The model is read again because the constant above still holds the array from before the edit,
  // which the next call would not find in the model any more.
  if (isChanged) lastChange = { nodes: activeModel().nodes, subject };
}

/**
 * A box that is neither an entity nor a memo is described as an image.
 */
function describeChange(node: DiagramNode): string {
  if (isEntity(node)) return `엔터티 변경: ${node.data.entityName}`;
  return isMemo(node) ? '메모 변경' : '이미지 변경';
}

/** Adds a box and selects it, so that it lies above the others and is ready to be named and moved. */
function addBox(node: DiagramNode): void {
  // When nothing was added, the current selection and attribute stay as they are.
  if (!editModel((model) => addNodes(model, [node]))) return;
  leaveAttribute();
  selectNodes([node.id]);
}

function addEntities(given: Payload<'ADD_ENTITIES'>, canvas: ReactFlowInstance): void {
  // The first element is read below, so an empty list has to end here.
  if (!Array.isArray(given) || given.length === 0) return;
  // Entities that arrive one by one in one answer of the assistant share one grid.
  const { _batchTotal: total, _batchIndex: first } = given[0];
  // A batch of one is laid out like an ordinary list.
  const isPartOfBatch = typeof total === 'number' && total > 1 && typeof first === 'number';
  // The grid is computed for the whole batch even though this call brings only part of it. With a
  // total of 6 and an index of 2, six places are made and a single entity takes places[2]; an
  // index past the end falls back to the first place.
  const places = getGridPositions(isPartOfBatch ? total : given.length, canvas);
  const offset = isPartOfBatch ? first : 0;
  const nodes = given.map((entity, i) =>
    createNewNode({ ...(entity as EntityTemplate), position: places[offset + i] ?? places[0] }, canvas),
  );
  editModel((model) => addNodes(model, nodes));
}

function updateEntity(payload: Payload<'ENTITY-UPDATE'>): void {
  const id = payload?.entityId || payload?.id;
  if (!id) {
    logError('ENTITY-UPDATE 실패: entityId 또는 id가 필요합니다');
    return;
  }
  changeData(id, entityFields(payload));
}

function moveEntity({ entityId, x, y }: Payload<'ENTITY-MOVE'>): void {
  // Zero is a valid coordinate; undefined, NaN, infinities and numeric strings are refused,
  // because Number.isFinite doesn't convert.
  if (!entityId || !Number.isFinite(x) || !Number.isFinite(y)) {
    logError('ENTITY-MOVE 실패: 필수 정보 누락');
    return;
  }
  editModel(({ nodes }) => {
    const index = nodes.findIndex((node) => node.id === entityId);
    if (index < 0) return undefined;
    // The array and the moved node are both copied, so the previous state keeps its old position.
    return { nodes: nodes.with(index, { ...nodes[index], position: { x, y } }) };
  });
}

/** Adds an entity that sums up others, with its attributes. */
function createSummary(payload: Payload<'CREATE-SUMMARY-ENTITY'>, canvas: ReactFlowInstance): void {
  const entity = payload?.entity;
  if (!entity) {
    logError('CREATE-SUMMARY-ENTITY: 엔터티 정보가 없습니다.', payload);
    EventBus.emit('SHOW-MSG', '요약 엔터티 생성에 필요한 정보가 없습니다.');
    return;
  }
  const node = createNewNode(
    {
      entityName: entity.entityName || '요약엔터티',
      physicalName: entity.entityPhysicalName || entity.physicalName,
      entityDescription: entity.description,
    },
    canvas,
  );
  const request = {
    entityId: node.id,
    isAttributeBatch: true,
    attributes: (payload.attributes ?? []).map((attribute) => ({
      attributeName: textOf(attribute.attributeName) || textOf(attribute.logicalName),
      physicalName: attribute.physicalName,
      dataType: attribute.dataType,
      isIdentifier: attribute.isPrimaryKey,
      attributeDescription: attribute.description,
    })),
  };
  // Box and attributes go into one edit. The attributes are worked out against a model that
  // already holds the new box, since the model passed in doesn't know its id yet; if no items
  // result, the box is added alone.
  const isAdded = editModel((model) => {
    const parts = addNodes(model, [node]);
    const { items } = addAttributes({ ...model, ...parts }, request);
    return items ? { ...parts, attrs: [...model.attrs, { entityId: node.id, items }] } : parts;
  });
  if (isAdded) EventBus.emit('SHOW-MSG', `요약 엔터티 "${node.data.entityName}"이 생성되었습니다.`);
}

/**
 * The fields that a memo update may set; the list is handed to givenFields together with the
 * patch.
 */
const MEMO_FIELDS = [
  'title',
  'content',
  'width',
  'height',
  'backgroundColor',
  'fontColor',
  'fontSize',
  'fontFamily',
  'shape',
  'showTitle',
  'border',
  'preset',
];
const IMAGE_FIELDS = ['width', 'height', 'url', 'objectFit'];

/** Answers the requests of menus, panels, boxes and the assistant to add and change boxes. */
export function useNodeEvents(canvas: ReactFlowInstance): void {
  useEvent('ENTITY-ADD', (entity) => addBox(createNewNode(entity as EntityTemplate, canvas)));
  useEvent('ADD_ENTITIES', (entities) => addEntities(entities, canvas));
  useEvent('ENTITY-UPDATE', updateEntity);
  useEvent('ENTITY-MOVE', moveEntity);
  useEvent('CREATE-SUMMARY-ENTITY', (payload) => createSummary(payload, canvas));

  useEvent('MEMO-ADD', (memo) => addBox(createNewMemoNode(memo as MemoTemplate, canvas)));
  useEvent('MEMO-UPDATE', (patch) => changeData(patch.id || patch.memoId, givenFields(patch, MEMO_FIELDS)));
  useEvent('MEMO-DELETE', ({ memoId }) => deleteNodes([memoId]));
  useEvent('IMAGE-UPDATE', (patch) => changeData(patch.id, givenFields(patch, IMAGE_FIELDS)));
}
