/** The text of a cell as the file has it; nothing when its row is too short. */
export type Cell = string | undefined;

export const isNull = (cell: Cell): cell is undefined | '' => !cell;

/** White space and nothing else. */
export const isBlank = (cell: Cell): boolean => !!cell && !/\S/.test(cell);

/** "1,234" and "-12,345,678.9", but not "1,2". */
const GROUPS_OF_THREE = /^\s*[+-]?\d{1,3}(?:,\d{3})+(?!\d)/;

function withoutGroups(text: string): string {
  const groups = text.includes(',') && GROUPS_OF_THREE.exec(text)?.[0];
  return groups ? groups.replaceAll(',', '') + text.slice(groups.length) : text;
}

/** The number that a text begins with, as 12 in "12원"; NaN without one. */
export const parseLeadingNumber = (text: Cell): number =>
  text ? Number.parseFloat(withoutGroups(text)) : Number.NaN;

/** Like `parseLeadingNumber`, for comparing: of a number with more than 15 digits, as ids have, none is lost. */
export function parseExactNumber(text: Cell): number | bigint {
  const number = parseLeadingNumber(text);
  if (!(Math.abs(number) > Number.MAX_SAFE_INTEGER)) return number;
  const digits = /^\s*[+-]?\d+(?![\d.e])/i.exec(withoutGroups(text ?? ''));
  return digits ? BigInt(digits[0]) : number;
}
