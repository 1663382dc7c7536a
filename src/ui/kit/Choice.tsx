/*
 * Draws a checkbox or radio input inside its label, so that a click on the text ticks it too.
 */
import type { InputHTMLAttributes, Ref } from 'react';
import { classNames } from './classNames';
import type { FormBinding } from './formBinding';
import { useThemeColors } from './useThemeColors';

/** What check boxes, radios and switches are all given. */
export interface ChoiceProps
  extends FormBinding,
    Omit<InputHTMLAttributes<HTMLInputElement>, 'value' | 'onChange' | 'form'> {
  color?: string;
  labelRef?: Ref<HTMLLabelElement>;
  ref?: Ref<HTMLInputElement>;
}

/**
 * Here `value` and `onChange` are those of a native input: callers such as `Checkbox` translate
 * their own into them first.
 */
interface Props
  extends InputHTMLAttributes<HTMLInputElement>,
    Pick<ChoiceProps, 'color' | 'labelRef' | 'ref'> {
  type: 'checkbox' | 'radio';
}

/** Something to tick, with its label beside it. */
export function Choice({ type, color, disabled, labelRef, className, style, children, ...input }: Props) {
  // The class goes to the label but `style` goes to the input, laid over the theme colours.
  // `disabled` is needed by both.
  const colors = useThemeColors(color);
  return (
    <label ref={labelRef} className={classNames(`${type}-label`, disabled && 'choice-disabled', className)}>
      <input
        {...input}
        type={type}
        className={`${type} text-(--theme)`}
        style={{ ...colors, ...style }}
        disabled={disabled}
      />
      {children !== undefined && children !== null && <span className="choice-text">{children}</span>}
    </label>
  );
}
