/*
 * Checks that a line's handles follow from how its two boxes lie, and that rerouting leaves the
 * lines of unmoved boxes alone. The tables need bare positions only; the last test runs on a whole
 * model.
 */
import { expect, test } from 'vitest';
import { buildModel } from '../../../test/buildModel';
import { assignEdgeHandles, rerouteLines } from './assignEdgeHandles';

const at = (id: string, x: number, y: number) => ({ id, position: { x, y } });

// At (50, 100) the boxes still count as side by side, since 100 < 3 × 50, and slot 7 comes from 5
// + 4 × 100 / 200. At (20, 100) they don't, since 100 ≥ 3 × 20.
test.each([
  { dx: 300, dy: 0, handles: ['source_right5', 'target_left5'] },
  { dx: -300, dy: 0, handles: ['source_left5', 'target_right5'] },
  { dx: 50, dy: 100, handles: ['source_right7', 'target_left7'] },
  { dx: 20, dy: 100, handles: ['source_bottom5', 'target_top5'] },
  { dx: 0, dy: -100, handles: ['source_top5', 'target_bottom5'] },
])('a line to a box $dx, $dy away', ({ dx, dy, handles }) => {
  const { sourceHandle, targetHandle } = assignEdgeHandles(at('P', 0, 0), at('C', dx, dy), [], 'line');
  expect([sourceHandle, targetHandle]).toEqual(handles);
});

test.each([
  { dx: 300, dy: 0, slots: ['4', '6'] },
  { dx: 0, dy: 300, slots: ['3', '7'] },
])('two lines between the same boxes part ($dx, $dy)', ({ dx, dy, slots }) => {
  // No edges and a fresh map for each call: nothing is taken, so index and count alone part the
  // lines.
  const used = [0, 1].map((i) => assignEdgeHandles(at('P', 0, 0), at('C', dx, dy), [], 'x', new Map(), i, 2));
  expect(used.map((handles) => handles.sourceHandle.at(-1))).toEqual(slots);
});

test('only the lines of moved boxes get new handles, never one that is taken', () => {
  const model = buildModel({ 가: ['#a'], 나: [], 다: [], 라: [] }, [
    ['가', '나'],
    ['가', '다'],
    ['다', '라'],
  ]);
  const edges = rerouteLines(model.edges, model.nodes, new Set(['가']));
  // The same record, not just an equal one.
  expect(edges[2]).toBe(model.edges[2]);
  expect(edges[0].sourceHandle).not.toBe(edges[1].sourceHandle);
  expect(edges[0].data).toMatchObject({ sourceHandle: edges[0].sourceHandle });
});
