import { type CSSProperties, useLayoutEffect, useRef, useState } from 'react';
import { classNames } from '@/ui/kit/classNames';
import { sharesOf, ticksFor } from './chartRules';

export interface ChartSeries {
  name: string;
  data: number[];
}

export interface ChartOptions {
  colors: string[];
  showLegend: boolean;
  formatValue: (value: number) => string;
}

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
  const colorOf = (at: number) => `var(--color-${options.colors[at % options.colors.length]})`;
  const box = useRef<HTMLDivElement>(null);
  const [room, setRoom] = useState(0);
  useLayoutEffect(() => {
    if (!box.current) return;
    const observer = new ResizeObserver(([entry]) => setRoom(entry?.contentRect.width ?? 0));
    observer.observe(box.current);
    return () => observer.disconnect();
  }, []);

  const hasLegend = options.showLegend && series.length > 0;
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

interface Drawing {
  series: ChartSeries[];
  options: ChartOptions;
  colorOf: (at: number) => string;
  width: number;
  height: number;
}

const MARGIN = { left: 48, right: 12, top: 10, bottom: 24 };

function Plot({
  type,
  series,
  xAxis,
  options,
  colorOf,
  width,
  height,
}: Drawing & { type: 'line' | 'bar' | 'area'; xAxis: string[] }) {
  const ticks = ticksFor(series.flatMap(({ data }) => data));
  const [low = 0, high = 1] = [ticks[0], ticks.at(-1)];
  const count = Math.max(1, xAxis.length, ...series.map(({ data }) => data.length));
  const slot = (width - MARGIN.left - MARGIN.right) / count;
  const xOf = (at: number) => MARGIN.left + slot * (at + 0.5);
  const yOf = (value: number) =>
    MARGIN.top + ((high - value) / (high - low)) * (height - MARGIN.top - MARGIN.bottom);
  const bar = (slot * 0.6) / series.length;
  const hint = (name: string, at: number, value: number) => (
    <title>{`${[xAxis[at], name].filter(Boolean).join(' · ')}: ${options.formatValue(value)}`}</title>
  );

  return (
    <svg width={width} height={height} role="img" aria-label={series.map(({ name }) => name).join(', ')}>
      {ticks.map((tick) => (
        <g key={tick}>
          <line
            className="chart-grid"
            x1={MARGIN.left}
            x2={width - MARGIN.right}
            y1={yOf(tick)}
            y2={yOf(tick)}
          />
          <text className="chart-label" x={MARGIN.left - 8} y={yOf(tick)} textAnchor="end" dy="0.35em">
            {options.formatValue(tick)}
          </text>
        </g>
      ))}
      {xAxis.map((label, at) => (
        <text key={label} className="chart-label" x={xOf(at)} y={height - 6} textAnchor="middle">
          {label}
        </text>
      ))}
      {series.map(({ name, data }, index) => {
        const points = data.map((value, at) => `${xOf(at)} ${yOf(value)}`).join('L');
        const isArea = type === 'area' && data.length > 0;
        return (
          <g key={name} style={{ color: colorOf(index) }}>
            {isArea && (
              <path
                d={`M${xOf(0)} ${yOf(0)}L${points}L${xOf(data.length - 1)} ${yOf(0)}Z`}
                fill="currentColor"
                opacity={0.15}
              />
            )}
            {type !== 'bar' && data.length > 0 && (
              <path
                d={`M${points}`}
                fill="none"
                stroke="currentColor"
                strokeWidth={2}
                strokeLinejoin="round"
              />
            )}
            {data.map((value, at) =>
              type === 'bar' ? (
                <rect
                  // biome-ignore lint/suspicious/noArrayIndexKey: a value is its place on the axis
                  key={at}
                  x={xOf(at) - (bar * series.length) / 2 + bar * index}
                  y={Math.min(yOf(value), yOf(0))}
                  width={bar}
                  height={Math.abs(yOf(value) - yOf(0))}
                  rx={2}
                  fill="currentColor"
                >
                  {hint(name, at, value)}
                </rect>
              ) : (
                // biome-ignore lint/suspicious/noArrayIndexKey: as above
                <circle key={at} cx={xOf(at)} cy={yOf(value)} r={3} fill="currentColor">
                  {hint(name, at, value)}
                </circle>
              ),
            )}
          </g>
        );
      })}
    </svg>
  );
}

function Donut({
  series,
  options,
  colorOf,
  width,
  height,
  title,
  text,
}: Drawing & { title?: string; text?: string }) {
  const values = series.map(({ data }) => data[0] ?? 0);
  const total = values.reduce((sum, value) => sum + value, 0);
  return (
    <svg width={width} height={height} viewBox="0 0 100 100" role="img" aria-label={title ?? 'donut'}>
      {sharesOf(values).map(({ start, length }, at) => (
        <circle
          key={series[at]?.name}
          cx={50}
          cy={50}
          r={40}
          fill="none"
          stroke={colorOf(at)}
          strokeWidth={12}
          pathLength={100}
          strokeDasharray={`${length} 100`}
          strokeDashoffset={-start}
          transform="rotate(-90 50 50)"
        >
          <title>{`${series[at]?.name}: ${options.formatValue(values[at] ?? 0)}`}</title>
        </circle>
      ))}
      <text className="chart-title" x={50} y={47} textAnchor="middle">
        {title}
      </text>
      <text className="chart-total" x={50} y={60} textAnchor="middle">
        {text ?? options.formatValue(total)}
      </text>
    </svg>
  );
}
