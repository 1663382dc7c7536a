import {
  type ChangeEvent,
  type ComponentProps,
  createContext,
  type InputHTMLAttributes,
  type Ref,
  useContext,
  useId,
} from 'react';
import { classNames } from './classNames';
import { colorName } from './colors';
import type { FormBinding } from './formBinding';
import { useKitConfig } from './kitConfig';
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

const GroupContext = createContext<RadioGroupState | null>(null);

// A group hands its own handler one type of value, a single radio another: each caller knows its own.
// biome-ignore lint/suspicious/noExplicitAny: see above
type RadioValue = any;

export interface RadioProps
  extends FormBinding,
    Omit<InputHTMLAttributes<HTMLInputElement>, 'value' | 'onChange' | 'form'> {
  value?: unknown;
  onChange?: (value: RadioValue, event: ChangeEvent<HTMLInputElement>) => void;
  color?: string;
  vertical?: boolean;
  radioGutter?: number;
  labelRef?: Ref<HTMLLabelElement>;
  ref?: Ref<HTMLInputElement>;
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
  labelRef,
  field,
  form: _form,
  className,
  children,
  ...rest
}: RadioProps) {
  const group = useContext(GroupContext);
  const config = useKitConfig();
  const isDisabled = disabled ?? group?.disabled ?? false;
  const isVertical = vertical ?? group?.vertical ?? false;
  const gutter = radioGutter ?? group?.radioGutter;

  const chosen = () => {
    if (group) return { checked: group.value !== undefined && group.value === value };
    if (field) return { checked: field.value === value };
    return checked === undefined ? { defaultChecked } : { checked };
  };

  const choose = (event: ChangeEvent<HTMLInputElement>) => {
    if (isDisabled || readOnly) return;
    if (field?.onChange && !group) return field.onChange(event);
    group?.onChange(value, event);
    onChange?.(value, event);
  };

  return (
    <label
      ref={labelRef}
      className={classNames(
        'radio-label',
        isDisabled && 'choice-disabled',
        gutter !== undefined && `${isVertical ? 'mb' : 'mr'}-${gutter}`,
        className,
      )}
    >
      <input
        {...rest}
        {...chosen()}
        type="radio"
        name={name ?? field?.name ?? group?.name}
        value={typeof value === 'string' || typeof value === 'number' ? value : undefined}
        className={classNames('radio', `text-${colorName(color ?? group?.color, config)}`)}
        disabled={isDisabled}
        readOnly={readOnly}
        onChange={choose}
        onClick={readOnly ? (event) => event.preventDefault() : rest.onClick}
        onBlur={rest.onBlur ?? field?.onBlur}
      />
      {children !== undefined && children !== null && <span className="choice-text">{children}</span>}
    </label>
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
