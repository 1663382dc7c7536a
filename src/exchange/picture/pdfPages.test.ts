/*
 * Checks the arithmetic behind an exported picture: how many tiles it is cut into, where it stands
 * on an A4 page, which frame a diagram gets and how far a scale must shrink. Places on a page are
 * in millimetres, grids and frames in pixels. No test draws anything, so none needs a canvas.
 */
import { expect, test } from 'vitest';
import type { Curve } from '@/model/layout/curves';
import type { Size } from '@/model/records/nodes';
import type { Frame } from '@/model/relationships/groupGeometry';
import { drawableScale } from './drawSvg';
import { frameOfDiagram } from './frameOfDiagram';
import { fitOnPage, type Orientation, pageGrid, pageSize, tileOnPage } from './pdfPages';

// At 100 % a landscape page takes 1123 x 794 pixels: 2000 / 1123 rounds up to 2 columns and 1000 /
// 794 to 2 rows. A single pixel more than a page costs a second column.
test.each<[width: number, height: number, Orientation, magnification: number, rows: number, columns: number]>(
  [
    [2000, 1000, 'landscape', 1, 2, 2],
    [2000, 1000, 'landscape', 2, 3, 4],
    [2000, 1000, 'landscape', 0.5, 1, 1],
    [2000, 1000, 'portrait', 1, 1, 3],
    [1123, 794, 'landscape', 1, 1, 1],
    [1124, 794, 'landscape', 1, 1, 2],
  ],
)('a picture of %i x %i px, %s at %d, takes %i rows and %i columns', (width, height, ...rest) => {
  const [orientation, magnification, rows, columns] = rest;
  expect(pageGrid({ width, height }, orientation, magnification)).toMatchObject({ rows, columns });
});

test('a picture on one page fills it up to its margins and leaves room for the heading', () => {
  // The width decides, as 277 / 1100 is less than 180 / 600. The height becomes 151.1, the middle
  // would begin at 29.5, and 5 mm lower is 34.5.
  const place = fitOnPage({ width: 1100, height: 600 }, 'landscape');
  expect(place).toMatchObject({ x: 10, width: 277 });
  expect(place.height).toBeCloseTo(151.1, 1);
  expect(place.y).toBeCloseTo(34.5, 1);
});

test.each<[string, Orientation, Size, Frame]>([
  ['a tile', 'landscape', { width: 1123, height: 794 }, tileOnPage('landscape')],
  ['a tile', 'portrait', { width: 794, height: 1123 }, tileOnPage('portrait')],
  [
    'a tall picture',
    'landscape',
    { width: 900, height: 1200 },
    fitOnPage({ width: 900, height: 1200 }, 'landscape'),
  ],
  [
    'a tall picture',
    'portrait',
    { width: 900, height: 1300 },
    fitOnPage({ width: 900, height: 1300 }, 'portrait'),
  ],
])('%s on a page keeps its shape and hides nothing behind the footer (%s)', (_, way, shape, place) => {
  expect(place.width / place.height).toBeCloseTo(shape.width / shape.height);
  expect(place.y).toBeGreaterThanOrEqual(15);
  expect(place.y + place.height).toBeLessThan(pageSize(way).height - 14);
});

test('the picture of a model has margins around its boxes, wider where a line reaches further', () => {
  const boxes = [
    { x: 20, y: 30, width: 200, height: 100 },
    { x: 820, y: 430, width: 200, height: 200 },
  ];
  expect(frameOfDiagram(boxes, [])).toEqual({ x: -30, y: -50, width: 1100, height: 730 });
  // Halfway the curve reaches x = -295; the 40 beside a line make it -335, further out than the
  // -30 of the boxes.
  const far: Curve = [20, -400, -400, 20].map((x) => ({ x, y: 100 })) as Curve;
  expect(frameOfDiagram(boxes, [far]).x).toBe(-335);
  // Without boxes an empty one at the origin is framed: 50 + 50 wide and 80 + 50 high.
  expect(frameOfDiagram([], [])).toMatchObject({ width: 100, height: 130 });
});

test('a picture too large for the browser is drawn smaller instead of blank', () => {
  expect(drawableScale({ width: 2000, height: 1000 }, 2)).toBe(2);
  // The height is at its limit already: 16384 / 16384 is 1, less than what the width or the number
  // of pixels would allow.
  expect(drawableScale({ width: 13_000, height: 16_384 }, 2)).toBe(1);
});
