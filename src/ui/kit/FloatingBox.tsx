import {
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  type RefObject,
  type SyntheticEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { CloseButton } from './CloseButton';
import { classNames } from './classNames';
import { moveByHeader } from './followPointer';
import { isPageCovered, LAYERS } from './layers';
import { type Point, placeClearOf } from './placePanel';
import { isInTextField } from './textFields';
import { useEscape } from './useEscape';
import { useOutsidePress } from './useOutsidePress';

const MARGIN = 8;

/** Puts the box where it is wanted, or as near as the window allows. */
function placeInWindow(box: HTMLElement, { x, y }: Point): void {
  const put = (left: number, top: number) => Object.assign(box.style, { left: `${left}px`, top: `${top}px` });
  const shift = (start: number, end: number, room: number) =>
    Math.max(MARGIN - start, Math.min(0, room - MARGIN - end));
  put(x, y);
  const { left, top, right, bottom } = box.getBoundingClientRect();
  put(x + shift(left, right, innerWidth), y + shift(top, bottom, innerHeight));
}

function placeBeside(box: HTMLElement, wanted: Point, free: Element): Point {
  const { width, height } = box.getBoundingClientRect();
  const view = { left: 0, top: 0, right: innerWidth, bottom: innerHeight };
  return placeClearOf(free.getBoundingClientRect(), { width, height }, wanted, view);
}

/** Whoever opened the box by key goes on in it by key, and comes back. Opened by mouse, it leaves the keyboard alone. */
function useKeyboard(box: RefObject<HTMLElement | null>, opener?: Element): void {
  useLayoutEffect(() => {
    // A button that has the keyboard already looks the same when the mouse presses it: only its click can tell.
    const isByKey = window.event instanceof MouseEvent && window.event.detail === 0;
    if (!isByKey || !(opener instanceof HTMLElement) || opener !== document.activeElement) return;
    const find = (selector: string) => box.current?.querySelector<HTMLElement>(selector);
    (find(':is(button, input):enabled:not(header *)') ?? find('button'))?.focus();
    return () => {
      const { activeElement: focused } = document;
      if (focused === document.body || box.current?.contains(focused)) opener.focus({ preventScroll: true });
    };
  }, [box, opener]);
}

const stop = (event: SyntheticEvent) => event.stopPropagation();

export interface FloatingBoxProps {
  at: Point;
  label: string;
  /** The header by which the box can be moved; a menu has none. */
  title?: ReactNode;
  onClose?: () => void;
  /** Closes the box when a press outside means something else than its other ways out. */
  onPressOutside?: () => void;
  /** Only its button closes the box, neither Escape nor a press outside. */
  isPinned?: boolean;
  /** A press on it is left to whoever opened the box. */
  opener?: Element;
  /** What the box opens beside and not over. */
  keepsFree?: Element | null;
  layer?: number;
  className?: string;
  children: ReactNode;
}

/** A small window over the page, at a place of the screen. What happens in it does not reach whoever drew it. */
export function FloatingBox({
  at,
  label,
  title,
  onClose,
  onPressOutside = onClose,
  isPinned = false,
  opener,
  keepsFree,
  layer = LAYERS.popover,
  className,
  children,
}: FloatingBoxProps) {
  const box = useRef<HTMLDivElement>(null);
  const [moved, setMoved] = useState<Point>({ x: 0, y: 0 });
  const opened = useRef<Point>(undefined);
  const closesByItself = !!onClose && !isPinned;
  // While a question stands over the page, keys and presses are for that.
  const unlessCovered = (act: () => void = () => {}) => {
    if (!isPageCovered()) act();
  };
  const close = () => unlessCovered(onClose);
  useKeyboard(box, opener);
  useOutsidePress([box, { current: opener ?? null }], () => unlessCovered(onPressOutside), closesByItself);
  useEscape(box, close, closesByItself);
  const answerKey = (event: KeyboardEvent) => {
    event.stopPropagation();
    // The Enter that opened the box may still be held down.
    if (event.key === 'Enter' && event.repeat) event.preventDefault();
    if (event.key === 'Escape' && closesByItself && !isInTextField(event.nativeEvent)) close();
  };

  // With every drawing: its content may have grown.
  useLayoutEffect(() => {
    if (!box.current) return;
    if (keepsFree) opened.current ??= placeBeside(box.current, at, keepsFree);
    const { x, y } = opened.current ?? at;
    placeInWindow(box.current, { x: x + moved.x, y: y + moved.y });
  });

  const drag = (press: MouseEvent) =>
    moveByHeader(press, (dx, dy) => setMoved({ x: moved.x + dx, y: moved.y + dy }));

  return createPortal(
    <div
      ref={box}
      aria-label={label}
      role="dialog"
      className={classNames('floating-box', className)}
      style={{ zIndex: layer }}
      onClick={stop}
      onDoubleClick={stop}
      onMouseDown={stop}
      onPointerDown={stop}
      onKeyDown={answerKey}
    >
      {title && (
        // biome-ignore lint/a11y/noStaticElementInteractions: a handle for the mouse only
        <header onMouseDown={drag}>
          {title}
          {onClose && <CloseButton onClick={onClose} />}
        </header>
      )}
      {children}
    </div>,
    document.body,
  );
}
