/*
 * Draws lines, areas or bars over labelled places, with a grid of round values behind them. The
 * ticks come first, because their ends set the vertical scale that the grid, the points and the
 * bars all use. Each place on the axis gets an equal slot, and everything at that place is centred
 * in it.
 */
import { ticksFor } from './chartRules';
import type { Drawing } from './chartTypes';

/**
 * Pixels kept free around the plot; the left and bottom hold the labels.
 */
const MARGIN = { left: 48, right: 12, top: 10, bottom: 24 };

/** Series over a common axis. */
export function Plot({
  type,
  series,
  xAxis,
  options,
  colorOf,
  width,
  height,
}: Drawing & { type: 'line' | 'bar' | 'area'; xAxis: string[] }) {
  const ticks = ticksFor(series.flatMap(({ data }) => data));
  // The ticks run from zero or below to zero or above and are at least two, so the scale is never
  // divided by zero and the zero line lies inside the plot.
  const [low = 0, high = 1] = [ticks[0], ticks.at(-1)];
  // The longest series counts as well as the labels, so values beyond the last label still get a
  // slot. The 1 keeps an empty chart from dividing by zero.
  const count = Math.max(1, xAxis.length, ...series.map(({ data }) => data.length));
  const slot = (width - MARGIN.left - MARGIN.right) / count;
  // Half a slot in: at a width of 660 with three places a slot is 200, and the centres lie at 148,
  // 348 and 548.
  const xOf = (at: number) => MARGIN.left + slot * (at + 0.5);
  // SVG counts downwards, so the highest tick lands on the top margin. At a height of 272 with
  // ticks from 0 to 10, the value 5 lies at 10 + 0.5 * 238 = 129.
  const yOf = (value: number) =>
    MARGIN.top + ((high - value) / (high - low)) * (height - MARGIN.top - MARGIN.bottom);
  // The bars of one place share 60 percent of its slot. Two series in a slot of 200 get 60 each,
  // starting 60 left of the centre and at the centre. A rect cannot have a negative height, so
  // each bar starts at the upper of its value and zero.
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
        // The points without their leading M, such as "148 129L348 57.6", so that the line and the
        // area can both build on them.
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
