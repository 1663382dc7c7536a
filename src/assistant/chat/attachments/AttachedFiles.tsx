/*
 * Shows the files waiting to be sent as a row of chips, each with an icon for its kind and a
 * button to remove it. The list itself belongs to the parent, and without files nothing is
 * rendered.
 */
import { X } from 'lucide-react';
import { kindOfFile } from './attachmentRules';
import { FILE_ICONS } from './fileIcons';

interface Props {
  files: File[];
  /**
   * While true, the remove buttons are marked `aria-disabled` and can still take the focus, so the
   * click handler has to check this itself.
   */
  isLoading: boolean;
  onRemove: (file: File) => void;
}

export function AttachedFiles({ files, isLoading, onRemove }: Props) {
  if (files.length === 0) return null;
  return (
    <ul className="chat-chips" aria-label="첨부 파일">
      {files.map((file, position) => {
        const Icon = FILE_ICONS[kindOfFile(file)];
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: the same file may be attached twice
          <li key={position} className="chat-chip" title={file.name}>
            <Icon size={13} className="shrink-0" aria-hidden />
            <span className="truncate">{file.name}</span>
            <button
              type="button"
              title="삭제"
              aria-label={`${file.name} 삭제`}
              aria-disabled={isLoading || undefined}
              onClick={() => !isLoading && onRemove(file)}
            >
              <X size={13} aria-hidden />
            </button>
          </li>
        );
      })}
    </ul>
  );
}
