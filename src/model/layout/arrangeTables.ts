import type { AttrItem } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import type { DiagramNode, Point } from '@/model/records/nodes';
import { sizeOfNode } from './boxSize';
import { FreeCells } from './FreeCells';

const COLUMN_STEP = 350;
const ROW_STEP = 380;
const ROW_GAP = 80;

/** How high a table is, and which others it has lines to. */
interface Placed {
  height: number;
  neighbours: number[];
}

interface Table {
  box: DiagramNode;
  items: AttrItem[];
}

/**
 * Places for tables that come without any: rows, a little wider than high, in which a long table gets the room that
 * it needs. Tables stand near those they have lines to, and without any lines in their own order.
 */
export function arrangeTables(given: Table[], edges: DiagramEdge[], top: number): Point[] {
  const tables = given.map(({ box, items }): Placed => {
    return { height: sizeOfNode(box, items).height, neighbours: [] };
  });
  const indices = new Map(given.map(({ box }, index) => [box.id, index]));
  for (const { source, target } of edges) {
    const [parent, child] = [indices.get(source), indices.get(target)];
    if (parent === undefined || child === undefined) continue;
    tables[parent].neighbours.push(child);
    tables[child].neighbours.push(parent);
  }
  const columnCount = Math.ceil(Math.sqrt(1.5 * tables.length));
  const cells = findCells(tables, columnCount);
  const rowHeights: number[] = [];
  for (const [table, cell] of cells) {
    const row = Math.floor(cell / columnCount);
    rowHeights[row] = Math.max(rowHeights[row] ?? 0, ROW_STEP, tables[table].height + ROW_GAP);
  }
  const rowTops = [top];
  for (const height of rowHeights) rowTops.push(rowTops[rowTops.length - 1] + height);
  return tables.map((_, table) => {
    const cell = cells.get(table) ?? 0;
    return { x: 100 + (cell % columnCount) * COLUMN_STEP, y: rowTops[Math.floor(cell / columnCount)] };
  });
}

/** For each table the free cell nearest to its neighbours that have theirs, the most connected tables first. */
function findCells(tables: Placed[], columnCount: number): Map<number, number> {
  const cells = new Map<number, number>();
  const free = new FreeCells(tables.length, columnCount);
  const place = (table: number) => {
    cells.set(table, free.take(tables[table].neighbours.flatMap((neighbour) => cells.get(neighbour) ?? [])));
  };
  const countOf = (table: number) => tables[table].neighbours.length;
  for (const start of [...tables.keys()].sort((a, b) => countOf(b) - countOf(a))) {
    const waiting = [start];
    for (const table of waiting) {
      if (cells.has(table)) continue;
      place(table);
      waiting.push(...tables[table].neighbours);
    }
  }
  return cells;
}
