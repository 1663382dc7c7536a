import { type KeyboardEvent, useRef } from 'react';
import { EventBus } from '@/core/bus/EventBus';
import { Input, type InputProps } from '@/ui/kit';

interface Props extends Omit<InputProps, 'value' | 'onChange'> {
  value: string;
  /** `visit`: the same until the field is left, so that what is typed in one visit is one undo step. */
  onType: (text: string, visit: string) => void;
  /** What is typed is no undo step of the model: the field itself takes it back. */
  isNoStep?: boolean;
}

let visits = 0;

/** A text of the model, saved while it is typed. Undo takes the whole visit back, not letter by letter. */
export function SavedText({ value, onType, isNoStep = false, onFocus, ...rest }: Props) {
  const visit = useRef('');
  const texts = useRef({ entered: value, typed: value });

  const goBack = (event: KeyboardEvent) => {
    const isRedo = event.code === 'KeyY' || (event.code === 'KeyZ' && event.shiftKey);
    if (!(event.ctrlKey || event.metaKey) || event.altKey || !(isRedo || event.code === 'KeyZ')) return;
    event.preventDefault();
    if (!isNoStep) EventBus.emit(isRedo ? 'REDO-EVENT' : 'UNDO-EVENT');
    else onType(isRedo ? texts.current.typed : texts.current.entered, visit.current);
  };
  return (
    <Input
      size="xs"
      spellCheck={false}
      autoComplete="off"
      {...rest}
      value={value}
      onFocus={(event) => {
        visit.current = `visit ${++visits}`;
        texts.current = { entered: value, typed: value };
        onFocus?.(event);
      }}
      onKeyDown={goBack}
      onChange={({ target }) => {
        texts.current.typed = target.value;
        onType(target.value, visit.current);
      }}
    />
  );
}
