/*
 * Frames a chart, measures the width it has and passes the drawing on to the ring or the plot with
 * axes. Options and the colour function are shared by the drawing and the legend, so a series has
 * the same colour in both. Nothing is drawn until a width above zero has been measured, while the
 * legend appears at once.
 */
import { type CSSProperties, useLayoutEffect, useRef, useState } from 'react';
import { classNames } from '@/ui/kit/classNames';
import type { ChartOptions, ChartSeries } from './chartTypes';
import { Donut } from './Donut';
import { Plot } from './Plot';

export interface ChartBoxProps {
  type?: 'line' | 'bar' | 'area' | 'donut';
  /** A donut takes the first value of each. */
  series?: ChartSeries[];
  xAxis?: string[];
  height?: number;
  width?: CSSProperties['width'];
  /** In place of the usual colours, legend and number format. */
  customOptions?: Partial<ChartOptions>;
  /** In the middle of a donut. */
  donutTitle?: string;
  donutText?: string;
  className?: string;
}

/**
 * Custom options replace these key by key, so a caller's colour list takes the place of the whole
 * list and is not added to it.
 */
const USUAL_OPTIONS: ChartOptions = {
  colors: ['indigo-600', 'blue-500', 'emerald-500', 'amber-500', 'red-500', 'purple-500', 'cyan-500'],
  showLegend: true,
  formatValue: (value) => value.toLocaleString('ko'),
};

const LEGEND_HEIGHT = 28;

/** A small chart of one or more series. */
export function ChartBox({
  type = 'line',
  series = [],
  xAxis = [],
  height = 300,
  width = '100%',
  customOptions,
  donutTitle,
  donutText,
  className,
}: ChartBoxProps) {
  const options = { ...USUAL_OPTIONS, ...customOptions };
  // Colours start again when they run out: with the seven usual ones, the series at place 7 gets 7
  // % 7 = 0, the first.
  const colorOf = (at: number) => `var(--color-${options.colors[at % options.colors.length]})`;
  const box = useRef<HTMLDivElement>(null);
  const [room, setRoom] = useState(0);
  // The observer also reports once when it starts, which gives the first width; later reports
  // follow each change in size.
  useLayoutEffect(() => {
    if (!box.current) return;
    const observer = new ResizeObserver(([entry]) => setRoom(entry?.contentRect.width ?? 0));
    observer.observe(box.current);
    return () => observer.disconnect();
  }, []);

  const hasLegend = options.showLegend && series.length > 0;
  // The legend's share comes off the height, so a box of 300 leaves 272 for the drawing, or the
  // full 300 without a legend.
  const drawing = { series, options, colorOf, width: room, height: height - (hasLegend ? LEGEND_HEIGHT : 0) };
  return (
    <div ref={box} className={classNames('chart-box', className)} style={{ width, height }}>
      {room > 0 && type === 'donut' && <Donut {...drawing} title={donutTitle} text={donutText} />}
      {room > 0 && type !== 'donut' && <Plot {...drawing} type={type} xAxis={xAxis} />}
      {hasLegend && (
        <ul className="chart-legend">
          {series.map(({ name }, at) => (
            <li key={name}>
              <span style={{ background: colorOf(at) }} />
              {name}
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}
