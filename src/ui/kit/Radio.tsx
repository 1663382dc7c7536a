/*
 * Draws a radio button that can stand alone, be bound to a form field or belong to a group.
 * `Radio.Group` keeps the chosen value and passes it down by context with the shared name, colour
 * and spacing. A click in a radio goes up through the group's `onChange`, which stores the value
 * and then tells the caller. Where a group and a form field are both present, the group decides
 * what is checked.
 */
import { type ChangeEvent, type ComponentProps, createContext, useContext, useId } from 'react';
import { Choice, type ChoiceProps } from './Choice';
import { classNames } from './classNames';
import { useFollowed } from './useFollowed';

interface RadioGroupState {
  name: string;
  value: unknown;
  color?: string;
  disabled: boolean;
  vertical: boolean;
  radioGutter: number;
  onChange(value: unknown, event: ChangeEvent<HTMLInputElement>): void;
}

/**
 * Null marks a radio outside any group.
 */
const GroupContext = createContext<RadioGroupState | null>(null);

// A group hands its own handler one type of value, a single radio another: each caller knows its own.
// biome-ignore lint/suspicious/noExplicitAny: see above
type RadioValue = any;

export interface RadioProps extends ChoiceProps {
  value?: unknown;
  onChange?: (value: RadioValue, event: ChangeEvent<HTMLInputElement>) => void;
  vertical?: boolean;
  radioGutter?: number;
}

/** One of several options that exclude each other. */
export function Radio({
  value,
  checked,
  defaultChecked,
  onChange,
  disabled,
  readOnly = false,
  color,
  name,
  vertical,
  radioGutter,
  field,
  form: _form,
  className,
  ...rest
}: RadioProps) {
  const group = useContext(GroupContext);
  // A radio's own setting wins, even `false`: it stays usable inside a disabled group.
  const isDisabled = disabled ?? group?.disabled ?? false;
  const isVertical = vertical ?? group?.vertical ?? false;
  // Stays undefined for a lone radio without a gutter, which then gets no margin class. In a group
  // the default of 3 gives `mr-3`, or `mb-3` when vertical.
  const gutter = radioGutter ?? group?.radioGutter;

  const chosen = () => {
    // A radio without a value must not look chosen while the group has none. The comparison is
    // strict, so a group value of 1 does not check a radio with "1".
    if (group) return { checked: group.value !== undefined && group.value === value };
    if (field) return { checked: field.value === value };
    // Only one of the two props is passed on, because React takes an input as either controlled or
    // uncontrolled.
    return checked === undefined ? { defaultChecked } : { checked };
  };

  const choose = (event: ChangeEvent<HTMLInputElement>) => {
    // HTML knows no read-only radio, so the change is dropped here and the click is cancelled
    // below.
    if (isDisabled || readOnly) return;
    // A form binding takes the native event, and the radio's own `onChange` is then not called.
    if (field?.onChange && !group) return field.onChange(event);
    // Hands on the `value` prop and not the input's text, so a number 3 arrives as 3, and objects
    // work too.
    group?.onChange(value, event);
    onChange?.(value, event);
  };

  return (
    <Choice
      onBlur={field?.onBlur}
      {...rest}
      {...chosen()}
      type="radio"
      name={name ?? field?.name ?? group?.name}
      value={typeof value === 'string' || typeof value === 'number' ? value : undefined}
      color={color ?? group?.color}
      className={classNames(gutter !== undefined && `${isVertical ? 'mb' : 'mr'}-${gutter}`, className)}
      disabled={isDisabled}
      readOnly={readOnly}
      onChange={choose}
      onClick={readOnly ? (event) => event.preventDefault() : rest.onClick}
    />
  );
}

export interface RadioGroupProps<Value> extends Omit<ComponentProps<'div'>, 'onChange'> {
  value?: Value;
  onChange?: (value: Value, event: ChangeEvent<HTMLInputElement>) => void;
  name?: string;
  color?: string;
  disabled?: boolean;
  vertical?: boolean;
  radioGutter?: number;
}

function RadioGroup<Value = RadioValue>({
  value,
  onChange,
  name,
  color,
  disabled = false,
  vertical = false,
  radioGutter = 3,
  className,
  children,
  ...rest
}: RadioGroupProps<Value>) {
  // Radios exclude each other in the browser, and arrow keys move between them, only under a
  // shared name. The id keeps two unnamed groups apart.
  const ownName = useId();
  const [current, setCurrent] = useFollowed(value);
  const state: RadioGroupState = {
    name: name ?? ownName,
    value: current,
    color,
    disabled,
    vertical,
    radioGutter,
    onChange(next, event) {
      setCurrent(next as Value);
      onChange?.(next as Value, event);
    },
  };
  return (
    <GroupContext value={state}>
      <div
        role="radiogroup"
        {...rest}
        className={classNames('choice-group', vertical && 'choice-group-vertical', className)}
      >
        {children}
      </div>
    </GroupContext>
  );
}

Radio.Group = RadioGroup;
