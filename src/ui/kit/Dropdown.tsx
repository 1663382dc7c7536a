/*
 * Draws a toggle and, while open, a menu in a portal on the page's body. Presses, hovering and
 * keys on the toggle, like a choice or a closing request from the menu, end in `toggle`, which
 * tells the caller, sets the state and on closing settles the focus. How the menu was opened is
 * kept in `focusOn`, which is handed to the menu and read again on closing.
 */
import { ChevronLeft, ChevronRight, ChevronUp } from 'lucide-react';
import { AnimatePresence } from 'motion/react';
import {
  type CSSProperties,
  type HTMLAttributes,
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { classNames } from './classNames';
import { DropdownItem } from './DropdownItem';
import { DropdownMenu } from './DropdownMenu';
import { OpenDropdownMenu } from './OpenDropdownMenu';
import type { Placement } from './placeMenu';

type Trigger = 'click' | 'hover' | 'context';

/**
 * The remaining HTML attributes land on the toggle, while `className` and `style` go to the
 * wrapper around it.
 */
export interface DropdownProps
  extends Omit<HTMLAttributes<HTMLDivElement>, 'title' | 'onSelect' | 'onToggle'> {
  title?: ReactNode;
  /** Replaces the whole toggle drawn from `title`. */
  renderTitle?: ReactNode;
  placement?: Placement;
  trigger?: Trigger | Trigger[];
  disabled?: boolean;
  menuClass?: string;
  menuStyle?: CSSProperties;
  activeKey?: string;
  toggleClassName?: string;
  onSelect?: (eventKey: string | undefined, event: MouseEvent) => void;
  onOpen?: () => void;
  onClose?: () => void;
  onToggle?: (isOpen: boolean) => void;
}

/** A toggle with a menu that opens beside it, above everything else on the page. */
export function Dropdown({
  title,
  renderTitle,
  placement = 'bottom-start',
  trigger = 'click',
  disabled = false,
  menuClass,
  menuStyle,
  activeKey,
  toggleClassName,
  className,
  style,
  onSelect,
  onOpen,
  onClose,
  onToggle,
  onClick,
  onContextMenu,
  onKeyDown,
  onMouseEnter,
  onMouseLeave,
  children,
  ...rest
}: DropdownProps) {
  const [isOpen, setIsOpen] = useState(false);
  // Keys set 'first row', a press sets 'menu' and hovering sets 'nothing'.
  const [focusOn, setFocusOn] = useState<'first row' | 'menu' | 'nothing'>('menu');
  const list = useRef<HTMLUListElement>(null);
  const toggleElement = useRef<HTMLDivElement>(null);
  // A single 'click' becomes ['click'], and a list stays as it is.
  const triggers = [trigger].flat();

  const toggle = (wanted = !isOpen) => {
    if (wanted) onOpen?.();
    else onClose?.();
    onToggle?.(wanted);
    setIsOpen(wanted);
    // Runs while the rows are still in the document, as the state change is only scheduled. Once
    // they are gone, `list` could no longer tell whether focus was in the menu.
    if (!wanted) releaseFocus();
  };

  /** Keys opened the menu: they go on from its toggle. After the pointer they belong to the page again. */
  const releaseFocus = () => {
    const focused = document.activeElement as HTMLElement | null;
    const isHere = list.current?.contains(focused) || focused === toggleElement.current;
    // Focus that has moved elsewhere on the page is left where it is.
    if (!isHere) return;
    if (focusOn === 'first row') toggleElement.current?.focus({ preventScroll: true });
    else focused?.blur();
  };

  const toggleByPress = (kind: Trigger, event: MouseEvent) => {
    if (!triggers.includes(kind)) return;
    // Comes before the check of `disabled`, so a disabled toggle with the 'context' trigger keeps
    // the browser's own menu away too.
    event.preventDefault();
    // Takes effect with the next drawing: a press that closes a menu opened by key still finds
    // 'first row' in `releaseFocus` and gives focus back to the toggle.
    setFocusOn('menu');
    if (!disabled) toggle();
  };

  const openByKey = (event: KeyboardEvent<HTMLDivElement>) => {
    onKeyDown?.(event);
    // Keys pressed in a control inside `renderTitle` belong to that control.
    if (disabled || event.target !== event.currentTarget) return;
    if (!['Enter', ' ', 'ArrowDown'].includes(event.key)) return;
    event.preventDefault();
    event.stopPropagation();
    setFocusOn('first row');
    // Keys open the menu whatever `trigger` says, but pressed on the toggle they do not close it.
    if (!isOpen) toggle(true);
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the pointer's way only; keys open the toggle inside
    <div
      className={classNames('dropdown', className)}
      style={style}
      onMouseEnter={(event) => {
        onMouseEnter?.(event);
        if (!triggers.includes('hover') || disabled || isOpen) return;
        setFocusOn('nothing');
        toggle(true);
      }}
      onMouseLeave={(event) => {
        onMouseLeave?.(event);
        // The menu is a React child of the wrapper despite the portal, so moving straight from the
        // toggle onto it does not count as leaving.
        if (triggers.includes('hover') && !disabled && isOpen) toggle(false);
      }}
    >
      <div
        role="button"
        tabIndex={disabled ? -1 : 0}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        aria-disabled={disabled || undefined}
        {...rest}
        ref={toggleElement}
        className={classNames(
          'dropdown-toggle',
          !renderTitle && 'dropdown-toggle-default',
          disabled && 'dropdown-toggle-disabled',
          toggleClassName,
        )}
        onClick={(event) => {
          // The caller's handler runs first, even when the toggle is disabled or 'click' is not
          // among the triggers.
          onClick?.(event);
          toggleByPress('click', event);
        }}
        onContextMenu={(event) => {
          onContextMenu?.(event);
          toggleByPress('context', event);
        }}
        onKeyDown={openByKey}
      >
        {renderTitle ?? <TitleWithArrow title={title} placement={placement} />}
      </div>
      {createPortal(
        <AnimatePresence>
          {isOpen && (
            <OpenDropdownMenu
              toggle={toggleElement}
              placement={placement}
              className={menuClass}
              style={menuStyle}
              activeKey={activeKey}
              list={list}
              focusOn={focusOn}
              onClose={() => toggle(false)}
              onChoose={(eventKey, event) => {
                onSelect?.(eventKey, event);
                toggle(false);
              }}
            >
              {children}
            </OpenDropdownMenu>
          )}
        </AnimatePresence>,
        document.body,
      )}
    </div>
  );
}

Dropdown.Item = DropdownItem;
Dropdown.Menu = DropdownMenu;

function TitleWithArrow({ title, placement }: { title: ReactNode; placement: Placement }) {
  // 'bottom-start' matches none of the tests in this function and shows the title alone.
  if (placement.includes('middle-end')) {
    return (
      <>
        <ChevronLeft aria-hidden />
        {title}
      </>
    );
  }
  return (
    <>
      {title}
      {placement.includes('middle-start') && <ChevronRight aria-hidden />}
      {placement.startsWith('top') && <ChevronUp aria-hidden />}
    </>
  );
}
