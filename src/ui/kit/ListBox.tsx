import { useState } from 'react';
import { Input, type InputProps } from './Input';

export interface ListBoxProps extends Omit<InputProps, 'value' | 'onChange' | 'field' | 'form' | 'ref'> {
  value: string[];
  onChange: (value: string[]) => void;
}

const readList = (text: string): string[] =>
  text
    .split(',')
    .map((part) => part.trim())
    .filter(Boolean);

const isSameList = (a: string[], b: string[]): boolean =>
  a.length === b.length && a.every((x, i) => x === b[i]);

/** Several texts in one box, with commas between them. */
export function ListBox({ value, onChange, ...rest }: ListBoxProps) {
  const [typed, setTyped] = useState('');
  // The text stays as typed, a comma at its end included, until another list comes from outside.
  const isOwn = isSameList(readList(typed), value);
  return (
    <Input
      {...rest}
      value={isOwn ? typed : value.join(', ')}
      onChange={({ target }) => {
        setTyped(target.value);
        onChange(readList(target.value));
      }}
    />
  );
}
