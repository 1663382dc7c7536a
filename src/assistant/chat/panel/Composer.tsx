/*
 * Holds the draft of the next message and the list of earlier requests, and works on the
 * attachments passed in. Typing, choosing a recent request and stepping with the arrow keys all go
 * through write, which sets the text and the browsing place together. Sending first offers the
 * text to an open question card, and otherwise hands text and files to chatService. Files come
 * back if the message was not sent.
 */
import { ArrowUp, Square } from 'lucide-react';
import { type ClipboardEvent, type KeyboardEvent, type RefObject, useState } from 'react';
import { AttachedFiles } from '@/assistant/chat/attachments/AttachedFiles';
import { picturesIn } from '@/assistant/chat/attachments/attachmentRules';
import { FileAttachment } from '@/assistant/chat/attachments/FileAttachment';
import type { Attachments } from '@/assistant/chat/attachments/useAttachments';
import { chatService, useChat } from '@/assistant/chat/chatService';
import { apiKeyStore } from '@/assistant/keys/ApiKeyStore';
import { Tooltip, useFieldKeys } from '@/ui/kit';
import { CHAT_MODELS } from './chatModels';
import { RecentRequests } from './RecentRequests';
import { type Browsing, browse, readRequests, withRequest, writeRequests } from './requestHistory';

interface Props {
  attachments: Attachments;
  isLoading: boolean;
  box: RefObject<HTMLTextAreaElement | null>;
}

/** Where the user writes what he wants. */
export function Composer({ attachments, isLoading, box }: Props) {
  const modelType = useChat((chat) => chat.modelType);
  const [text, setText] = useState('');
  // Handed over as a function, so readRequests runs for the first render and not again with each
  // key.
  const [requests, setRequests] = useState(readRequests);
  // Where the walk through earlier requests stands; undefined while none has been called up with
  // the arrow keys.
  const [place, setPlace] = useState<Browsing>();
  const { files } = attachments;
  const canSend = !!text.trim() || files.length > 0;

  // Without nextPlace the place is cleared, so typing into a called-up request ends the browsing
  // and makes it an ordinary draft.
  const write = (next: string, nextPlace?: Browsing) => {
    setText(next);
    setPlace(nextPlace);
  };
  const keepRequests = (next: string[]) => {
    setRequests(next);
    writeRequests(next);
  };
  const send = () => {
    // The syllable that was completed by the key that sends may not have been drawn yet.
    const typed = box.current?.value ?? text;
    const hasText = !!typed.trim();
    // Comes before the isLoading check, so words can answer a card even then. Such an answer isn't
    // added to the requests, and attached files stay where they are.
    if (hasText && chatService.answerCardByWords(typed)) return write('');
    if (isLoading || (!hasText && files.length === 0)) return;
    // Builds on what readRequests returns now and not on the state, which may be older.
    if (hasText) keepRequests(withRequest(readRequests(), typed));
    attachments.clear();
    // Only the files are taken back on failure. The text leaves the box at once, but was put among
    // the requests before.
    void chatService.sendMessage(typed, files).then((isSent) => {
      if (!isSent) attachments.takeBack(files);
    });
    write('');
  };

  // 1 leads further back and -1 towards newer requests. preventDefault keeps the arrow key from
  // moving the caret as well.
  const step = (by: 1 | -1, event: KeyboardEvent) => {
    event.preventDefault();
    const next = browse(requests, text, by, place);
    write(next.text, next.place);
  };
  const fieldKeys = useFieldKeys<HTMLTextAreaElement>((key, event) => {
    if (key === 'Enter' && !event?.shiftKey) {
      event?.preventDefault();
      send();
    }
    // With a modifier the arrows keep their usual work in the box, such as selecting with
    // Shift+ArrowUp.
    if (!event || isLoading || requests.length === 0 || event.altKey || event.ctrlKey || event.shiftKey)
      return;
    const { selectionStart, selectionEnd, value } = event.currentTarget;
    // A request that was called up has the caret at its end, and the next key leads further back.
    const isAtEdge = selectionStart === (place ? value.length : 0) || selectionEnd === 0;
    // In a draft, ArrowUp browses only with the caret at 0. In a called-up request of 12
    // characters it goes on from 12 or 0, while at 5 it just moves the caret. A selection is left
    // alone too.
    if (key === 'ArrowUp' && isAtEdge && selectionStart === selectionEnd) step(1, event);
    // Needs a place, so ArrowDown never replaces a draft that the user is writing.
    if (key === 'ArrowDown' && place) step(-1, event);
  });

  const paste = (event: ClipboardEvent) => {
    const pictures = picturesIn(event.clipboardData);
    // A paste without pictures is left to the text box. With pictures, the default is stopped and
    // only they are taken.
    if (pictures.length === 0 || isLoading) return;
    event.preventDefault();
    attachments.addPictures(pictures);
  };

  return (
    <div className="chat-composer">
      <RecentRequests
        requests={requests}
        isLoading={isLoading}
        onChange={(next) => {
          keepRequests(next);
          box.current?.focus();
        }}
        onChoose={(request) => {
          // Only fills the box, so the request can be edited before it is sent.
          write(request);
          box.current?.focus();
        }}
      />
      <div className="chat-box">
        <AttachedFiles
          files={files}
          isLoading={isLoading}
          onRemove={(file) => {
            attachments.remove(file);
            // The button has gone, and the diagram would get the next keys.
            box.current?.focus();
          }}
        />
        <div className="flex items-end gap-1 p-1.5">
          <textarea
            ref={box}
            rows={1}
            className="chat-text"
            aria-label="메시지"
            placeholder="메시지를 입력하세요... (이미지 붙여넣기 지원)"
            // Disabled it would lose the focus, and the next key would go to the diagram.
            readOnly={isLoading}
            value={text}
            onChange={({ target }) => write(target.value)}
            onPaste={paste}
            {...fieldKeys}
          />
          <FileAttachment
            attachments={attachments}
            isLoading={isLoading}
            onPicked={() => box.current?.focus()}
          />
          <SendButton isLoading={isLoading} canSend={canSend} onSend={send} />
        </div>
      </div>
      <p className="chat-footer">
        <span>
          {CHAT_MODELS.find(({ value }) => value === modelType)?.label}
          {apiKeyStore.getApiKeyForModel(modelType) && (
            <span className="text-emerald-700 dark:text-emerald-400"> • 내 API 키</span>
          )}
        </span>
        <span>Shift+Enter 줄바꿈</span>
      </p>
    </div>
  );
}

/**
 * One button for two jobs: it cancels while loading and sends otherwise. When idle it is marked
 * aria-disabled but not disabled, so it can still be focused, and the click handler has to check
 * canSend itself.
 */
const SendButton = ({
  isLoading,
  canSend,
  onSend,
}: {
  isLoading: boolean;
  canSend: boolean;
  onSend: () => void;
}) => {
  const title = isLoading ? '요청 취소' : '전송 (Enter)';
  const isIdle = !isLoading && !canSend;
  return (
    <Tooltip title={title}>
      <button
        type="button"
        aria-label={title}
        aria-disabled={isIdle || undefined}
        className="chat-tool chat-send"
        // The text box keeps the focus.
        onMouseDown={(event) => event.preventDefault()}
        onClick={() => {
          // Loading is asked first, so a request can be cancelled with an empty box too.
          if (isLoading) chatService.cancelRequest();
          else if (canSend) onSend();
        }}
      >
        {isLoading ? <Square size={13} fill="currentColor" aria-hidden /> : <ArrowUp size={17} aria-hidden />}
      </button>
    </Tooltip>
  );
};
