/*
 * Draws a checkbox as a switch whose state belongs to a form field, to the owner through
 * `checked`, or to the switch itself. A press is offered to them in that order, and the first that
 * applies handles it alone; only a switch left to itself stores the new state here.
 */
import type { ChangeEvent, ReactNode } from 'react';
import type { ChoiceProps } from './Choice';
import { classNames } from './classNames';
import { Spinner } from './Spinner';
import { useFollowed } from './useFollowed';
import { useThemeColors } from './useThemeColors';

export interface SwitcherProps extends Omit<ChoiceProps, 'children'> {
  /**
   * Left to itself the switch reports its new state. With `checked` given it reports the state
   * *before* the press, and the owner decides.
   */
  onChange?: (flag: boolean, event: ChangeEvent<HTMLInputElement>) => void;
  checkedContent?: ReactNode;
  unCheckedContent?: ReactNode;
  isLoading?: boolean;
}

/** An on/off switch. */
export function Switcher({
  checked,
  defaultChecked = false,
  onChange,
  checkedContent,
  unCheckedContent,
  isLoading = false,
  disabled = false,
  readOnly = false,
  color,
  name,
  labelRef,
  field,
  form: _form,
  className,
  ...rest
}: SwitcherProps) {
  const colors = useThemeColors(color);
  const [current, setCurrent] = useFollowed(checked ?? defaultChecked);
  // Only the value `true` turns a field's switch on; undefined or a text counts as off.
  const isOn = field ? field.value === true : current;

  const change = (event: ChangeEvent<HTMLInputElement>) => {
    // Browsers ignore `readOnly` on a checkbox, and loading does not disable the input, so both
    // must be refused here.
    if (disabled || readOnly || isLoading) return;
    // The field gets the raw event, and `onChange` is not called as well.
    if (field?.onChange) return field.onChange(event);
    if (checked !== undefined) return onChange?.(isOn, event);
    setCurrent(!isOn);
    onChange?.(!isOn, event);
  };

  // What follows `rest` on the input cannot be replaced from outside, whereas an `onBlur` in
  // `rest` takes the place of the field's.
  return (
    <label
      ref={labelRef}
      className={classNames(
        'switcher',
        isOn && 'switcher-on bg-(--theme)',
        disabled && 'switcher-disabled',
        className,
      )}
      style={colors}
    >
      <input
        onBlur={field?.onBlur}
        {...rest}
        type="checkbox"
        role="switch"
        aria-checked={isOn}
        name={name ?? field?.name}
        className="switcher-input"
        checked={isOn}
        disabled={disabled}
        readOnly={readOnly}
        aria-busy={isLoading || undefined}
        onChange={change}
      />
      <span className="switcher-knob">{isLoading && <Spinner size={14} />}</span>
      <span className="switcher-content">{isOn ? checkedContent : unCheckedContent}</span>
    </label>
  );
}
