/*
 * Shows a percentage as a bar or as an SVG ring, with a text beside it that the caller can replace
 * or leave out. `Progress` carries the progressbar role and the theme colours, and `Ring` draws
 * the circle from the same percentage. The ring is two circles with equal geometry, a track and
 * the done part above it, told apart by the length of their dash.
 */
import type { ComponentProps, ReactNode, SVGAttributes } from 'react';
import { classNames } from './classNames';
import type { ControlSize, SIDES } from './kitConstants';
import { useThemeColors } from './useThemeColors';

type Side = (typeof SIDES)[keyof typeof SIDES];

interface RingProps {
  width?: number;
  strokeWidth?: number;
  strokeLinecap?: SVGAttributes<SVGElement>['strokeLinecap'];
  /** Length of the ring's open part, in units of its drawing of 100 by 100. */
  gapDegree?: number;
  gapPosition?: Side;
}

export interface ProgressProps extends RingProps, Omit<ComponentProps<'div'>, 'color' | 'children'> {
  percent?: number;
  variant?: 'line' | 'circle';
  size?: ControlSize;
  color?: string;
  showInfo?: boolean;
  customInfo?: ReactNode;
}

/** How far a long task has come. */
export function Progress({
  percent = 0,
  variant = 'line',
  size = 'md',
  color,
  showInfo = true,
  customInfo,
  className,
  style,
  width,
  strokeWidth,
  strokeLinecap,
  gapDegree,
  gapPosition,
  ...rest
}: ProgressProps) {
  const colors = useThemeColors(color);
  // A `customInfo` of null or undefined falls back to the percentage; an empty string does not.
  const info = showInfo && <span className="progress-info">{customInfo ?? `${percent}%`}</span>;
  return (
    <div
      role="progressbar"
      aria-valuenow={percent}
      aria-valuemin={0}
      aria-valuemax={100}
      {...rest}
      className={classNames('progress', `progress-${variant}`, className)}
      style={{ ...colors, ...style }}
    >
      {variant === 'line' ? (
        <div className="progress-track">
          <div
            className="progress-bar bg-(--theme)"
            style={{ width: `${percent}%`, height: size === 'sm' ? 6 : 8 }}
          />
        </div>
      ) : (
        <Ring {...{ width, strokeWidth, strokeLinecap, gapDegree, gapPosition }} percent={percent} />
      )}
      {info}
    </div>
  );
}

/** Where a ring begins, clockwise from three o'clock. */
const START: Record<Side, number> = { right: 0, bottom: 90, left: 180, top: 270 };

function Ring({
  percent,
  width = 120,
  strokeWidth = 6,
  strokeLinecap = 'round',
  gapDegree = 0,
  gapPosition = 'top',
}: RingProps & { percent: number }) {
  // Half the stroke lies outside the radius: with a stroke of 6 the radius is 47, and the outer
  // edge just touches the box of 100.
  const radius = 50 - strokeWidth / 2;
  const around = 2 * Math.PI * radius;
  // At radius 47 the circumference is about 295.3, so a gap of 75 leaves about 220.3 to draw. At
  // 50 percent the done part is half of that, about 110.1.
  const closed = around - gapDegree;
  // The negative offset starts the dash half a gap after the turned starting point, which centres
  // the gap on `gapPosition`. Both circles need the same values here, or the done part would slide
  // off its track.
  const shared = {
    cx: 50,
    cy: 50,
    r: radius,
    fill: 'none',
    strokeWidth,
    strokeLinecap,
    strokeDashoffset: -gapDegree / 2,
    transform: `rotate(${START[gapPosition]} 50 50)`,
  };
  // At 0 percent the second circle is left out, since a round cap would draw a dot even for a dash
  // of no length. The blank after each dash is a full circumference, so no second dash appears.
  return (
    <svg viewBox="0 0 100 100" width={width} height={width} className="text-(--theme)" aria-hidden="true">
      <circle {...shared} className="progress-ring" strokeDasharray={`${closed} ${around}`} />
      {percent > 0 && (
        <circle
          {...shared}
          stroke="currentColor"
          strokeDasharray={`${(Math.min(percent, 100) / 100) * closed} ${around}`}
        />
      )}
    </svg>
  );
}
