/*
 * Joins buttons into one control with a single choice or several. `Segment` works out what is
 * chosen and shares it, with the size and a `press` function, by context; an item looks up its own
 * value there and calls `press` when clicked. The choice is reported as an array in both modes. A
 * `value` from the caller wins over the state kept here, so then the display changes only when the
 * caller passes a new one.
 */
import { type ComponentProps, createContext, type ReactNode, useContext, useState } from 'react';
import { classNames } from './classNames';
import { CONTROL_HEIGHTS, type ControlSize } from './kitConstants';
import { useControlSize } from './useControlSize';
import { useThemeColors } from './useThemeColors';

interface Choice {
  chosen: string[];
  size: ControlSize;
  press(value: string): void;
}

const SegmentContext = createContext<Choice | null>(null);

export interface SegmentProps extends Omit<ComponentProps<'div'>, 'onChange' | 'defaultValue'> {
  value?: string | string[];
  defaultValue?: string | string[];
  onChange?: (value: string[]) => void;
  selectionType?: 'single' | 'multiple';
  size?: ControlSize;
}

/** Joined buttons of which one, or several, are active. */
export function Segment({
  value,
  defaultValue = [],
  onChange,
  selectionType = 'single',
  size,
  className,
  style,
  ...rest
}: SegmentProps) {
  const colors = useThemeColors();
  const [own, setOwn] = useState(defaultValue);
  // Brings both forms to an array: 'a' becomes ['a'], and ['a', 'b'] stays as it is.
  const chosen = [value ?? own].flat();

  const press = (pressed: string) => {
    const isActive = chosen.includes(pressed);
    // A single choice cannot be undone by pressing it again, and nothing is reported. With
    // several, the last one can be removed, which reports an empty array.
    if (isActive && selectionType === 'single') return;
    const others = selectionType === 'single' ? [] : chosen.filter((other) => other !== pressed);
    // New choices go to the end, so the order is that of pressing: 'a' pressed after 'b' gives
    // ['b', 'a'].
    const next = isActive ? others : [...others, pressed];
    setOwn(next);
    onChange?.(next);
  };
  // `useControlSize` is a hook called inside the JSX, so no early return may be put before this.
  return (
    <SegmentContext value={{ chosen, size: useControlSize(size), press }}>
      <div
        role="group"
        {...rest}
        className={classNames('segment', className)}
        style={{ ...colors, ...style }}
      />
    </SegmentContext>
  );
}

export interface SegmentItemState {
  active: boolean;
  disabled: boolean;
  value: string;
  onPress: () => void;
}

export interface SegmentItemProps extends Omit<ComponentProps<'button'>, 'children'> {
  value: string;
  disabled?: boolean;
  /** A function draws the whole item itself. */
  children?: ReactNode | ((state: SegmentItemState) => ReactNode);
}

function SegmentItem({ value, disabled = false, className, children, onClick, ...rest }: SegmentItemProps) {
  const segment = useContext(SegmentContext);
  if (!segment) throw new Error('Items of Segment stand inside Segment.');
  const active = segment.chosen.includes(value);
  // The browser holds back clicks on a disabled button, but an item drawn by a function can call
  // this from any element, so the check is needed here too.
  const onPress = () => {
    if (!disabled) segment.press(value);
  };
  // The function has to call `onPress` itself. `className`, `onClick` and the other button props
  // are not used in this case.
  if (typeof children === 'function') return children({ active, disabled, value, onPress });

  return (
    <button
      type="button"
      aria-pressed={active}
      {...rest}
      disabled={disabled}
      className={classNames('segment-item', `h-${CONTROL_HEIGHTS[segment.size]}`, className)}
      onClick={(event) => {
        // The caller's handler runs first, before the choice changes.
        onClick?.(event);
        onPress();
      }}
    >
      {children}
    </button>
  );
}

Segment.Item = SegmentItem;
