/**
 * The logs in which the browser's databases note each change. They consist of blocks, and an entry that fits into no
 * block is cut into several pieces.
 */
const BLOCK_SIZE = 32_768;
/** Checksum, length and kind of a piece. */
const HEADER_SIZE = 7;

/** The kinds of pieces: a whole entry, or its first, a middle or its last part. */
const WHOLE = 1;
const FIRST = 2;
const MIDDLE = 3;
const LAST = 4;

/** The checksum of each byte, for the polynomial 0x1EDC6F41. */
const CHECKSUMS = Uint32Array.from({ length: 256 }, (_, byte) => {
  let sum = byte;
  for (let bit = 0; bit < 8; bit += 1) sum = sum & 1 ? (sum >>> 1) ^ 0x82f63b78 : sum >>> 1;
  return sum;
});

function checksumOf(bytes: Buffer): number {
  let sum = 0xffffffff;
  for (const byte of bytes) sum = (sum >>> 8) ^ (CHECKSUMS[(sum ^ byte) & 0xff] ?? 0);
  sum = ~sum;
  // Logs hold no plain checksum, since what they store may hold some itself.
  return (((sum >>> 15) | (sum << 17)) + 0xa282ead8) >>> 0;
}

const roomInBlock = (position: number): number => BLOCK_SIZE - (position % BLOCK_SIZE);

/** The piece that begins at `start`, if there is a sound one. */
function pieceAt(log: Buffer, start: number): { kind: number; content: Buffer } | undefined {
  const room = Math.min(roomInBlock(start), log.length - start);
  if (room < HEADER_SIZE) return undefined;
  const size = HEADER_SIZE + log.readUInt16LE(start + 4);
  const kind = log.readUInt8(start + 6);
  if (kind < WHOLE || kind > LAST || size > room) return undefined;
  const isSound = checksumOf(log.subarray(start + 6, start + size)) === log.readUInt32LE(start);
  return isSound ? { kind, content: log.subarray(start + HEADER_SIZE, start + size) } : undefined;
}

/** All sound entries. Unless `isSound`, there is something else between them or after them. */
export function readLog(log: Buffer): { entries: Buffer[]; isSound: boolean } {
  const entries: Buffer[] = [];
  let pieces: Buffer[] = [];
  let isSound = true;
  for (let position = 0; position < log.length; ) {
    const room = roomInBlock(position);
    const piece = pieceAt(log, position);
    if (!piece) {
      // The end of a block may be too small for a piece.
      if (room >= HEADER_SIZE) isSound = false;
      position += room < HEADER_SIZE ? room : 1;
      continue;
    }
    const { kind, content } = piece;
    position += HEADER_SIZE + content.length;
    const isBeginning = kind === WHOLE || kind === FIRST;
    if (isBeginning !== (pieces.length === 0)) isSound = false;
    if (isBeginning) pieces = [];
    else if (pieces.length === 0) continue;
    pieces.push(content);
    if (kind === FIRST || kind === MIDDLE) continue;
    entries.push(Buffer.concat(pieces));
    pieces = [];
  }
  return { entries, isSound: isSound && pieces.length === 0 };
}

/** A log of `entries`, or what has to follow the first `position` bytes of one. */
export function writeLog(entries: Buffer[], position = 0): Buffer {
  const parts: Buffer[] = [];
  let end = position;
  const write = (part: Buffer) => {
    parts.push(part);
    end += part.length;
  };
  for (const entry of entries) {
    let written = 0;
    let isFirst = true;
    do {
      if (roomInBlock(end) < HEADER_SIZE) write(Buffer.alloc(roomInBlock(end)));
      const content = entry.subarray(written, written + roomInBlock(end) - HEADER_SIZE);
      written += content.length;
      const isLast = written === entry.length;
      const piece = Buffer.alloc(HEADER_SIZE + content.length);
      piece.writeUInt16LE(content.length, 4);
      piece.writeUInt8(isFirst ? (isLast ? WHOLE : FIRST) : isLast ? LAST : MIDDLE, 6);
      content.copy(piece, HEADER_SIZE);
      piece.writeUInt32LE(checksumOf(piece.subarray(6)), 0);
      write(piece);
      isFirst = false;
    } while (written < entry.length);
  }
  return Buffer.concat(parts);
}
