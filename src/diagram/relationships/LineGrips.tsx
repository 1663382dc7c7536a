import type { MouseEvent } from 'react';
import type { LineEnd } from '@/model/layout/edgePath';
import { HANDLE_RIM, moveOut } from '@/model/records/handles';

const LENGTH = 60;

/**
 * Hands the press to the grip of the canvas. That one is a wide circle, in which it would also take what is
 * meant for the lines beside this one.
 */
function pull(event: MouseEvent<SVGPathElement>, end: 'source' | 'target'): void {
  const grip = event.currentTarget
    .closest('.react-flow__edge')
    ?.querySelector(`.react-flow__edgeupdater-${end}`);
  // The press is seen once more on its way up, and must not take the view along.
  grip?.classList.add('nopan');
  grip?.dispatchEvent(new window.MouseEvent('mousedown', event.nativeEvent));
}

/** The ends of a line, from the box on: whoever pulls there moves the line to another handle. */
export function LineGrips({ start, end }: { start: LineEnd; end: LineEnd }) {
  const distance = Math.hypot(end.x - start.x, end.y - start.y) + 2 * HANDLE_RIM;
  const length = Math.min(LENGTH, 0.4 * distance);
  const ends = [
    { name: 'source', place: start },
    { name: 'target', place: end },
  ] as const;
  return ends.map(({ name, place }) => {
    const from = moveOut(place, place.side, -HANDLE_RIM);
    const to = moveOut(from, place.side, length);
    return (
      // biome-ignore lint/a11y/noStaticElementInteractions: a line is moved by the mouse alone
      <path
        key={name}
        className="relationship-grip nopan"
        d={`M ${from.x} ${from.y} L ${to.x} ${to.y}`}
        onMouseDown={(event) => pull(event, name)}
      />
    );
  });
}
