/*
 * Edits a nested record through controls that each know only a path. `RecordForm` puts the record
 * and a `change` function into a context; a part reads its value and writes it back with
 * `useRecordPart`. A change travels from the control through `setAt` to the owner's `onChange`,
 * and the new record returns as `value`. No part keeps the record itself. Stored values are
 * untyped, so the parts check them and show a stand-by when the type does not fit.
 */
import { createContext, type ReactNode, useContext, useId } from 'react';
import { getAt, setAt } from '@/core/support/nested';
import { Checkbox } from './Checkbox';
import { Input } from './Input';
import { ListBox } from './ListBox';
import { NumberBox, type NumberBoxProps } from './NumberBox';
import { Radio } from './Radio';
import { Select } from './Select';

interface EditedRecord {
  value: object;
  change: (path: string, value: unknown) => void;
}

/**
 * Outside a `RecordForm` every path is read from an empty record, and changes go nowhere.
 */
const RecordContext = createContext<EditedRecord>({ value: {}, change: () => {} });

/**
 * Controls for a record with records inside: each names the place of its value, such as "result.minScore". What
 * they change comes as a new record.
 */
export function RecordForm<Value extends object>({
  value,
  onChange,
  children,
}: {
  value: Value;
  onChange: (value: Value) => void;
  children: ReactNode;
}) {
  // Each change starts from `value` as last rendered, so the owner has to put the new record back
  // before another part changes; otherwise the later one is built on the old record.
  const change = (path: string, part: unknown) => onChange(setAt(value, path, part));
  return <RecordContext value={{ value, change }}>{children}</RecordContext>;
}

/**
 * Returns a pair like `useState`, but the setter takes a value only: a function would be stored as
 * it is.
 */
export function useRecordPart(path: string) {
  const { value, change } = useContext(RecordContext);
  return [getAt(value, path), (part: unknown) => change(path, part)] as const;
}

interface PartProps {
  path: string;
  label: string;
  disabled?: boolean;
}

/** A missing flag counts as `fallback`. */
export function CheckPart({
  path,
  label,
  note,
  fallback = false,
  disabled,
}: PartProps & { note?: string; fallback?: boolean }) {
  // The fallback is only shown. It is not written to the record until the user changes the box.
  const [value, change] = useRecordPart(path);
  return (
    <div>
      <Checkbox checked={typeof value === 'boolean' ? value : fallback} disabled={disabled} onChange={change}>
        {label}
      </Checkbox>
      {note && <p className="record-note ps-6">{note}</p>}
    </div>
  );
}

/** Parts that belong together, always open. */
export const RecordBox = ({
  title,
  note,
  children,
}: {
  title: string;
  note?: string;
  children: ReactNode;
}) => (
  <section className="record-box">
    <h6>{title}</h6>
    {note && <p className="record-note">{note}</p>}
    {children}
  </section>
);

/** The box of a group that can be switched off as a whole; made for the header of a `Fold`. */
export function EnabledPart({ path, label }: PartProps) {
  // Only a stored `false` switches the group off; a missing flag counts as on, unlike in
  // `CheckPart` with its default.
  const [value, change] = useRecordPart(path);
  return <Checkbox checked={value !== false} aria-label={`${label} 사용`} title="사용" onChange={change} />;
}

/** `scale`: how many of the stored units make one of the shown. */
export function NumberPart({
  path,
  label,
  scale = 1,
  ...rest
}: PartProps & Omit<NumberBoxProps, 'value' | 'onChange'> & { scale?: number }) {
  // With a scale of 60, a stored 90 shows as 1.5, and typing 2 stores 120. `min`, `max` and
  // `emptyValue` go straight to the box and so are in the shown unit. The record changes when the
  // box is left, not while typing.
  const [value, change] = useRecordPart(path);
  const id = useId();
  return (
    <div className="record-part">
      <label htmlFor={id}>{label}</label>
      <NumberBox
        id={id}
        size="sm"
        className="record-number"
        {...rest}
        value={typeof value === 'number' ? value / scale : undefined}
        onChange={(number) => change(number * scale)}
      />
    </div>
  );
}

export function ListPart({ path, label, ...rest }: PartProps & { placeholder?: string }) {
  const [value, change] = useRecordPart(path);
  const id = useId();
  // Anything but an array shows as an empty list. Entries become text, so a stored 5 is shown as
  // "5".
  const list = Array.isArray(value) ? value.map(String) : [];
  return (
    <div>
      <label htmlFor={id} className="mb-1 block">
        {label}
      </label>
      <ListBox id={id} size="sm" {...rest} value={list} onChange={change} />
    </div>
  );
}

export function TextPart({ path, label, ...rest }: PartProps & { placeholder?: string }) {
  // Writes at each keystroke. A missing value shows as '', which keeps the input controlled, and
  // clearing the text stores '' instead of removing the entry.
  const [value, change] = useRecordPart(path);
  const id = useId();
  return (
    <div className="record-part">
      <label htmlFor={id}>{label}</label>
      <Input
        id={id}
        size="sm"
        className="record-text"
        {...rest}
        value={typeof value === 'string' ? value : ''}
        onChange={({ target }) => change(target.value)}
      />
    </div>
  );
}

interface ChoicePartProps extends PartProps {
  /** Label by stored value. */
  options: Record<string, string>;
}

export function ChoicePart({ path, label, options, disabled }: ChoicePartProps) {
  const [value, change] = useRecordPart(path);
  const id = useId();
  // Codes are object keys and therefore text: a stored number 1 does not match "1" here, and the
  // select shows its placeholder. Whole-number keys are listed first in rising order, wherever
  // they were written.
  const choices = Object.entries(options).map(([code, name]) => ({ value: code, label: name }));
  return (
    <div className="record-part">
      <label htmlFor={id}>{label}</label>
      <Select
        size="sm"
        className="record-choice"
        isSearchable={false}
        inputId={id}
        aria-label={label}
        isDisabled={disabled}
        options={choices}
        value={choices.find((choice) => choice.value === value) ?? null}
        onChange={(choice) => choice && change(choice.value)}
      />
    </div>
  );
}

/** One of several values, with all of them in sight. */
export function RadioPart({ path, label, options, disabled }: ChoicePartProps) {
  // The stored value is turned into text to match the codes, so a stored 1 checks "1"; a new
  // choice is stored as text. A missing value becomes "undefined", which checks nothing unless
  // that is a code.
  const [value, change] = useRecordPart(path);
  return (
    <div className="record-part">
      <span>{label}</span>
      <Radio.Group aria-label={label} disabled={disabled} value={String(value)} onChange={change}>
        {Object.entries(options).map(([code, name]) => (
          <Radio key={code} value={code}>
            {name}
          </Radio>
        ))}
      </Radio.Group>
    </div>
  );
}
