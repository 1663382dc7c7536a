import type { MouseEvent as PressEvent } from 'react';

/** Follows the pointer from a press until the button is released, wherever that happens. */
export function followPointer(
  onMove: (event: MouseEvent) => void,
  onEnd?: (event: MouseEvent) => void,
): void {
  const end = (event: MouseEvent) => {
    window.removeEventListener('mousemove', onMove, true);
    window.removeEventListener('mouseup', end, true);
    onEnd?.(event);
  };
  window.addEventListener('mousemove', onMove, true);
  window.addEventListener('mouseup', end, true);
}

/**
 * Lets the header of a small window move it: `onMove` gets the way of the pointer since the press. Buttons in
 * the header stay buttons.
 */
export function moveByHeader(press: PressEvent, onMove: (dx: number, dy: number) => void): void {
  if ((press.target as Element).closest('button')) return;
  press.preventDefault();
  followPointer(({ clientX, clientY }) => onMove(clientX - press.clientX, clientY - press.clientY));
}
