/*
 * Lets a user choose files through a button or a drop area and keeps the resulting list. A choice
 * passes through the caller's check, then the limit, and only then reaches the state and the
 * callback. The list below it removes files by their place. Both layouts share one native file
 * input, so clicking and dropping end in the same handler.
 */
import { type ChangeEvent, type ComponentProps, type ReactNode, useRef, useState } from 'react';
import { Button } from './Button';
import { classNames } from './classNames';
import type { FormBinding } from './formBinding';
import { Notification } from './Notification';
import { toast } from './toast';
import { UploadedFile } from './UploadedFile';
import { addFiles, refusalText, type UploadVerdict } from './uploadRules';
import { useFollowed } from './useFollowed';
import { useThemeColors } from './useThemeColors';

/**
 * The div's own onChange is left out because this one hands over file lists instead of an event.
 */
export interface UploadProps extends FormBinding, Omit<ComponentProps<'div'>, 'onChange'> {
  fileList?: File[];
  onChange?: (files: File[], previous: File[]) => void;
  onFileRemove?: (files: File[]) => void;
  beforeUpload?: (chosen: File[], listed: File[]) => UploadVerdict;
  uploadLimit?: number;
  multiple?: boolean;
  accept?: string;
  /** An area to drop files on instead of a button. */
  draggable?: boolean;
  disabled?: boolean;
  showList?: boolean;
  tip?: ReactNode;
}

/**
 * One shared array keeps the default identical between renders; a fresh one each time would look
 * like a new list to anything that compares by identity.
 */
const NO_FILES: File[] = [];

/** Chooses files and lists them. */
export function Upload({
  fileList = NO_FILES,
  onChange,
  onFileRemove,
  beforeUpload,
  uploadLimit,
  multiple,
  accept,
  draggable = false,
  disabled = false,
  showList = true,
  tip,
  field,
  form: _form,
  className,
  style,
  children,
  ...rest
}: UploadProps) {
  const colors = useThemeColors();
  const [files, setFiles] = useFollowed(fileList);
  // Only drives the highlight. The drag handlers do not call preventDefault, so the browser's own
  // drop onto the file input still takes place.
  const [isDraggedOver, setIsDraggedOver] = useState(false);
  const chooser = useRef<HTMLInputElement>(null);

  const choose = (event: ChangeEvent<HTMLInputElement>) => {
    // Copied before the input is emptied, since emptying it also clears its selection.
    const chosen = [...(event.target.files ?? [])];
    // Emptied, so that choosing the same file again is a change again.
    event.target.value = '';
    // An empty selection must not reach the check or the callbacks.
    if (chosen.length === 0) return;

    // The check sees the new files and those already listed, before the limit is applied. Without
    // a check everything passes.
    const verdict = beforeUpload ? beforeUpload(chosen, files) : true;
    const refusal = refusalText(verdict);
    if (refusal !== undefined) {
      void toast.push(
        <Notification type="danger" duration={2000}>
          {refusal}
        </Notification>,
        { placement: 'top-center' },
      );
    }
    // Only exactly true goes on; any other verdict leaves the list as it was, whether or not a
    // message was shown.
    if (verdict !== true) return;
    const next = addFiles(files, chosen, uploadLimit);
    setFiles(next);
    // The variable still holds this render's list after the state is set, so it serves as the
    // previous one.
    onChange?.(next, files);
  };
  // Goes by place and not by file, so that of [a, b, a] removing place 2 leaves [a, b]. The
  // shorter list goes to onFileRemove, not to onChange.
  const remove = (at: number) => {
    const next = files.filter((_, index) => index !== at);
    setFiles(next);
    onFileRemove?.(next);
  };

  const input = (
    <input
      ref={chooser}
      type="file"
      name={field?.name}
      className={draggable ? 'upload-drop-input' : 'hidden'}
      aria-label={draggable ? '파일 선택' : undefined}
      title=""
      multiple={multiple}
      accept={accept}
      disabled={disabled}
      onChange={choose}
    />
  );
  // The caller's style comes after the theme colours and so wins where both set the same property.
  return (
    <div {...rest} className={classNames('upload', className)} style={{ ...colors, ...style }}>
      {draggable ? (
        // biome-ignore lint/a11y/noStaticElementInteractions: only shows what the file input inside takes
        <div
          className={classNames(
            'upload-drop',
            isDraggedOver && !disabled && 'upload-drop-over',
            disabled && 'upload-disabled',
          )}
          onDragOver={() => setIsDraggedOver(true)}
          onDragLeave={() => setIsDraggedOver(false)}
          onDrop={() => setIsDraggedOver(false)}
        >
          {input}
          {children ?? 'Choose a file or drag and drop here'}
        </div>
      ) : (
        // biome-ignore lint/a11y/noStaticElementInteractions: the button inside is what the keyboard reaches
        // biome-ignore lint/a11y/useKeyWithClickEvents: as above
        <div
          className="inline-block"
          onClick={(event) => {
            // The click made here on the input bubbles back up to this handler. Without the test
            // of its target it would set off another click on the input.
            if (event.target !== chooser.current && !disabled) chooser.current?.click();
          }}
        >
          {input}
          {children ?? <Button disabled={disabled}>Upload</Button>}
        </div>
      )}
      {tip}
      {showList && files.length > 0 && (
        <ul className="upload-list">
          {files.map((file, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the same file may be listed twice
            <UploadedFile key={at} file={file} onRemove={() => remove(at)} />
          ))}
        </ul>
      )}
    </div>
  );
}
