import type { ComponentProps, CSSProperties } from 'react';

interface NameInputProps extends ComponentProps<'input'> {
  value: string;
  /** How the name is drawn when nobody types in it. */
  look?: CSSProperties;
}

/** A name that is open to be typed in, as wide as the text in it. */
export const NameInput = ({ look, value, onKeyDown, ...rest }: NameInputProps) => (
  <span className="attr-name-edited" style={look}>
    <span className="attr-name-copy">{value}</span>
    <input
      {...rest}
      className="attr-field nodrag"
      value={value}
      spellCheck={false}
      autoComplete="off"
      onKeyDown={(event) => {
        // These keys are for the text, not for the box around it.
        if (event.key === 'Backspace' || event.key === 'Delete') event.stopPropagation();
        onKeyDown?.(event);
      }}
    />
  </span>
);

/** Puts a text in place of what is marked. */
export const pasteInto = (input: HTMLInputElement, text: string): void =>
  input.setRangeText(text, input.selectionStart ?? 0, input.selectionEnd ?? 0, 'end');
