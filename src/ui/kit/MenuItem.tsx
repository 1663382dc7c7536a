/*
 * Draws one row as whatever element the caller picks and turns a click into a select with the
 * row's key. Inside a `MenuContext` it also takes the role of a menu item.
 */
import { type ElementType, type HTMLAttributes, type MouseEvent, type Ref, useContext } from 'react';
import { classNames } from './classNames';
import { MenuContext } from './menuContext';

export interface MenuItemProps extends Omit<HTMLAttributes<HTMLElement>, 'onSelect'> {
  eventKey?: string;
  onSelect?: (eventKey: string | undefined, event: MouseEvent) => void;
  isActive?: boolean;
  disabled?: boolean;
  menuItemHeight?: number;
  variant?: 'light' | 'dark' | 'themed' | 'transparent';
  asElement?: ElementType;
  /** Of a row drawn as a button. */
  type?: 'button';
  ref?: Ref<HTMLElement>;
}

/** One row of a menu; also used alone, as the title of a menu. */
export function MenuItem({
  eventKey,
  onSelect,
  isActive = false,
  disabled = false,
  menuItemHeight = 35,
  variant = 'light',
  asElement: Element = 'div',
  className,
  style,
  onClick,
  ...rest
}: MenuItemProps) {
  // Null means no surrounding menu; the row then gets no role and no `tabIndex` from here.
  const isInMenu = useContext(MenuContext) !== null;
  // Spread before `rest`, so the caller can override each of these.
  const menuRole = isInMenu ? { role: 'menuitem', tabIndex: -1, 'aria-disabled': disabled || undefined } : {};

  return (
    <Element
      {...menuRole}
      {...rest}
      className={classNames(
        'menu-item',
        `menu-item-${variant}`,
        isActive && 'menu-item-active',
        disabled && 'menu-item-disabled',
        className,
      )}
      style={{ height: menuItemHeight, ...style }}
      onClick={(event: MouseEvent<HTMLElement>) => {
        // The element itself is not given `disabled`, so clicks still arrive and must stop here,
        // before both handlers.
        if (disabled) return;
        onClick?.(event);
        onSelect?.(eventKey, event);
      }}
    />
  );
}
