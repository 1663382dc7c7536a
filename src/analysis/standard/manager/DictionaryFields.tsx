/*
 * Draws a single field of an entry, either as a line of a description list or as a labelled input.
 * Both parts hold no value of their own; the description of the field decides on font, size and
 * keyboard.
 */
import { type ReactNode, useId } from 'react';
import { classNames, Input } from '@/ui/kit';
import type { DictionaryField } from './dictionaryKinds';

interface ViewProps {
  label?: string;
  value: ReactNode;
  mono?: boolean;
  highlight?: 'blue' | 'teal';
}

/** One fact about an entry; an empty one takes no room. */
export function DictionaryFieldView({ label, value, mono, highlight }: ViewProps) {
  // Just undefined and the empty text count as empty, so a 0 would still be shown.
  if (value === undefined || value === '') return null;
  return (
    <div className="manager-fact">
      {label && <dt>{label}</dt>}
      <dd className={classNames(mono && 'font-mono', highlight && `manager-${highlight}-text`)}>{value}</dd>
    </div>
  );
}

interface InputProps {
  about: DictionaryField;
  value: string;
  onChange: (value: string) => void;
  onEnter: () => void;
  autoFocus: boolean;
}

export function DictionaryFieldInput({ about, value, onChange, onEnter, autoFocus }: InputProps) {
  const { label, kind, isRequired, isMono } = about;
  // Ties the label to its input, with an id that stays unique when several fields are on the page.
  const id = useId();
  // A long field becomes a text area of two rows. It gets no onEnter, so Enter doesn't save the
  // form from there.
  const isLong = kind === 'long';
  return (
    <div className={classNames('manager-field', kind === 'number' && 'manager-half')}>
      <label htmlFor={id}>
        {label}
        {isRequired && ' *'}
      </label>
      <Input
        id={id}
        size="sm"
        autoFocus={autoFocus}
        required={isRequired}
        className={isMono ? 'font-mono' : undefined}
        textArea={isLong}
        rows={isLong ? 2 : undefined}
        inputMode={kind === 'number' ? 'numeric' : undefined}
        placeholder={kind === 'list' ? '쉼표로 구분' : undefined}
        value={value}
        onChange={({ target }) => onChange(target.value)}
        onEnter={isLong ? undefined : onEnter}
      />
    </div>
  );
}
