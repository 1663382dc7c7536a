/*
 * Draws each share as a dash on the same circle, with a title and a total in the middle. The
 * circle's length is declared as 100, so the hundredths from the share rules serve directly as
 * dash lengths. A negative offset moves a dash forward to its start, and the rotation puts the
 * first one at the top.
 */
import { sharesOf } from './chartRules';
import type { Drawing } from './chartTypes';

/** Shares of a whole as a ring. */
export function Donut({
  series,
  options,
  colorOf,
  width,
  height,
  title,
  text,
}: Drawing & { title?: string; text?: string }) {
  // A series without data counts as 0 and gets a dash of no length, which keeps places and colours
  // in step with the series.
  const values = series.map(({ data }) => data[0] ?? 0);
  // Appears in the middle only when the caller gives no text.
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
