/*
 * Draws one row of a menu, choosing the element by `variant` and `submenu`. Dividers and headings
 * return early and choose nothing. A row with a `submenu` is handed to `SubmenuRow`, and the
 * others run `choose`, which calls the row's own handlers and then passes the key to the
 * surrounding menu through `MenuContext`.
 */
import { type ElementType, type HTMLAttributes, type MouseEvent, type ReactNode, useContext } from 'react';
import { classNames } from './classNames';
import { PlacedMenu } from './DropdownMenu';
import { useKitConfig } from './kitConfig';
import { MenuItem } from './MenuItem';
import { MenuContext } from './menuContext';
import { SubmenuRow } from './SubmenuRow';

export interface DropdownItemProps extends Omit<HTMLAttributes<HTMLElement>, 'onSelect'> {
  eventKey?: string;
  variant?: 'default' | 'header' | 'divider' | 'custom';
  active?: boolean;
  disabled?: boolean;
  /** A nested list (`Dropdown.Menu`) that the row opens. */
  submenu?: ReactNode;
  onSelect?: (eventKey: string | undefined, event: MouseEvent) => void;
  asElement?: ElementType;
}

/** A row of a dropdown's menu. */
export function DropdownItem({
  eventKey,
  variant = 'default',
  active = false,
  disabled = false,
  submenu,
  onSelect,
  onClick,
  asElement: Element = 'li',
  className,
  children,
  ...rest
}: DropdownItemProps) {
  const menu = useContext(MenuContext);
  const { mode } = useKitConfig();

  if (variant === 'divider') {
    return <Element role="separator" {...rest} className={classNames('menu-item-divider', className)} />;
  }
  // A click reaches the caller's `onClick` but not the menu, which therefore stays open.
  if (variant === 'header') {
    return (
      <Element
        role="presentation"
        {...rest}
        onClick={onClick}
        className={classNames('menu-item-header', className)}
      >
        {children}
      </Element>
    );
  }

  // A row without a key is marked by `active` alone. With `activeKeys` of ['a', 'b'], gathered
  // from an outer and a nested list, the rows 'a' and 'b' are both marked.
  const isActive = active || (eventKey !== undefined && (menu?.activeKeys.includes(eventKey) ?? false));
  const look = { disabled, isActive, variant: mode, asElement: Element, className };
  // Tested before 'custom', so a custom row with a submenu is drawn as a submenu row.
  if (submenu) {
    return (
      <SubmenuRow {...rest} {...look} list={<PlacedMenu>{submenu}</PlacedMenu>} onClick={onClick}>
        {children}
      </SubmenuRow>
    );
  }

  const choose = (event: MouseEvent<HTMLElement>) => {
    // `aria-disabled` does not hold back clicks, so this check has to.
    if (disabled) return;
    onClick?.(event);
    onSelect?.(eventKey, event);
    menu?.choose(eventKey, event);
  };
  if (variant === 'custom') {
    return (
      <Element
        role="menuitem"
        tabIndex={-1}
        aria-disabled={disabled || undefined}
        {...rest}
        onClick={choose}
        className={classNames('menu-item-custom', className)}
      >
        {children}
      </Element>
    );
  }
  return (
    <MenuItem {...rest} {...look} onClick={choose}>
      {children}
    </MenuItem>
  );
}
