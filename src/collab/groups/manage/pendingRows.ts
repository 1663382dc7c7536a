/** What is yet to be saved of a row. */
export interface Pending {
  isNew?: boolean;
  isChanged?: boolean;
  isDeleted?: boolean;
}

export const isPending = ({ isNew, isChanged, isDeleted }: Pending): boolean =>
  !!(isNew || isChanged || isDeleted);

/** `rows` with `patch` in `row`, to be saved later. */
export const changeRow = <Row extends Pending>(rows: Row[], row: Row, patch: Partial<Row>): Row[] =>
  rows.map((other) => (other === row ? { ...row, ...patch, isChanged: true } : other));

/** Marks a row for deletion, or takes the mark away. One that was never saved goes at once. */
export const turnDeleted = <Row extends Pending>(rows: Row[], row: Row): Row[] =>
  row.isNew
    ? rows.filter((other) => other !== row)
    : rows.map((other) => (other === row ? { ...row, isDeleted: !row.isDeleted } : other));

/** What there is to save, each row once. */
export const changesIn = <Row extends Pending>(rows: Row[]) => ({
  created: rows.filter(({ isNew }) => isNew),
  updated: rows.filter(({ isNew, isChanged, isDeleted }) => isChanged && !isNew && !isDeleted),
  deleted: rows.filter(({ isDeleted }) => isDeleted),
});

/** The rows as they are once all of it is saved. */
export const savedRows = <Row extends Pending>(rows: Row[]): Row[] =>
  rows
    .filter(({ isDeleted }) => !isDeleted)
    .map((row) => (isPending(row) ? { ...row, isNew: false, isChanged: false } : row));
