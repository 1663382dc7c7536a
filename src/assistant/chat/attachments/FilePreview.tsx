/*
 * Picks a view for each sent file by its kind. SQL scripts go to `SqlFileProcessor`, which draws
 * its own frame; the others share a figure with name and size, holding either the picture itself
 * or a short line of text.
 */
import { useEffect, useState } from 'react';
import { formatFileSize, kindOfFile } from './attachmentRules';
import { FILE_ICONS } from './fileIcons';
import { SqlFileProcessor } from './SqlFileProcessor';

/** The files of a message that was sent. */
export const FilePreview = ({ files }: { files: File[] }) =>
  files.map((file, position) => {
    const kind = kindOfFile(file);
    // biome-ignore lint/suspicious/noArrayIndexKey: these files never change their places
    if (kind === 'sql') return <SqlFileProcessor key={position} file={file} />;
    const Icon = FILE_ICONS[kind];
    return (
      // biome-ignore lint/suspicious/noArrayIndexKey: as above
      <figure key={position} className="chat-file">
        <figcaption className="chat-file-name">
          <Icon size={15} className="shrink-0" aria-hidden />
          <span className="truncate">{file.name}</span>
          <span className="shrink-0 text-xs text-quiet">({formatFileSize(file.size)})</span>
        </figcaption>
        {kind === 'picture' ? (
          <Picture file={file} />
        ) : (
          <p className="text-xs text-quiet">{kind === 'text' ? '텍스트 파일 첨부됨' : '파일 첨부됨'}</p>
        )}
      </figure>
    );
  });

function Picture({ file }: { file: File }) {
  // Undefined on the first render, because the address is made in the effect; until then no image
  // is drawn.
  const [address, setAddress] = useState<string>();
  useEffect(() => {
    const made = URL.createObjectURL(file);
    setAddress(made);
    // An object URL keeps its file alive until it is revoked, so each one is given back when the
    // file changes or the picture goes away.
    return () => URL.revokeObjectURL(made);
  }, [file]);
  return address && <img src={address} alt={file.name} className="mt-2 max-h-40 max-w-full" />;
}
