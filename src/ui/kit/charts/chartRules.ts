const MAX_TICKS = 5;

/** Round values from zero, or below, up to at least the largest one. */
export function ticksFor(values: number[]): number[] {
  const low = Math.min(0, ...values);
  const high = Math.max(0, ...values);
  const rough = (high - low) / MAX_TICKS || 1;
  const power = 10 ** Math.floor(Math.log10(rough));
  const step = ([1, 2, 5, 10].find((factor) => factor * power >= rough) ?? 10) * power;
  const first = Math.floor(low / step);
  const last = Math.max(Math.ceil(high / step), first + 1);
  return Array.from({ length: last - first + 1 }, (_, at) => Number(((first + at) * step).toPrecision(12)));
}

/** Where each share of a whole begins and how long it is, in hundredths. */
export function sharesOf(values: number[]): { start: number; length: number }[] {
  const total = values.reduce((sum, value) => sum + value, 0);
  let start = 0;
  return values.map((value) => {
    const share = { start, length: total > 0 ? (value / total) * 100 : 0 };
    start += share.length;
    return share;
  });
}
