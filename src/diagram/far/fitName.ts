import { emsOf } from '@/model/layout/boxSize';
import type { Size } from '@/model/records/nodes';

interface BrokenName {
  lines: string[];
  /** The width of its longest line, in units of the font size. */
  ems: number;
}

export const LINE_HEIGHT = 1.2;
const MOST_LINES = 4;

/** Where a name may be broken: foreign words stay whole, and most Korean ones have two syllables. */
const piecesOf = (name: string): string[] =>
  name.match(/[\w.]+?(?:_|(?![\w.]))|\(?[가-힣]{1,2}\)?|[^\w.]/gu) ?? [];

function fillLines(pieces: string[], most: number): string[] {
  const lines = [''];
  for (const piece of pieces) {
    const line = lines[lines.length - 1] + piece;
    if (emsOf(line.trimEnd()) <= most) lines[lines.length - 1] = line;
    else lines.push(piece);
  }
  return lines.map((line) => line.trim()).filter((line) => line !== '');
}

/** `count` lines at most, as narrow as they can be. */
function breakInto(count: number, name: string): BrokenName {
  const pieces = piecesOf(name);
  let most = emsOf(name) / count;
  let lines = fillLines(pieces, most);
  while (lines.length > count) {
    most += 0.3;
    lines = fillLines(pieces, most);
  }
  return { lines, ems: Math.max(...lines.map(emsOf), 1) };
}

/** A name in one line, in two, and so on: what a picture drawn in every frame need not find out anew. */
export const waysToBreak = (name: string): BrokenName[] =>
  Array.from({ length: MOST_LINES }, (_, i) => breakInto(i + 1, name));

/** The name in as few lines as give it the `wanted` size, else as large as the room allows. */
export function fitName(ways: BrokenName[], room: Size, wanted: number) {
  let best = { lines: [] as string[], fontSize: 0 };
  for (const { lines, ems } of ways) {
    const fontSize = Math.min(wanted, room.width / ems, room.height / (lines.length * LINE_HEIGHT));
    if (fontSize > best.fontSize) best = { lines, fontSize };
    if (fontSize === wanted) break;
  }
  return best;
}
