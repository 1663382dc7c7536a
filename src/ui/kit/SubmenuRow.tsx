import { ChevronLeft, ChevronRight } from 'lucide-react';
import {
  type KeyboardEvent,
  type ReactNode,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { useKitConfig } from './kitConfig';
import { MenuItem, type MenuItemProps } from './MenuItem';

interface Props extends MenuItemProps {
  list: ReactNode;
  children?: ReactNode;
}

/** Lets the pointer cut the corner on its way from the row into the list. */
const CLOSE_DELAY_MS = 150;

/** A menu row whose nested list opens beside it while the pointer is there, on a press or by arrow key. */
export function SubmenuRow({ list, disabled, children, onClick, ...rest }: Props) {
  const [isOpen, setIsOpen] = useState(false);
  const row = useRef<HTMLElement>(null);
  const closing = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(closing.current), []);
  const { direction, mode } = useKitConfig();
  const isRtl = direction === 'rtl';
  const [openKey, closeKey] = isRtl ? ['ArrowLeft', 'ArrowRight'] : ['ArrowRight', 'ArrowLeft'];
  const Arrow = isRtl ? ChevronLeft : ChevronRight;

  const steer = (event: KeyboardEvent<HTMLElement>) => {
    const isOnRow = event.target === row.current;
    if (isOnRow && (event.key === openKey || event.key === 'Enter' || event.key === ' ') && !disabled) {
      setIsOpen(true);
      requestAnimationFrame(() => row.current?.querySelector<HTMLElement>('[role=menuitem]')?.focus());
    } else if (!isOnRow && (event.key === closeKey || event.key === 'Escape')) {
      setIsOpen(false);
      row.current?.focus();
    } else {
      return;
    }
    event.preventDefault();
    event.stopPropagation();
  };

  return (
    <MenuItem
      variant={mode}
      {...rest}
      ref={row}
      disabled={disabled}
      aria-haspopup="menu"
      aria-expanded={isOpen}
      onMouseEnter={() => {
        clearTimeout(closing.current);
        setIsOpen(!disabled);
      }}
      onMouseLeave={() => {
        closing.current = setTimeout(() => setIsOpen(false), CLOSE_DELAY_MS);
      }}
      onKeyDown={steer}
      onClick={(event) => {
        onClick?.(event);
        setIsOpen(true);
      }}
    >
      {children}
      <Arrow className="menu-item-arrow" aria-hidden />
      {isOpen && <Flyout row={row}>{list}</Flyout>}
    </MenuItem>
  );
}

/** Lies beside its row, on the other side when the window ends there. Fixed, so that no list clips it. */
function Flyout({ row, children }: { row: RefObject<HTMLElement | null>; children: ReactNode }) {
  const box = useRef<HTMLDivElement>(null);
  const isRtl = useKitConfig().direction === 'rtl';

  useLayoutEffect(() => {
    if (!row.current || !box.current) return;
    const beside = row.current.getBoundingClientRect();
    const { width, height } = box.current.getBoundingClientRect();
    const fitsRight = beside.right + width <= window.innerWidth;
    const fitsLeft = beside.left - width >= 0;
    const isRight = isRtl ? !fitsLeft : fitsRight || !fitsLeft;
    box.current.style.left = `${isRight ? beside.right : beside.left - width}px`;
    box.current.style.top = `${Math.max(0, Math.min(beside.top, window.innerHeight - height))}px`;
  }, [row, isRtl]);

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only keeps presses in the list from its row
    // biome-ignore lint/a11y/useKeyWithClickEvents: as above
    <div ref={box} className="dropdown-submenu" onClick={(event) => event.stopPropagation()}>
      {children}
    </div>
  );
}
