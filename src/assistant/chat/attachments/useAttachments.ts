import { useState } from 'react';
import { chatService, useChat } from '@/assistant/chat/chatService';
import type { ModelType } from '@/assistant/gateway/records';
import { type Attached, attachFiles, attachPictures, pruneAttachments } from './attachmentRules';

export interface Attachments {
  files: File[];
  add: (offered: File[]) => void;
  addPictures: (pictures: File[]) => void;
  remove: (file: File) => void;
  clear: () => void;
  /** Takes back what was sent in vain, unless the conversation has ended since. */
  takeBack: (sent: File[]) => void;
  /** Lets go of what another language model doesn't take. */
  prune: (modelType: ModelType) => void;
}

/** The files that go with the next message. They end with their conversation. */
export function useAttachments(): Attachments {
  const sessionId = useChat((chat) => chat.sessionId);
  const modelType = useChat((chat) => chat.modelType);
  const [attached, setAttached] = useState({ sessionId, files: [] as File[] });
  const files = attached.sessionId === sessionId ? attached.files : [];

  const keep = (next: File[]) => setAttached({ sessionId, files: next });
  const settle = ({ files: next, complaints }: Attached) => {
    keep(next);
    for (const message of complaints) chatService.handleChatMessage({ message });
  };
  return {
    files,
    add: (offered) => settle(attachFiles(files, offered, modelType)),
    addPictures: (pictures) => settle(attachPictures(files, pictures, modelType)),
    remove: (file) => keep(files.filter((other) => other !== file)),
    clear: () => keep([]),
    takeBack: (sent) =>
      setAttached((now) =>
        now.sessionId === sessionId ? { sessionId, files: [...new Set([...sent, ...now.files])] } : now,
      ),
    prune: (next) => settle(pruneAttachments(files, next)),
  };
}
