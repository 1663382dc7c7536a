/** Follows the pointer from a press until the button is released, wherever that happens. */
export function followPointer(
  onMove: (event: MouseEvent) => void,
  onEnd?: (event: MouseEvent) => void,
): void {
  const end = (event: MouseEvent) => {
    document.removeEventListener('mousemove', onMove, true);
    document.removeEventListener('mouseup', end, true);
    onEnd?.(event);
  };
  document.addEventListener('mousemove', onMove, true);
  document.addEventListener('mouseup', end, true);
}
