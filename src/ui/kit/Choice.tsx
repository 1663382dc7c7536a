import type { InputHTMLAttributes, Ref } from 'react';
import { classNames } from './classNames';
import { colorName } from './colors';
import type { FormBinding } from './formBinding';
import { useKitConfig } from './kitConfig';

/** What check boxes, radios and switches are all given. */
export interface ChoiceProps
  extends FormBinding,
    Omit<InputHTMLAttributes<HTMLInputElement>, 'value' | 'onChange' | 'form'> {
  color?: string;
  labelRef?: Ref<HTMLLabelElement>;
  ref?: Ref<HTMLInputElement>;
}

interface Props
  extends InputHTMLAttributes<HTMLInputElement>,
    Pick<ChoiceProps, 'color' | 'labelRef' | 'ref'> {
  type: 'checkbox' | 'radio';
}

/** Something to tick, with its label beside it. */
export function Choice({ type, color, disabled, labelRef, className, children, ...input }: Props) {
  const config = useKitConfig();
  return (
    <label ref={labelRef} className={classNames(`${type}-label`, disabled && 'choice-disabled', className)}>
      <input
        {...input}
        type={type}
        className={`${type} text-${colorName(color, config)}`}
        disabled={disabled}
      />
      {children !== undefined && children !== null && <span className="choice-text">{children}</span>}
    </label>
  );
}
