import { type ReactNode, useState } from 'react';
import type { Point } from '@/model/records/nodes';
import { classNames, FloatingBox, placeLeftOf } from '@/ui/kit';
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
  /** How often it was pinned since it opened. */
  const [pins, setPins] = useState(0);
  const isPinned = pins > 0;
  const placeAt = (square: Element) => setPlace(placeLeftOf(square.getBoundingClientRect(), boxWidth));
  const close = () => {
    setPins(0);
    setPlace(undefined);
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
          setPins(pins + 1);
        }}
      />
      {place && (
        <FloatingBox
          // Pinned once more, it forgets where it was moved to.
          key={pins}
          at={place}
          label={title}
          title={
            <div>
              {title}
              {subtitle && <small>{subtitle}</small>}
            </div>
          }
          isPinned={isPinned}
          onClose={isPinned ? close : undefined}
          className={classNames('quality-popover', !isPinned && 'is-passing')}
        >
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
