import { useState } from 'react';
import { Input, type InputProps } from './Input';

export interface NumberBoxProps
  extends Omit<InputProps, 'value' | 'onChange' | 'type' | 'field' | 'form' | 'ref'> {
  value: number | undefined;
  onChange: (value: number) => void;
  /** Only whole numbers; what is typed after the point is dropped. */
  isWhole?: boolean;
  /** Refuses what lies outside `min` and `max`; else they only bound the arrows. */
  isBounded?: boolean;
  /** Taken when the box is left empty; without it the last number comes back. */
  emptyValue?: number;
}

/** A number to type, taken when the box is left: on the way to "1.5" stands a 1 that nobody means. */
export function NumberBox({
  value,
  onChange,
  isWhole = false,
  isBounded = false,
  emptyValue,
  min,
  max,
  onBlur,
  ...rest
}: NumberBoxProps) {
  const [typed, setTyped] = useState<string>();

  const read = (text: string): number | undefined => {
    const number = text.trim() ? Number(text) : Number.NaN;
    if (!Number.isFinite(number)) return undefined;
    const isOutside = number < Number(min ?? -Infinity) || number > Number(max ?? Infinity);
    if (isBounded && isOutside) return undefined;
    return isWhole ? Math.trunc(number) : number;
  };

  return (
    <Input
      inputMode={isWhole ? 'numeric' : 'decimal'}
      {...rest}
      type="number"
      min={min}
      max={max}
      value={typed ?? value}
      invalid={!!typed && read(typed) === undefined}
      onChange={({ target }) => setTyped(target.value)}
      onBlur={(event) => {
        const number = typed === '' ? emptyValue : typed && read(typed);
        if (typeof number === 'number' && number !== value) onChange(number);
        setTyped(undefined);
        onBlur?.(event);
      }}
    />
  );
}
