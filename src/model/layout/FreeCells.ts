interface Way {
  x: number;
  y: number;
  length: number;
}

/** The cells of a grid, numbered row by row, that no table stands in yet. */
export class FreeCells {
  private readonly isTaken: boolean[];
  private first = 0;
  /** All ways from one cell to another, the shortest first. */
  private readonly ways: Way[] = [];
  /** By cell, how many of its shortest ways lead to no free cell: thousands of tables may look for one near it. */
  private readonly useless = new Map<number, number>();

  constructor(
    count: number,
    private readonly columnCount: number,
  ) {
    this.isTaken = Array.from({ length: count }, () => false);
    const rowCount = Math.ceil(count / columnCount);
    for (let y = 1 - rowCount; y < rowCount; y++) {
      for (let x = 1 - columnCount; x < columnCount; x++) this.ways.push({ x, y, length: Math.hypot(x, y) });
    }
    this.ways.sort((a, b) => a.length - b.length);
  }

  /** The cell with the shortest ways to all of `near`, or else the first one. */
  take(near: number[]): number {
    while (this.isTaken[this.first]) this.first++;
    const cell = near.length > 0 ? this.findNearest(near) : this.first;
    this.isTaken[cell] = true;
    return cell;
  }

  /** Looks from the middle of `near` outwards, until every further cell must be worse than the best one found. */
  private findNearest(near: number[]): number {
    const { columnCount, isTaken, ways, useless } = this;
    const places = near.map((cell) => ({ x: cell % columnCount, y: Math.floor(cell / columnCount) }));
    const middleOf = (axis: 'x' | 'y') =>
      Math.round(places.reduce((sum, place) => sum + place[axis], 0) / places.length);
    const [left, top] = [middleOf('x'), middleOf('y')];
    const middle = top * columnCount + left;
    let nearest = { cell: -1, length: Number.POSITIVE_INFINITY };
    for (let i = useless.get(middle) ?? 0; i < ways.length; i++) {
      // The true middle may lie up to a whole cell beside the rounded one.
      if ((ways[i].length - 1) * places.length > nearest.length) break;
      const [x, y] = [left + ways[i].x, top + ways[i].y];
      const cell = y * columnCount + x;
      if (x < 0 || x >= columnCount || isTaken[cell] !== false) continue;
      if (nearest.cell < 0) useless.set(middle, i);
      let length = 0;
      for (const place of places) length += Math.hypot(x - place.x, y - place.y);
      if (length < nearest.length || (length === nearest.length && cell < nearest.cell)) {
        nearest = { cell, length };
      }
    }
    return nearest.cell;
  }
}
