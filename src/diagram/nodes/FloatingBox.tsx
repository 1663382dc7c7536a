import {
  type ReactNode,
  type SyntheticEvent,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
} from 'react';
import { createPortal } from 'react-dom';
import type { Point } from '@/model/records/nodes';
import { classNames, LAYERS, useOutsidePress } from '@/ui/kit';
import './floating.css';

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

const stop = (event: SyntheticEvent) => event.stopPropagation();

interface FloatingBoxProps {
  at: Point;
  /** Called for Escape and for a press outside. Without it the box stays. */
  onClose?: () => void;
  /** A press on it is left to whoever opened the box. */
  opener?: Element | null;
  className?: string;
  label: string;
  children: ReactNode;
}

/** A small window over the page, at a place of the screen. What happens in it does not reach the diagram. */
export function FloatingBox({ at, onClose, opener, className, label, children }: FloatingBoxProps) {
  const box = useRef<HTMLDivElement>(null);
  const canClose = !!onClose;
  const close = useEffectEvent(() => onClose?.());
  useOutsidePress([box, { current: opener ?? null }], () => onClose?.(), canClose);

  useEffect(() => {
    if (!canClose) return;
    const listener = (event: KeyboardEvent) => {
      if (event.key !== 'Escape') return;
      event.stopPropagation();
      close();
    };
    window.addEventListener('keydown', listener, true);
    return () => window.removeEventListener('keydown', listener, true);
  }, [canClose]);

  // With every drawing: its content may have grown.
  useLayoutEffect(() => {
    if (box.current) placeInWindow(box.current, at);
  });

  return createPortal(
    <div
      ref={box}
      aria-label={label}
      role="dialog"
      className={classNames('floating-box nodrag nopan nowheel', className)}
      style={{ zIndex: LAYERS.popover }}
      onClick={stop}
      onDoubleClick={stop}
      onMouseDown={stop}
      onPointerDown={stop}
      onKeyDown={stop}
    >
      {children}
    </div>,
    document.body,
  );
}
