import { useEffect, useRef, useState } from 'react';
import { Input } from '@/ui/kit';

interface Props {
  name?: string;
  placeholder?: string;
  /** Called with a name that is not blank. */
  onName: (name: string) => void;
  onCancel: () => void;
}

/** A name typed in place: Enter or leaving the field takes it, Escape gives it up. */
export function NameField({ name = '', placeholder, onName, onCancel }: Props) {
  const [text, setText] = useState(name);
  const field = useRef<HTMLInputElement>(null);
  const isDone = useRef(false);

  useEffect(() => {
    field.current?.focus();
    field.current?.select();
  }, []);

  const finish = (isTaken: boolean) => {
    // Taking the field away makes it lose the focus, which is no second answer.
    if (isDone.current) return;
    isDone.current = true;
    if (isTaken && text.trim()) onName(text.trim());
    else onCancel();
  };

  return (
    <Input
      ref={field}
      size="xs"
      className="my-0.5"
      value={text}
      placeholder={placeholder}
      aria-label={placeholder ?? '이름'}
      onChange={(event) => setText(event.target.value)}
      onBlur={() => finish(true)}
      onKeyDown={(event) => {
        if (event.key === 'Enter') finish(true);
        else if (event.key === 'Escape') finish(false);
        event.stopPropagation();
      }}
    />
  );
}
