import { type KeyboardEvent, useRef } from 'react';
import { EventBus } from '@/core/bus/EventBus';
import { newestStep } from '@/core/history/recording';
import { activeModel } from '@/core/state/store';
import { stepOf } from '@/editing/editModel';
import { Input, type InputProps } from '@/ui/kit';

interface Props extends Omit<InputProps, 'value' | 'onChange'> {
  value: string;
  /** `visit`: the same until the field is left, so that what is typed in one visit is one undo step. */
  onType: (text: string, visit: string) => void;
}

interface Visit {
  name: string;
  isOver?: boolean;
  /** The text before the first letter of this visit. */
  entered?: string;
  /** What undo has taken out, until something else is typed. */
  takenOut?: string;
}

let visits = 0;

/**
 * A text of the model, saved while it is typed. Undo takes back what was typed in this visit, as a whole, and nothing
 * that was done elsewhere.
 */
export function SavedText({ value, onType, onFocus, ...rest }: Props) {
  const visit = useRef<Visit>({ name: '', isOver: true });

  const type = (text: string) => {
    visit.current.entered ??= value;
    visit.current.takenOut = undefined;
    onType(text, visit.current.name);
  };
  const goBack = (event: KeyboardEvent) => {
    const isRedo = event.code === 'KeyY' || (event.code === 'KeyZ' && event.shiftKey);
    if (!(event.ctrlKey || event.metaKey) || event.altKey || !(isRedo || event.code === 'KeyZ')) return;
    event.preventDefault();
    const { name, entered = value, takenOut } = visit.current;
    if (isRedo && takenOut !== undefined) type(takenOut);
    if (isRedo || entered === value) return;
    visit.current.takenOut ??= value;
    const step = stepOf(name);
    // As a step of the history it can still be redone after the field is left.
    if (step && step === newestStep(activeModel())) EventBus.emit('UNDO-EVENT');
    else onType(entered, name);
  };
  return (
    <Input
      size="xs"
      spellCheck={false}
      autoComplete="off"
      {...rest}
      value={value}
      onFocus={(event) => {
        if (!visit.current.isOver) return;
        visit.current = { name: `visit ${++visits}` };
        onFocus?.(event);
      }}
      onBlur={({ currentTarget }) => {
        // The field is still the active one when only the window goes behind another: the visit goes on.
        visit.current.isOver = document.activeElement !== currentTarget;
      }}
      onKeyDown={goBack}
      onChange={({ target }) => type(target.value)}
    />
  );
}
