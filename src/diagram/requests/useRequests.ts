/*
 * Connects the diagram to the application's event bus, turning each event it listens for into a
 * call of an editing, selection or view function. One hook makes the subscriptions, and a handler
 * mostly just picks the arguments out of the payload. Outcomes are told in different ways:
 * attribute requests answer in the chat through a shared wrapper, a new summary entity is
 * announced by a message, and a refused move or an update without an id goes to the log. No state
 * is kept here; the attribute commands read the active model when a request arrives.
 */
import { EventBus } from '@/core/bus/EventBus';
import type { AppEvents } from '@/core/bus/events';
import { useEvent } from '@/core/bus/useEvent';
import { takeSnapshot } from '@/core/history/recording';
import { activeModel } from '@/core/state/store';
import { logError } from '@/core/support/logging';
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

/**
 * Takes the first argument from the event's entry in AppEvents, so a handler's parameter follows
 * the declaration of its event.
 */
type Payload<Name extends keyof AppEvents> = AppEvents[Name][0];

/** Adds an entity that sums up others, with its attributes. */
function addSummary(payload: Payload<'CREATE-SUMMARY-ENTITY'>): void {
  // A missing payload ends in the same message as a payload without an entity, instead of
  // throwing.
  const entity = payload?.entity;
  if (!entity) {
    logError('CREATE-SUMMARY-ENTITY: 엔터티 정보가 없습니다.', payload);
    EventBus.emit('SHOW-MSG', '요약 엔터티 생성에 필요한 정보가 없습니다.');
    return;
  }
  // With || an empty name takes the default as well. The attributes and the entity below must get
  // the same name, so it is settled first.
  const entityName = entity.entityName || '요약엔터티';
  // An attribute for which textOf finds neither name gives an empty list, which flatMap drops:
  // three attributes, one of them nameless, become two items.
  const attributes = (payload.attributes ?? []).flatMap((attribute) => {
    const name = textOf(attribute.attributeName) || textOf(attribute.logicalName);
    const { isPrimaryKey: isIdentifier, description: attributeDescription } = attribute;
    // The event says isPrimaryKey and description where the request says isIdentifier and
    // attributeDescription. The renamed values come after the spread, so they win over fields of
    // the same name.
    const request = { ...attribute, isIdentifier, attributeDescription };
    return name ? [createRequestedItem(request, name, entityName)] : [];
  });
  const answer = addEntities([
    {
      entityName,
      physicalName: entity.entityPhysicalName || entity.physicalName,
      entityDescription: entity.description,
      attributes,
    },
  ]);
  // One entity was asked for, so entities[0] is that one. Its name is taken from the answer, not
  // from the request.
  if (!answer.isDone) return;
  EventBus.emit('SHOW-MSG', `요약 엔터티 "${answer.entities[0].data.entityName}"이 생성되었습니다.`);
}

/**
 * A command returns what should change and what to say about it; writing the items is left to
 * answerWith.
 */
type AttributeCommand = (model: ModelRecord, request: AttributeRequest) => AttributeAnswer;

const say = (message: string) => EventBus.emit('CHAT_MESSAGE', { message, sender: 'system' });

/** Runs a command of the assistant or an analysis, and tells the chat what came of it. */
const answerWith = (command: AttributeCommand, failure: string) => (request: AttributeRequest) => {
  // Read at each request: the handlers are built once, when the module loads, and must not hold on
  // to the model of that moment.
  const model = activeModel();
  // Either of the two ids is enough to go on. With neither, the request ends without a reply.
  if (!model.key && !model.mdlrmdlId) return;
  try {
    // A null or undefined request becomes an empty object, so a command can read its fields
    // without a check.
    const { entityId, items, reply } = command(model, request ?? {});
    // The updater ignores its argument and returns the command's own list. An answer that lacks
    // the entity or the items changes nothing, but its reply is still said.
    if (entityId && items) changeItems(entityId, () => items);
    say(reply);
  } catch (error) {
    // Errors thrown by the command or by changeItems end here as a line in the chat and don't
    // reach the event bus.
    say(`${failure}: ${error instanceof Error ? error.message : String(error)}`);
  }
};

/**
 * These handlers are made outside the hook, so useEvent gets the same functions at every render.
 */
const addRequested = answerWith(addAttributes, '속성 추가 중 오류가 발생했습니다');
const updateRequested = answerWith(updateAttribute, '속성 수정 중 오류가 발생했습니다');
const deleteRequested = answerWith(deleteAttribute, '속성 삭제 중 오류가 발생했습니다');

/**
 * The field names given to givenFields along with the patch of a MEMO-UPDATE; IMAGE_FIELDS does
 * the same for images.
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

/** Carries out what other screens request by event. Each of them is one call of an editing function. */
export function useRequests(): void {
  // A missing or empty description is recorded as a paste.
  useEvent('TAKE_SNAPSHOT', (description) => takeSnapshot(description || '붙여넣기'));

  useEvent('ENTITY-ADD', (entity) => addSelectedEntity(entity as EntityTemplate));
  useEvent('ADD_ENTITIES', (entities) => {
    // Anything but a filled array is passed over without a log entry.
    if (Array.isArray(entities) && entities.length > 0) addEntities(entities as EntityTemplate[]);
  });
  useEvent('ENTITY-UPDATE', (patch) => {
    // When both are given, entityId wins. The patch itself is passed on whole, ids included.
    const id = patch?.entityId || patch?.id;
    if (id) updateEntity(id, patch);
    else logError('ENTITY-UPDATE 실패: entityId 또는 id가 필요합니다');
  });
  useEvent('ENTITY-MOVE', ({ entityId, x, y }) => {
    const answer = moveEntity(entityId, { x, y });
    if (!answer.isDone) logError(`ENTITY-MOVE 실패: ${answer.reason}`);
  });
  useEvent('CREATE-SUMMARY-ENTITY', addSummary);
  // Accepts a bare id or an object that has one. This only puts a question to the user, while
  // ENTITY-DELETE-DIRECT deletes without asking.
  useEvent('ENTITY-DELETE', (entity) =>
    confirmNodeDelete(typeof entity === 'string' ? entity : entity.entityId),
  );
  // Takes one id or a list: 'a' and ['a'] both become ['a'].
  useEvent('ENTITY-DELETE-DIRECT', (ids) => void deleteNodes([ids].flat()));

  useEvent('MEMO-ADD', (memo) => addSelectedMemo(memo as MemoTemplate));
  useEvent('MEMO-UPDATE', (patch) => {
    updateMemo(patch.id || patch.memoId || '', givenFields(patch, MEMO_FIELDS));
  });
  useEvent('MEMO-DELETE', ({ memoId }) => void deleteNodes([memoId]));
  useEvent('IMAGE-UPDATE', (patch) => void updateImage(patch.id, givenFields(patch, IMAGE_FIELDS)));

  useEvent('ATTRIBUTE-ADD', addRequested);
  // Single and batch requests share one handler, so addAttributes has to cope with both.
  useEvent('ATTRIBUTE-BATCH', addRequested);
  useEvent('ATTRIBUTE-UPDATE', updateRequested);
  useEvent('ATTRIBUTE-DELETE', deleteRequested);

  // The flag is all that sets this apart from the unconfirmed request below.
  useEvent('RELATIONSHIP-ADD', (request) => addRequestedLine(request, true));
  useEvent('RELATIONSHIP-ADD-UNCONFIRMED', (request) => addRequestedLine(request, false));
  useEvent('RELATIONSHIP-DELETE', deleteRequestedLine);
  useEvent('RELATIONSHIP-UPDATE', changeRequestedLine);
  useEvent('EDGE_DATA_UPDATE', ({ edgeId, data }) => void changeLine(edgeId, data));
  useEvent('EDGE_CONFIRM', ({ edgeId }) => void confirmLine(edgeId));
  useEvent('EDGE_UNCONFIRM', ({ edgeId }) => void unconfirmLine(edgeId));
  useEvent('EDGE_RESTORE', ({ edgeId }) => void restoreLine(edgeId));
  useEvent('RELTYPE_UPDATE', ({ edge, isIdenRel }) => void setIdentifying(edge.id, isIdenRel));
  useEvent('NULLCHECK_UPDATE', ({ edge, nullCheck }) => void setNullCheck(edge.id, nullCheck));
  // The model comes from runKeyChange and is not fetched here, so the change is worked out on the
  // model that function supplies.
  useEvent('ATTR_SYMBOL_CHANGE', (change) => void runKeyChange((model) => followKeySymbol(model, change)));
  useEvent(
    'FK-IDENTIFIER-CHANGED',
    (change) => void runKeyChange((model) => followKeyIdentifier(model, change)),
  );
  // A line without attributes goes at once; for one that carries some, deleteLines queues a
  // question first.
  useEvent('EDGE-DELETE', (id) => deleteLines([id]));
  useEvent('ATTR_MERGE_CONFIRM', askToMerge);
  useEvent('EXCLUSIVE_REL_FROM_ATTR_MERGE', offerGroupForMerge);

  useEvent('ENTITY-PROPERTIES', ({ entityId }) => showProperties(entityId));
  useEvent('ENTITY-COPY', ({ entityId }) => copyEntity(entityId));
  useEvent('FOCUS_FIRST_ATTR', ({ entityId }) => focusFirstAttribute(entityId));
  useEvent('EDGE_MENU_CLOSE_ALL', closeLineMenu);
  // A plain string names just the node; an object can also point to one of its attributes.
  useEvent('NODE_SELECTED_FROM_MENU', (target) => {
    if (typeof target === 'string') bringIntoView(target);
    else bringIntoView(target.nodeId, target.attrIndex);
  });
}
