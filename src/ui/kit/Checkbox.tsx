/*
 * Draws a checkbox whose tick is held by a surrounding group, a form field, the `checked` prop or
 * the box itself, in that order of precedence. A change is worked out from the tick that is shown
 * and sent to whoever holds it. The group keeps a list of the ticked values and shares it, with
 * its callback, through a context.
 */
import {
  type ChangeEvent,
  type ComponentProps,
  createContext,
  type Ref,
  useContext,
  useEffect,
  useRef,
  useState,
} from 'react';
import { Choice, type ChoiceProps } from './Choice';
import { classNames } from './classNames';
import { isSameValue } from './isSameValue';
import { setRef } from './setRef';
import { useFollowed } from './useFollowed';

interface CheckboxGroupState {
  vertical: boolean;
  name?: string;
  value: unknown[];
  color?: string;
  /**
   * Takes the value of one box, not the whole list.
   */
  onChange(value: unknown, isTicked: boolean, event: ChangeEvent<HTMLInputElement>): void;
}

const GroupContext = createContext<CheckboxGroupState | null>(null);

export interface CheckboxProps extends ChoiceProps {
  value?: unknown;
  onChange?: (isTicked: boolean, event: ChangeEvent<HTMLInputElement>) => void;
  /** Some, but not all, of what the box stands for is ticked. */
  indeterminate?: boolean;
}

/** A box to tick, with its label. */
export function Checkbox({
  checked,
  defaultChecked = false,
  value,
  onChange,
  disabled = false,
  readOnly = false,
  indeterminate = false,
  color,
  name,
  field,
  form: _form,
  className,
  ref,
  ...rest
}: CheckboxProps) {
  const group = useContext(GroupContext);
  const [ownState, setOwnState] = useState(defaultChecked);

  // A field that holds no boolean, for instance one not yet filled in, shows `defaultChecked`.
  const isTicked = () => {
    if (group) return group.value.some((member) => isSameValue(member, value));
    if (field) return typeof field.value === 'boolean' ? field.value : defaultChecked;
    return checked ?? ownState;
  };
  const isShownTicked = isTicked();

  // Browsers ignore `readonly` on checkboxes, so the change has to be dropped here; as `checked`
  // is controlled, React then puts the old tick back.
  const change = (event: ChangeEvent<HTMLInputElement>) => {
    if (disabled || readOnly) return;
    // The form gets the event itself, and the `onChange` of this box isn't called. Inside a group
    // the field is passed over.
    if (field?.onChange && !group) return field.onChange(event);
    const next = !isShownTicked;
    // The own state moves only when nobody else holds the tick. Otherwise the box waits for new
    // props.
    if (!group && checked === undefined) setOwnState(next);
    onChange?.(next, event);
    group?.onChange(value, next, event);
  };

  return (
    <Choice
      onBlur={field?.onBlur}
      {...rest}
      ref={useIndeterminate(indeterminate && !isShownTicked, ref)}
      type="checkbox"
      name={name ?? field?.name ?? group?.name}
      color={color ?? group?.color}
      className={classNames(group?.vertical && 'mb-2', className)}
      checked={isShownTicked}
      disabled={disabled}
      readOnly={readOnly}
      onChange={change}
    />
  );
}

/** The browser knows the half-ticked state only as a property of the element. */
function useIndeterminate(isIndeterminate: boolean, outer: Ref<HTMLInputElement> | undefined) {
  const box = useRef<HTMLInputElement>(null);
  // Without a dependency list this runs after every render. It has to, since a click clears the
  // property in the browser even when `isIndeterminate` stays the same.
  useEffect(() => {
    if (box.current) box.current.indeterminate = isIndeterminate;
  });
  // React fills refs before it runs effects, so `box` is set by the time the effect reads it. The
  // caller's ref is served as well.
  return (element: HTMLInputElement | null) => {
    box.current = element;
    setRef(outer, element);
  };
}

export interface CheckboxGroupProps extends Omit<ComponentProps<'div'>, 'onChange'> {
  value?: unknown[];
  onChange?: (value: unknown[], event: ChangeEvent<HTMLInputElement>) => void;
  color?: string;
  name?: string;
  vertical?: boolean;
}

function CheckboxGroup({
  value,
  onChange,
  color,
  name,
  vertical = false,
  className,
  children,
  ...rest
}: CheckboxGroupProps) {
  const [list, setList] = useFollowed(value);
  const state: CheckboxGroupState = {
    vertical,
    name,
    color,
    value: list ?? [],
    onChange(member, isTicked, event) {
      // Taking the member out first keeps it from being listed twice. With ['a', 'b'], ticking 'c'
      // gives ['a', 'b', 'c'] and clearing 'a' gives ['b']. The result is a new array, so the
      // caller's `value` isn't changed in place.
      const next = (list ?? []).filter((other) => !isSameValue(other, member));
      if (isTicked) next.push(member);
      setList(next);
      onChange?.(next, event);
    },
  };
  return (
    <GroupContext value={state}>
      <div
        role="group"
        {...rest}
        className={classNames('choice-group', vertical && 'choice-group-vertical', className)}
      >
        {children}
      </div>
    </GroupContext>
  );
}

Checkbox.Group = CheckboxGroup;
