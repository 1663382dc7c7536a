/*
 * Checks in a real browser what drawFarPicture puts on a canvas. One test spies on the texts
 * written for rows; the other moves a picture away and back and compares its pixels with one drawn
 * in place. Boxes and lines are built once from a small model and shared by the moving cases.
 */
import { expect, test, vi } from 'vitest';
import { createNodeView, forCanvas } from '@/diagram/canvas/canvasView';
import type { DiagramEdge } from '@/model/records/edges';
import type { Viewport } from '@/model/records/nodes';
import { buildModel } from '../../../test/buildModel';
import { drawFarPicture } from './drawFarPicture';
import { prepareLines } from './farLines';

const { nodes, edges, attrs } = buildModel(
  { 고객: ['#고객ID', '이름'], 주문: ['#주문번호'], 배송: ['#송장번호'], 결제: ['#결제번호'] },
  [
    ['고객', '주문', 'NR'],
    ['주문', '배송'],
    ['주문', '결제'],
  ],
);
const state = { selectedNodes: new Set<string>(), drafts: new Map(), fittedWidths: new Map() };
const boxes = createNodeView()({ nodes, attrs, viewMode: 'detailed', state });
const lines = prepareLines(
  boxes,
  edges.map((edge) => forCanvas(edge, false) as DiagramEdge),
);
const input = { nodes: boxes, lines, attrs, diagramMode: 'L', viewMode: 'detailed' as const, isDark: false };

function createCanvas(): CanvasRenderingContext2D {
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width: 400, height: 300 });
  return canvas.getContext('2d', { willReadFrequently: true }) as CanvasRenderingContext2D;
}

test('rows read from afar are called as their columns', () => {
  const { nodes, attrs } = buildModel({ 항로: ['#출발:ARPT_CD', '#도착:ARPT_CD'] });
  const context = createCanvas();
  const written = vi.spyOn(context, 'fillText');
  const nodesNow = createNodeView()({ nodes, attrs, viewMode: 'detailed', state });
  // Rows are drawn from zoom 0.4 on, so 0.45 is near enough for them.
  const view = { x: 0, y: 0, zoom: 0.45 };
  drawFarPicture(context, { ...input, nodes: nodesNow, lines: [], attrs, diagramMode: 'P' }, view, 1);
  expect(written.mock.calls.map(([text]) => text)).toEqual(['항로', '#', 'ARPT_CD', '#', 'ARPT_CD_2']);
});

const pixelsOf = (context: CanvasRenderingContext2D) => context.getImageData(0, 0, 400, 300).data;

test.each([
  { move: 'right and down', to: { x: 60, y: 35, zoom: 0.3 } },
  { move: 'left and up', to: { x: -90, y: -20, zoom: 0.3 } },
  { move: 'by parts of a pixel', to: { x: 3.5, y: 0, zoom: 0.3 } },
  { move: 'out of sight and back', to: { x: 900, y: 0, zoom: 0.3 } },
  { move: 'nearer', to: { x: 0, y: 0, zoom: 0.45 } },
])('a picture moved $move looks like one drawn there', ({ to }) => {
  const from: Viewport = { x: 0, y: 0, zoom: 0.3 };
  const moved = createCanvas();
  drawFarPicture(moved, input, from, 1);
  drawFarPicture(moved, input, to, 1, from);
  // The way back takes `to` as the earlier view. A shift by 60 and 35 pixels leaves strips to fill
  // both ways, while 900 pixels, 3.5 pixels or another zoom make drawFarPicture start afresh.
  drawFarPicture(moved, input, from, 1, to);
  const drawn = createCanvas();
  drawFarPicture(drawn, input, from, 1);

  const expected = pixelsOf(drawn);
  // Edges may be smoothed a little differently in a strip, so a colour value counts only when it
  // is off by more than 24.
  const different = pixelsOf(moved).filter((value, i) => Math.abs(value - expected[i]) > 24).length;
  // Two empty canvases would be alike too.
  expect(expected.some((value) => value > 0)).toBe(true);
  expect(different).toBeLessThan(20);
});
