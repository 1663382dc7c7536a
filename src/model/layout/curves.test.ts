/*
 * Checks that cutting a long curve to a view keeps the piece on the original line, reports which
 * ends remain, and gives nothing when the view is missed.
 */
import { expect, test } from 'vitest';
import { type Curve, cutCurve, pointOn } from './curves';

const long: Curve = [
  { x: 0, y: 0 },
  { x: 60, y: 0 },
  { x: 9940, y: 8000 },
  { x: 10000, y: 8000 },
];

test('a long curve is cut to the view without moving', () => {
  const area = { left: 4000, top: 3000, right: 6000, bottom: 5000 };
  const cut = cutCurve(long, area);
  expect(cut).toMatchObject({ hasStart: false, hasEnd: false });
  expect(cut?.skipped).toBeGreaterThan(3000);
  for (const t of [0, 0.5, 1]) {
    const { x, y } = pointOn(cut?.curve ?? long, t);
    // The piece has its own parameter, so the nearest of 2001 samples is sought. These lie up to
    // about 10 px apart, hence the tolerance of 6.
    const nearest = Array.from({ length: 2001 }, (_, i) => pointOn(long, i / 2000)).map((point) =>
      Math.hypot(point.x - x, point.y - y),
    );
    expect(Math.min(...nearest)).toBeLessThan(6);
  }
});

test('the ends keep their markers, and nothing is drawn for a view that the curve misses', () => {
  expect(cutCurve(long, { left: -100, top: -100, right: 100, bottom: 100 })).toMatchObject({
    hasStart: true,
    hasEnd: false,
  });
  // This view lies within the curve's bounding box, yet the curve passes it by.
  expect(cutCurve(long, { left: 0, top: 6000, right: 1000, bottom: 8000 })).toBeUndefined();
});
