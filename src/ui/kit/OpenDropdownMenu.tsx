/*
 * Draws a dropdown's list at a fixed place on the screen, worked out from its toggle, and fades it
 * in and out. The caller owns the `list` ref, and placing, outside presses, Escape and focus all
 * work on that one element. Rows get the active key and the function that reports a choice through
 * a context. No open state is held here: leaving the menu calls `onClose`, and the caller then has
 * to remove it.
 */
import { motion } from 'motion/react';
import {
  type CSSProperties,
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  type RefObject,
  useEffect,
} from 'react';
import { classNames } from './classNames';
import { LAYERS, layerAbove } from './layers';
import { MenuContext } from './menuContext';
import type { Placement } from './placeMenu';
import { focusFirstRow, steerMenu } from './steerMenu';
import { useEscape } from './useEscape';
import { useMenuPlace } from './useMenuPlace';
import { useOutsidePress } from './useOutsidePress';

interface Props {
  toggle: RefObject<HTMLElement | null>;
  placement: Placement;
  className?: string;
  style?: CSSProperties;
  activeKey?: string;
  /** Where the keyboard goes: a menu that merely follows the pointer leaves it alone. */
  focusOn: 'first row' | 'menu' | 'nothing';
  list: RefObject<HTMLUListElement | null>;
  onClose: () => void;
  onChoose: (eventKey: string | undefined, event: MouseEvent) => void;
  children?: ReactNode;
}

/** The menu of a dropdown while it is open. */
export function OpenDropdownMenu({
  toggle,
  list,
  placement,
  className,
  style,
  activeKey,
  focusOn,
  onClose,
  onChoose,
  children,
}: Props) {
  const place = useMenuPlace(list, toggle, placement, style?.width);
  // Without a place there are no offsets, and the menu stands at `inset: auto`. `maxHeight` is
  // split off because it is applied only when needed.
  const { maxHeight, ...offsets } = place ?? {};
  // With room for 300 pixels, content of 420 scrolls, while content of 200 gets no `overflow`,
  // which would clip whatever stands out of the list. Before the list is mounted its height counts
  // as 0.
  const isTooHigh = maxHeight !== undefined && (list.current?.scrollHeight ?? 0) > maxHeight;

  useOutsidePress([toggle, list], onClose);
  useEscape(list, onClose);

  useEffect(() => {
    const menu = list.current;
    if (focusOn === 'first row' && menu) focusFirstRow(menu);
    if (focusOn === 'menu') menu?.focus({ preventScroll: true });
  }, [list, focusOn]);

  const steer = (event: KeyboardEvent<HTMLElement>) => {
    // Stopping the event keeps a handler further out from acting on the same key, and preventing
    // the default keeps Tab from moving the focus on.
    if (event.key !== 'Escape' && event.key !== 'Tab') return steerMenu(event);
    event.stopPropagation();
    event.preventDefault();
    onClose();
  };

  return (
    <MenuContext value={{ activeKeys: activeKey === undefined ? [] : [activeKey], choose: onChoose }}>
      <motion.ul
        ref={list}
        role="menu"
        tabIndex={-1}
        className={classNames('dropdown-menu', className)}
        style={{
          zIndex: layerAbove(LAYERS.menu),
          ...style,
          position: 'fixed',
          inset: 'auto',
          ...offsets,
          ...(isTooHigh && { maxHeight, overflowY: 'auto' }),
        }}
        initial={{ opacity: 0, rotateX: 40 }}
        animate={{ opacity: 1, rotateX: 0 }}
        exit={{ opacity: 0, rotateX: 40 }}
        transition={{ duration: 0.15, ease: 'linear' }}
        onKeyDown={steer}
      >
        {children}
      </motion.ul>
    </MenuContext>
  );
}
