import { EventBus } from '@/core/bus/EventBus';
import { tellUser } from '@/core/bus/tellUser';
import { activeModel } from '@/core/state/store';
import { showModel } from '@/editing/models';

/** "[[entity:", an id, ":", a name and "]]". The name itself may have brackets. */
const LINK = /\[\[entity:([^:\n]+):(.+?)\]\](?!\])/g;

/** Splits a text into plain pieces and entities. */
export function splitEntityLinks(text: string): (string | { id: string; name: string })[] {
  let end = 0;
  const pieces = [...text.matchAll(LINK)].flatMap(({ 0: { length }, 1: id, 2: name, index }) => {
    const before = text.slice(end, index);
    end = index + length;
    return [before, { id, name }];
  });
  return [...pieces, text.slice(end)].filter((piece) => piece !== '');
}

/** A copy of the model has entities of the same ids: only in its own model it is the one that was meant. */
function goToEntity(id: string, modelKey = activeModel().key): void {
  showModel(modelKey);
  if (activeModel().key === modelKey) EventBus.emit('NODE_SELECTED_FROM_MENU', id);
  else tellUser('엔터티가 있던 모델이 닫혀 있습니다.', 'warning');
}

/** A message as it was written; only entities in it can be clicked, and then come into view. */
export const EntityText = ({ text, modelKey }: { text: string; modelKey?: string }) => (
  <p className="whitespace-pre-wrap">
    {splitEntityLinks(text).map((piece, position) =>
      typeof piece === 'string' ? (
        piece
      ) : (
        <button
          // biome-ignore lint/suspicious/noArrayIndexKey: the text of a message never changes
          key={position}
          type="button"
          className="chat-link"
          title={`클릭하면 "${piece.name}" 위치로 이동합니다`}
          onClick={() => goToEntity(piece.id, modelKey)}
        >
          {piece.name}
        </button>
      ),
    )}
  </p>
);
