import type { ReactNode } from 'react';

/** A logical name stands above its physical one. */
export type ColumnText = string | readonly [top: string, bottom: string];

export interface ResultColumn<Row> {
  /** What the sorting calls the column. */
  key: string;
  /** A function gets the rows on show. */
  header: ReactNode | ((rows: Row[]) => ReactNode);
  /** What the column says of a row: drawn, sorted by and searched, unless the fields below say otherwise. */
  text?: (row: Row) => ColumnText;
  /** Draws a row in another way than as text. */
  cell?: (row: Row) => ReactNode;
  /** What the rows are sorted by where it isn't the text. With neither, the header can't be pressed. */
  value?: (row: Row) => string | number;
  /** A share of the table, 1 if missing, or a fixed width such as "0 0 3rem". */
  width?: number | string;
  /** How far from the left edge the column stays when the table is scrolled sideways. */
  stayAt?: string;
}

/** Where a cell of the column stands. */
export const placeOfCell = <Row>({ width = 1, stayAt }: ResultColumn<Row>) => ({
  className: stayAt && 'result-stays',
  style: { flex: width, left: stayAt },
});

export const isSortable = <Row>({ text, value }: ResultColumn<Row>): boolean => !!(text || value);

/** A function that gives what the rows are sorted by. */
export function sortValueOf<Row>({ text, value }: ResultColumn<Row>) {
  if (value || !text) return value;
  return (row: Row): string => {
    const shown = text(row);
    return typeof shown === 'string' ? shown : shown[0];
  };
}

/** A function that tells whether a row holds these words in any of its texts. */
export function searchFor<Row>(columns: ResultColumn<Row>[], words: string) {
  const sought = words.trim().toLowerCase();
  const texts = columns.flatMap(({ text }) => text ?? []);
  const holds = (text: string) => text.toLowerCase().includes(sought);
  return (row: Row): boolean =>
    texts.some((textOf) => {
      const shown = textOf(row);
      return typeof shown === 'string' ? holds(shown) : shown.some(holds);
    });
}
