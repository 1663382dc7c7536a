import { EventBus } from '@/core/bus/EventBus';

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

/** A message as it was written; only entities in it can be clicked, and then come into view. */
export const EntityText = ({ text }: { text: string }) => (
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
          onClick={() => EventBus.emit('NODE_SELECTED_FROM_MENU', piece.id)}
        >
          {piece.name}
        </button>
      ),
    )}
  </p>
);
