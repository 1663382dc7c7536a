import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useEvent } from '@/core/bus/useEvent';
import { whenLeaving } from '@/core/support/whenLeaving';
import { Input } from '@/ui/kit';

interface Props {
  name?: string;
  placeholder?: string;
  /** What a blank text means when the field is left; usually that nothing is named. */
  ifBlank?: 'cancel' | 'take' | 'stay';
  onName: (name: string) => void;
  onCancel: () => void;
}

/** A name typed in place: Enter or leaving the field takes it, Escape gives it up. */
export function NameField({ name = '', placeholder, ifBlank = 'cancel', onName, onCancel }: Props) {
  const [text, setText] = useState(name);
  const field = useRef<HTMLInputElement>(null);
  const isDone = useRef(false);
  const isOpened = useRef(false);

  useEffect(() => {
    // Lists that come back from behind a search bring their open field along, but the user is still typing there.
    if (isOpened.current) return;
    isOpened.current = true;
    field.current?.focus();
    field.current?.select();
  }, []);

  const finish = (isTaken: boolean) => {
    // Taking the field away makes it lose the focus, which is no second answer.
    if (isDone.current) return;
    isDone.current = true;
    // A syllable that was just completed may not be drawn yet.
    const typed = (field.current?.value ?? text).trim();
    if (isTaken && (typed || ifBlank === 'take')) onName(typed);
    else onCancel();
  };
  const leave = () => {
    if (ifBlank !== 'stay' || text.trim()) finish(true);
  };
  useEvent('FLOW-SAVE', (request) => {
    if (request?.isLeaving) leave();
  });
  // A page that is loaded again takes the field away without a word; its name has to be there before the save.
  const leaveLatest = useEffectEvent(leave);
  useEffect(() => whenLeaving(() => leaveLatest(), true), []);

  return (
    <Input
      ref={field}
      size="xs"
      className="my-0.5"
      value={text}
      placeholder={placeholder}
      aria-label={placeholder ?? '이름'}
      onChange={(event) => setText(event.target.value)}
      onBlur={leave}
      onEnter={() => finish(true)}
      onKeyDown={(event) => {
        event.stopPropagation();
        if (event.key === 'Escape') finish(false);
      }}
    />
  );
}
