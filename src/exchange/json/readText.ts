import { giveWay } from '@/core/support/breathe';

/** Marks at the beginning of a file that say how it is written. */
const MARKS: [encoding: string, bytes: number[]][] = [
  ['utf-16le', [0xff, 0xfe]],
  ['utf-16be', [0xfe, 0xff]],
];

/**
 * The text of a file in the form in which the program compares names: some systems write 한 in three parts, and
 * some editors save Korean in their own old way. Fails for a file that is no text; with `isLenient` it comes with
 * marks for what can't be read.
 */
export async function readText(file: Blob, { isLenient = false } = {}): Promise<string> {
  const text = decode(new Uint8Array(await file.arrayBuffer()), isLenient);
  // With a long text each of both takes a moment.
  await giveWay();
  return text.normalize('NFC');
}

function decode(bytes: Uint8Array, isLenient: boolean): string {
  const marked = MARKS.find(([, mark]) => mark.every((byte, i) => bytes[i] === byte))?.[0];
  const encodings = marked ? [marked] : ['utf-8', 'euc-kr'];
  for (const encoding of encodings) {
    try {
      return new TextDecoder(encoding, { fatal: true }).decode(bytes);
    } catch (error) {
      if (!isLenient && encoding === encodings.at(-1)) throw error;
    }
  }
  const readings = encodings.map((encoding) => new TextDecoder(encoding).decode(bytes));
  return readings.reduce((best, other) => (countUnread(other) < countUnread(best) ? other : best));
}

const countUnread = (text: string): number => text.split('\uFFFD').length;
