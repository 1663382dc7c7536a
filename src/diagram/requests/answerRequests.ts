/*
 * Answers events on the bus by calling the functions that do the work. One table maps event names
 * to answers, and a single function attaches them all and returns the one that detaches them.
 * Attribute requests run through a shared wrapper, which stores the items a command gives back and
 * turns its reply or error into a chat message. A summary entity is put together here, attributes
 * included, before it is added.
 */
import { EventBus } from '@/core/bus/EventBus';
import type { AppEvents } from '@/core/bus/events';
import { tellUser } from '@/core/bus/tellUser';
import { activeModel } from '@/core/state/store';
import { logError } from '@/core/support/logging';
import { messageOf } from '@/core/support/UserError';
import { copyEntity, focusFirstAttribute, showProperties } from '@/diagram/nodes/entityCommands';
import { offerGroupForMerge } from '@/diagram/relationships/groupEdit';
import { addSelectedEntity, addSelectedMemo } from '@/diagram/selection/addBoxes';
import { confirmNodeDelete, deleteLines } from '@/diagram/selection/deletion';
import { closeLineMenu } from '@/diagram/view/lineMenu';
import { bringIntoView } from '@/diagram/view/wantedPlace';
import { changeItems } from '@/editing/attributes';
import {
  addEntities,
  deleteNodes,
  moveEntity,
  updateEntity,
  updateImage,
  updateMemo,
} from '@/editing/entities';
import { askToMerge, runKeyChange } from '@/editing/questions';
import {
  changeLine,
  confirmLine,
  restoreLine,
  setIdentifying,
  setNullCheck,
  unconfirmLine,
} from '@/editing/relationships';
import {
  type AttributeAnswer,
  type AttributeRequest,
  addAttributes,
  createRequestedItem,
  deleteAttribute,
  updateAttribute,
} from '@/model/attributes/attributeCommands';
import { givenFields } from '@/model/records/editNodes';
import type { ModelRecord } from '@/model/records/model';
import { textOf } from '@/model/records/names';
import type { EntityTemplate, MemoTemplate } from '@/model/records/nodes';
import { followKeyIdentifier, followKeySymbol } from '@/model/relationships/relationshipOptions';
import { addRequestedLine, changeRequestedLine, deleteRequestedLine } from './lineRequests';

type Payload<Name extends keyof AppEvents> = AppEvents[Name][0];

/** Adds an entity that sums up others, with its attributes. */
function addSummary(payload: Payload<'CREATE-SUMMARY-ENTITY'>): void {
  // A request may come with no payload at all, which ends in the same warning as a missing entity.
  const entity = payload?.entity;
  if (!entity) {
    logError('CREATE-SUMMARY-ENTITY: 엔터티 정보가 없습니다.', payload);
    tellUser('요약 엔터티 생성에 필요한 정보가 없습니다.', 'warning');
    return;
  }
  const entityName = entity.entityName || '요약엔터티';
  // An attribute without either name is dropped, since flatMap flattens the empty list away.
  const attributes = (payload.attributes ?? []).flatMap((attribute) => {
    // attributeName wins; logicalName is used when the first gives empty text.
    const name = textOf(attribute.attributeName) || textOf(attribute.logicalName);
    const { isPrimaryKey: isIdentifier, description: attributeDescription } = attribute;
    // The request's own fields are spread first, so the two renamed ones win over fields of the
    // same name: isPrimaryKey true arrives as isIdentifier true.
    const request = { ...attribute, isIdentifier, attributeDescription };
    return name ? [createRequestedItem(request, name, entityName)] : [];
  });
  // The attributes go in with the entity in a single call, which makes the whole summary one step
  // to undo.
  const answer = addEntities([
    {
      entityName,
      physicalName: entity.entityPhysicalName || entity.physicalName,
      entityDescription: entity.description,
      attributes,
    },
  ]);
  if (!answer.isDone) return;
  // Takes the name from the entity that was added, not from the request.
  tellUser(`요약 엔터티 "${answer.entities[0].data.entityName}"이 생성되었습니다.`);
}

/**
 * A command gives back the new items and a reply; storing the one and telling the other is left to
 * answerWith.
 */
type AttributeCommand = (model: ModelRecord, request: AttributeRequest) => AttributeAnswer;

const say = (message: string) => EventBus.emit('CHAT_MESSAGE', { message, sender: 'system' });

/** Runs a command of the assistant or an analysis, and tells the chat what came of it. */
const answerWith = (command: AttributeCommand, failure: string) => (request: AttributeRequest) => {
  // A model with neither of the two keys is passed over in silence: no command runs and the chat
  // gets no reply.
  const model = activeModel();
  if (!model.key && !model.mdlrmdlId) return;
  try {
    const { entityId, items, reply } = command(model, request ?? {});
    // The reply is said even when there are no items to store, so a command can answer without
    // changing anything.
    if (entityId && items) changeItems(entityId, () => items);
    say(reply);
  } catch (error) {
    // Covers the storing as well as the command, so a failure in either reaches the chat as a
    // message and not the sender as an exception.
    say(`${failure}: ${messageOf(error)}`);
  }
};

const addRequested = answerWith(addAttributes, '속성 추가 중 오류가 발생했습니다');
const updateRequested = answerWith(updateAttribute, '속성 수정 중 오류가 발생했습니다');
const deleteRequested = answerWith(deleteAttribute, '속성 삭제 중 오류가 발생했습니다');

/**
 * Names of the fields to take over from a memo patch; its ids are not among them, as they only say
 * which memo is meant.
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

/** What scripts request by event. Each is one call of a function, which the program itself calls. */
const ANSWERS: { [Name in keyof AppEvents]?: (...args: AppEvents[Name]) => unknown } = {
  'ENTITY-ADD': (entity) => addSelectedEntity(entity as EntityTemplate),
  ADD_ENTITIES: (entities) => addEntities(Array.isArray(entities) ? (entities as EntityTemplate[]) : []),
  'ENTITY-UPDATE': (patch) => {
    // entityId goes first and id is the fallback, also for an empty string.
    const id = patch?.entityId || patch?.id;
    if (id) updateEntity(id, patch);
    else logError('ENTITY-UPDATE 실패: entityId 또는 id가 필요합니다');
  },
  'ENTITY-MOVE': ({ entityId, x, y }) => {
    const answer = moveEntity(entityId, { x, y });
    if (!answer.isDone) logError(`ENTITY-MOVE 실패: ${answer.reason}`);
  },
  'CREATE-SUMMARY-ENTITY': addSummary,
  'ENTITY-DELETE': (entity) => confirmNodeDelete(typeof entity === 'string' ? entity : entity.entityId),
  'ENTITY-DELETE-DIRECT': (ids) => deleteNodes([ids].flat()),

  'MEMO-ADD': (memo) => addSelectedMemo(memo as MemoTemplate),
  'MEMO-UPDATE': (patch) => {
    // Here id goes before memoId, and without either the id is empty.
    const id = patch.id || patch.memoId || '';
    updateMemo(id, givenFields(patch, MEMO_FIELDS), id);
  },
  'MEMO-DELETE': ({ memoId }) => deleteNodes([memoId]),
  'IMAGE-UPDATE': (patch) => updateImage(patch.id, givenFields(patch, IMAGE_FIELDS)),

  'ATTRIBUTE-ADD': addRequested,
  'ATTRIBUTE-BATCH': addRequested,
  'ATTRIBUTE-UPDATE': updateRequested,
  'ATTRIBUTE-DELETE': deleteRequested,

  'RELATIONSHIP-ADD': (request) => addRequestedLine(request, true),
  'RELATIONSHIP-ADD-UNCONFIRMED': (request) => addRequestedLine(request, false),
  'RELATIONSHIP-DELETE': deleteRequestedLine,
  'RELATIONSHIP-UPDATE': changeRequestedLine,
  EDGE_DATA_UPDATE: ({ edgeId, data }) => changeLine(edgeId, data),
  EDGE_CONFIRM: ({ edgeId }) => confirmLine(edgeId),
  EDGE_UNCONFIRM: ({ edgeId }) => unconfirmLine(edgeId),
  EDGE_RESTORE: ({ edgeId }) => restoreLine(edgeId),
  RELTYPE_UPDATE: ({ edge, isIdenRel }) => setIdentifying(edge.id, isIdenRel),
  NULLCHECK_UPDATE: ({ edge, nullCheck }) => setNullCheck(edge.id, nullCheck),
  ATTR_SYMBOL_CHANGE: (change) => runKeyChange((model) => followKeySymbol(model, change)),
  'FK-IDENTIFIER-CHANGED': (change) => runKeyChange((model) => followKeyIdentifier(model, change)),
  'EDGE-DELETE': (id) => deleteLines([id]),
  ATTR_MERGE_CONFIRM: askToMerge,
  EXCLUSIVE_REL_FROM_ATTR_MERGE: offerGroupForMerge,

  'ENTITY-PROPERTIES': ({ entityId }) => showProperties(entityId),
  'ENTITY-COPY': ({ entityId }) => copyEntity(entityId),
  FOCUS_FIRST_ATTR: ({ entityId }) => focusFirstAttribute(entityId),
  EDGE_MENU_CLOSE_ALL: closeLineMenu,
  // A bare string is a node's id; an object can also name an attribute by its index.
  NODE_SELECTED_FROM_MENU: (target) => {
    if (typeof target === 'string') bringIntoView(target);
    else bringIntoView(target.nodeId, target.attrIndex);
  },
};

/** Carries out the requests of scripts until the returned function is called. */
export function answerRequests(): () => void {
  // Listed once, so that on and off receive the very same functions. The casts are needed because
  // Object.entries loses the link between a name and its arguments.
  const answers = Object.entries(ANSWERS) as [keyof AppEvents, (...args: unknown[]) => void][];
  for (const [name, answer] of answers) EventBus.on(name, answer);
  return () => {
    for (const [name, answer] of answers) EventBus.off(name, answer);
  };
}
