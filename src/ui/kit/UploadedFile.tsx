/*
 * Shows one chosen file as a list item with a picture or an icon, its name, its size and a button
 * to remove it. Images get a temporary object URL that lives as long as the item shows that file.
 */
import { FileArchive, File as FileMark, FileText } from 'lucide-react';
import { useEffect, useState } from 'react';
import { CloseButton } from './CloseButton';

/** The address under which the page can show a chosen picture, while it is on show. */
function usePreview(file: File): string | undefined {
  const [preview, setPreview] = useState<string>();
  useEffect(() => {
    // Other kinds of file get no URL, so there is nothing to clean up and the icon stays.
    if (!file.type.startsWith('image/')) return;
    const url = URL.createObjectURL(file);
    setPreview(url);
    // Runs when the file changes or the item goes away. An object URL holds on to its file until
    // it is revoked, and the state is cleared so that no image points to a dead address.
    return () => {
      setPreview(undefined);
      URL.revokeObjectURL(url);
    };
  }, [file]);
  return preview;
}

const MARKS: Record<string, typeof FileMark> = {
  'application/zip': FileArchive,
  'application/pdf': FileText,
};

/** A chosen file with its preview, name and size. */
export function UploadedFile({ file, onRemove }: { file: File; onRemove: () => void }) {
  const preview = usePreview(file);
  // A type without an entry, including an empty one, gets the general file icon.
  const Mark = MARKS[file.type] ?? FileMark;
  return (
    <li className="upload-file">
      <span className="upload-thumbnail">
        {preview ? <img src={preview} alt={`file preview ${file.name}`} /> : <Mark aria-hidden />}
      </span>
      <span className="min-w-0 grow">
        <span className="block truncate font-semibold" title={file.name}>
          {file.name}
        </span>
        <span className="text-xs text-quiet">{Math.round(file.size / 1000)} kb</span>
      </span>
      <CloseButton aria-label={`${file.name} 제거`} onClick={onRemove} />
    </li>
  );
}
