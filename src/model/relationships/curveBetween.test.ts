/*
 * Draws a line from a box to itself for every pair of a source and a target handle, and lists the
 * pairs whose curve comes too close to the box.
 */
import { expect, test } from 'vitest';
import { pointOn } from '@/model/layout/curves';
import { createNewEdge } from '@/model/records/edges';
import { HANDLE_SPOTS } from '@/model/records/handles';
import { curveBetween } from './curveBetween';

test.each([
  { width: 200, height: 76 },
  { width: 200, height: 900 },
  { width: 700, height: 100 },
])(
  'a line from an entity to itself runs outside its box, whatever handles it joins: $width × $height',
  (size) => {
    const box = { id: '부서', position: { x: 50, y: 70 }, measured: size };
    // For the box 200 wide, a gap of 15 makes x near between 35 and 265; a point exactly on that
    // limit is clear.
    const isNear = ({ x, y }: { x: number; y: number }, gap: number) =>
      x > 50 - gap && x < 50 + size.width + gap && y > 70 - gap && y < 70 + size.height + gap;
    const covered = HANDLE_SPOTS.flatMap(({ id: sourceHandle, role }) =>
      HANDLE_SPOTS.flatMap(({ id: targetHandle, role: other }) => {
        if (role !== 'source' || other !== 'target') return [];
        const line = createNewEdge({ source: '부서', target: '부서', sourceHandle, targetHandle }, 'NR');
        // The same object has to be given twice, as curveBetween knows a loop by `source ===
        // target`.
        const curve = curveBetween(line, box, box);
        const isClear = Array.from({ length: 61 }, (_, i) => pointOn(curve, i / 60)).every(
          (p) => !isNear(p, 15),
        );
        // Its name and its buttons stand around the middle.
        return isClear && !isNear(pointOn(curve, 0.5), 30) ? [] : `${sourceHandle} → ${targetHandle}`;
      }),
    );
    expect(covered).toEqual([]);
  },
);
