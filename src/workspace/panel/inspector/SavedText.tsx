import { useRef } from 'react';
import { Input, type InputProps } from '@/ui/kit';

interface Props extends Omit<InputProps, 'value' | 'onChange'> {
  value: string;
  /** `visit`: the same until the field is left, so that what is typed in one visit is one undo step. */
  onType: (text: string, visit: string) => void;
}

let visits = 0;

/** A text of the model, saved while it is typed. */
export function SavedText({ value, onType, onFocus, ...rest }: Props) {
  const visit = useRef('');
  return (
    <Input
      size="xs"
      spellCheck={false}
      autoComplete="off"
      {...rest}
      value={value}
      onFocus={(event) => {
        visit.current = `visit ${++visits}`;
        onFocus?.(event);
      }}
      onChange={({ target }) => onType(target.value, visit.current)}
    />
  );
}
