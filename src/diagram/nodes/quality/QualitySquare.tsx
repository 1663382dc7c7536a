import { type MouseEvent, type ReactNode, useState } from 'react';
import { FloatingBox } from '@/diagram/nodes/FloatingBox';
import { placeLeftOf } from '@/diagram/nodes/placeFloating';
import type { Point } from '@/model/records/nodes';
import { CloseButton, classNames, moveByHeader } from '@/ui/kit';
import './quality.css';

interface QualitySquareProps {
  fill: string;
  border: string;
  /** Width that the box needs beside the square. */
  boxWidth: number;
  title: string;
  subtitle: string;
  children: ReactNode;
}

/**
 * A small coloured square that tells more when it is pointed at. A double click pins what it tells: then it
 * stays, can be moved, and has a mark to close it.
 */
export function QualitySquare({ fill, border, boxWidth, title, subtitle, children }: QualitySquareProps) {
  const [place, setPlace] = useState<Point>();
  const [isPinned, setPinned] = useState(false);
  const placeAt = (square: Element) => setPlace(placeLeftOf(square.getBoundingClientRect(), boxWidth));
  const close = () => {
    setPinned(false);
    setPlace(undefined);
  };

  const drag = (press: MouseEvent) => {
    if (isPinned && place) moveByHeader(press, (dx, dy) => setPlace({ x: place.x + dx, y: place.y + dy }));
  };

  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the figures are in the side panel, too */}
      <span
        className="quality-square nodrag"
        style={{ background: fill, borderColor: border }}
        onMouseEnter={({ currentTarget }) => !isPinned && placeAt(currentTarget)}
        onMouseLeave={() => !isPinned && setPlace(undefined)}
        onDoubleClick={(event) => {
          event.stopPropagation();
          placeAt(event.currentTarget);
          setPinned(true);
        }}
      />
      {place && (
        <FloatingBox
          at={place}
          label={title}
          className={classNames('quality-popover', !isPinned && 'is-passing')}
        >
          {/* biome-ignore lint/a11y/noStaticElementInteractions: a handle for the mouse only */}
          <header className={classNames(isPinned && 'is-draggable')} onMouseDown={drag}>
            <div>
              {title}
              {subtitle && <small>{subtitle}</small>}
            </div>
            {isPinned && <CloseButton onClick={close} />}
          </header>
          {children}
        </FloatingBox>
      )}
    </>
  );
}

/** One line of figures. */
export function QualityFigure({
  label,
  ratio,
  children,
}: {
  label: string;
  ratio?: string;
  children: ReactNode;
}) {
  return (
    <p className="quality-figure">
      {label}
      <span>
        {children}
        {ratio && <small> ({ratio})</small>}
      </span>
    </p>
  );
}
