/*
 * Connects the bus events about attributes with the commands that work out the change. A request
 * takes one path: the command gets the active model and answers with items, notices and a reply;
 * the items are written in an edit of the model, the notices go out, and the reply lands in the
 * chat. An error on the way is told there too, behind the text for that kind of request.
 */
import { EventBus } from '@/core/bus/EventBus';
import { useEvent } from '@/core/bus/useEvent';
import { editModel } from '@/core/history/editModel';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import {
  type AttributeAnswer,
  type AttributeRequest,
  addAttributes,
  deleteAttribute,
  updateAttribute,
} from '@/model/attributes/attributeCommands';
import type { ModelRecord } from '@/model/records/model';
import { ModelDraft } from '@/model/relationships/modelDraft';
import { replaceItems } from '@/model/relationships/replaceItems';

type Command = (model: ModelRecord, request: AttributeRequest) => AttributeAnswer;

const say = (message: string) => EventBus.emit('CHAT_MESSAGE', { message, sender: 'system' });

/** Runs a command of the assistant or an analysis, and tells the chat what came of it. */
function run(command: Command, request: AttributeRequest, failure: string): void {
  const model = activeModel();
  // With neither key nor id the request is dropped, and the chat gets no word of it.
  if (!model.key && !model.mdlrmdlId) return;
  try {
    const { entityId, items, identifiers, foreignKey, reply } = command(model, request ?? {});
    // An answer without an entity or items leaves the model as it is and sends no notices; its
    // reply is still told.
    if (entityId && items) {
      editModel((newest) => {
        const draft = new ModelDraft(newest);
        replaceItems(draft, entityId, items);
        return draft.finish();
      });
      // Comes after the edit, with one event for each line of the foreign key. Without a foreign
      // key the list is empty, which is why the cast inside the loop holds.
      for (const edgeId of foreignKey?.edgeIds ?? []) {
        const { itemId, isIdentifier } = foreignKey as NonNullable<typeof foreignKey>;
        EventBus.emit('FK-IDENTIFIER-CHANGED', { edgeId, entityId, itemId, isIdentifier });
      }
      for (const notice of identifiers ?? []) store.dispatch(commonActions.setIdentifierChanged(notice));
    }
    say(reply);
  } catch (error) {
    say(`${failure}: ${error instanceof Error ? error.message : String(error)}`);
  }
}

/** Answers requests to add, change and delete attributes. The model is written before the sender goes on. */
export function useAttributeCommands(): void {
  const add = (request: AttributeRequest) => run(addAttributes, request, '속성 추가 중 오류가 발생했습니다');
  useEvent('ATTRIBUTE-ADD', add);
  useEvent('ATTRIBUTE-BATCH', add);
  useEvent('ATTRIBUTE-UPDATE', (request) =>
    run(updateAttribute, request, '속성 수정 중 오류가 발생했습니다'),
  );
  useEvent('ATTRIBUTE-DELETE', (request) =>
    run(deleteAttribute, request, '속성 삭제 중 오류가 발생했습니다'),
  );
}
