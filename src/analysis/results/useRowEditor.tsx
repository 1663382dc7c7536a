import { Check, Pencil, X } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useRef, useState } from 'react';
import { Button, Input } from '@/ui/kit';

interface Edited<Field extends string> {
  rowKey: string;
  texts: Record<Field, string>;
}

/** Lets the user change texts of one row in their cells: Enter saves them, Escape leaves them as they were. */
export function useRowEditor<Field extends string>(
  onSave: (rowKey: string, texts: Record<Field, string>) => void,
) {
  const [edited, setEdited] = useState<Edited<Field>>();
  /** The row whose edit has just ended: its button gets the keyboard back. */
  const leftKey = useRef<string>(undefined);
  const close = () => {
    leftKey.current = edited?.rowKey;
    setEdited(undefined);
  };
  const focusAgain = (rowKey: string) => (button: HTMLButtonElement | null) => {
    if (!button || leftKey.current !== rowKey) return;
    leftKey.current = undefined;
    button.focus({ preventScroll: true });
  };
  const save = () => {
    if (!edited) return;
    close();
    const trimmed = Object.entries<string>(edited.texts).map(([field, text]) => [field, text.trim()]);
    onSave(edited.rowKey, Object.fromEntries(trimmed));
  };
  const leaveByEscape = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return;
    close();
    event.preventDefault();
    event.stopPropagation();
  };

  return {
    /** What a cell shows: its text, or a field to change it in. */
    cell: (rowKey: string, field: Field, label: string, shown: ReactNode): ReactNode =>
      edited?.rowKey === rowKey ? (
        <Input
          size="xs"
          autoFocus={Object.keys(edited.texts)[0] === field}
          placeholder={label}
          aria-label={label}
          value={edited.texts[field]}
          onChange={({ target }) => setEdited({ rowKey, texts: { ...edited.texts, [field]: target.value } })}
          onEnter={save}
          onKeyDown={leaveByEscape}
        />
      ) : (
        shown
      ),
    /** Begins an edit, or ends it. */
    buttons: (rowKey: string, texts: Record<Field, string>): ReactNode =>
      edited?.rowKey === rowKey ? (
        <span className="result-tools">
          <Button size="xs" variant="plain" title="저장 (Enter)" icon={<Check />} onClick={save} />
          <Button size="xs" variant="plain" title="취소 (Esc)" icon={<X />} onClick={close} />
        </span>
      ) : (
        <Button
          size="xs"
          variant="plain"
          ref={focusAgain(rowKey)}
          className="result-edit"
          title="편집"
          icon={<Pencil />}
          onClick={() => setEdited({ rowKey, texts })}
        />
      ),
  };
}
