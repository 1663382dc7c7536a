/** The text of a cell as the file has it; nothing when its row is too short. */
export type Cell = string | undefined;

export const isNull = (cell: Cell): cell is undefined | '' => !cell;

/** White space and nothing else. */
export const isBlank = (cell: Cell): boolean => !!cell && !/\S/.test(cell);

/** "1,234" and "-12,345,678.9", but not "1,2". */
const GROUPS_OF_THREE = /^\s*[+-]?\d{1,3}(?:,\d{3})+(?!\d)/;

/** The number that a text begins with, as 12 in "12원"; NaN without one. */
export function parseLeadingNumber(text: Cell): number {
  if (!text) return Number.NaN;
  const groups = text.includes(',') && GROUPS_OF_THREE.exec(text)?.[0];
  return Number.parseFloat(groups ? groups.replaceAll(',', '') + text.slice(groups.length) : text);
}
