import { Check, Pencil, X } from 'lucide-react';
import { type FocusEvent, type KeyboardEvent, type ReactNode, useRef, useState } from 'react';
import { Button, Input } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import './results.css';

interface Options<Row, Field extends string> {
  rows: Row[];
  rowKey: (row: Row) => string;
  /** What can be changed, in the order of its columns. */
  fields: readonly Field[];
  /** What a field shows, where that is more than it holds. */
  textOf?: (row: Row, field: Field) => string;
  /** Gets the trimmed texts of all fields, and is called only when one of them has changed. */
  onSave: (row: Row, texts: Record<Field, string>) => void;
}

interface ColumnOptions<Row> extends Pick<ResultColumn<Row>, 'width'> {
  /** What the field is called, where it isn't the header. */
  label?: string;
  isEditable?: boolean;
  /** Draws the text while it isn't being changed. */
  cell?: (row: Row) => ReactNode;
  /** Further buttons of the row. */
  tools?: (row: Row) => ReactNode;
}

/**
 * Lets the user change texts of one row in their cells. Enter, or going elsewhere, saves them; Escape leaves them
 * as they were.
 */
export function useRowEditor<Row extends object, Field extends keyof Row & string>({
  rows,
  rowKey,
  fields,
  textOf = (row, field) => String(row[field] ?? ''),
  onSave,
}: Options<Row, Field>) {
  const [edited, setEdited] = useState<{ key: string; texts: Record<Field, string> }>();
  /** The row whose edit was ended in its cells: its button gets the keyboard back. */
  const leftKey = useRef<string>(undefined);
  const textsBy = (textOfField: (field: Field) => string) =>
    Object.fromEntries(fields.map((field) => [field, textOfField(field)])) as Record<Field, string>;

  const end = () => {
    leftKey.current = edited?.key;
    setEdited(undefined);
  };
  const save = () => {
    if (!edited) return;
    end();
    const row = rows.find((other) => rowKey(other) === edited.key);
    if (!row) return;
    const texts = textsBy((field) => edited.texts[field].trim());
    if (fields.some((field) => texts[field] !== textOf(row, field))) onSave(row, texts);
  };
  const saveOnLeaving = ({ currentTarget, relatedTarget }: FocusEvent) => {
    const isElsewhere = !currentTarget.closest('[role="row"]')?.contains(relatedTarget);
    if (!isElsewhere || !document.hasFocus()) return;
    save();
    leftKey.current = undefined;
  };
  const leaveByEscape = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return;
    end();
    event.preventDefault();
    event.stopPropagation();
  };
  const focusAgain = (key: string) => (button: HTMLButtonElement | null) => {
    if (!button || leftKey.current !== key) return;
    leftKey.current = undefined;
    button.focus({ preventScroll: true });
  };

  /**
   * The buttons that begin and end an edit. They stand in the last editable column, unless they have one of their own.
   */
  const buttons = (row: Row): ReactNode => {
    const key = rowKey(row);
    if (edited?.key !== key) {
      return (
        <Button
          size="xs"
          variant="plain"
          ref={focusAgain(key)}
          className="result-edit"
          title="편집"
          icon={<Pencil />}
          onClick={() => setEdited({ key, texts: textsBy((field) => textOf(row, field)) })}
        />
      );
    }
    return (
      <span className="result-tools">
        <Button size="xs" variant="plain" title="저장 (Enter)" icon={<Check />} onClick={save} />
        <Button size="xs" variant="plain" title="취소 (Esc)" icon={<X />} onClick={end} />
      </span>
    );
  };

  const field = (name: Field, label: string, texts: Record<Field, string>) => (
    <Input
      size="xs"
      autoFocus={fields[0] === name}
      placeholder={label}
      aria-label={label}
      value={texts[name]}
      onChange={({ target }) =>
        setEdited((now) => now && { ...now, texts: { ...now.texts, [name]: target.value } })
      }
      onFocus={({ target }) => target.select()}
      onBlur={saveOnLeaving}
      onEnter={save}
      onKeyDown={leaveByEscape}
    />
  );

  const column = (
    name: Field,
    header: string,
    { label = header, isEditable = true, cell, tools, width }: ColumnOptions<Row> = {},
  ): ResultColumn<Row> => {
    const draw = (row: Row) => {
      if (edited?.key === rowKey(row)) return field(name, label, edited.texts);
      return cell ? cell(row) : textOf(row, name) || '-';
    };
    const hasButtons = isEditable && name === fields.at(-1);
    return {
      key: name,
      header,
      width,
      text: (row) => textOf(row, name),
      cell: (row) =>
        hasButtons || tools ? (
          <div className="result-editable">
            <div>{draw(row)}</div>
            {tools?.(row)}
            {hasButtons && buttons(row)}
          </div>
        ) : (
          draw(row)
        ),
    };
  };

  return { column, buttons };
}

export type RowEditor<Row extends object, Field extends keyof Row & string> = ReturnType<
  typeof useRowEditor<Row, Field>
>;
