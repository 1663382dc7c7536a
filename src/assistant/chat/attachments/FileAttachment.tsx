/*
 * Joins the limits of the chosen language model with the list of attachments. The limits supply
 * both the formats for the file chooser and the help text in the menu; picked files go to `add`,
 * and `onPicked` then lets the parent take over the keyboard.
 */
import { Paperclip, Upload } from 'lucide-react';
import { useChat } from '@/assistant/chat/chatService';
import { pickFiles } from '@/core/host/pickFile';
import { Dropdown, Tooltip } from '@/ui/kit';
import { limitsOf } from './attachmentRules';
import type { Attachments } from './useAttachments';

interface Props {
  attachments: Attachments;
  isLoading: boolean;
  /** Called when the file chooser has closed: the menu that held the keyboard is gone. */
  onPicked: () => void;
}

/** Opens a small menu that says which files the chosen language model takes, and picks some. */
export function FileAttachment({ attachments, isLoading, onPicked }: Props) {
  // Read from the chat's state by model type, so choosing another model changes the formats and
  // the help together.
  const { supportedFormats, description } = useChat((chat) => limitsOf(chat.modelType));
  const { files, add } = attachments;
  const pick = async () => {
    const picked = await pickFiles(supportedFormats.join());
    // Closing the chooser without a file leaves the attachments alone, but `onPicked` still
    // follows, since the menu is gone in that case too.
    if (picked.length > 0) add(picked);
    onPicked();
  };
  // A single file only switches the button to its "on" look; the count appears from two files, as
  // "2개". The tooltip lists the names in either case.
  return (
    <Tooltip title={files.length > 0 ? files.map(({ name }) => name).join(', ') : '파일 첨부'}>
      <Dropdown
        aria-label="파일 첨부"
        placement="bottom-end"
        disabled={isLoading}
        toggleClassName={files.length > 0 ? 'chat-tool chat-tool-on' : 'chat-tool'}
        menuClass="chat-attach-menu"
        renderTitle={
          <>
            <Paperclip size={17} aria-hidden />
            {files.length > 1 && <span className="chat-count">{files.length}개</span>}
          </>
        }
      >
        <Dropdown.Item variant="header" className="menu-title">
          파일 첨부
        </Dropdown.Item>
        <Dropdown.Item onSelect={() => void pick()}>
          <Upload size={16} aria-hidden />
          파일 선택
        </Dropdown.Item>
        <Dropdown.Item variant="header" className="chat-attach-help">
          {description}
        </Dropdown.Item>
      </Dropdown>
    </Tooltip>
  );
}
