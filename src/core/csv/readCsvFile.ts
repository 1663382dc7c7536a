import { CsvParser } from './CsvParser';

export const CSV_ENCODINGS = ['UTF-8', 'EUC-KR', 'CP949', 'UTF-16', 'ISO-8859-1'] as const;
export type CsvEncoding = (typeof CSV_ENCODINGS)[number];

/** Small enough that the page never stands still while one is read. */
const PIECE_BYTES = 512 * 1024;
/** Decoding is twice as fast in texts that the browser can put aside cheaply. */
const TEXT_BYTES = 64 * 1024;

export interface CsvPiece {
  rows: string[][];
  /** How far into the file the rows reach. */
  bytesRead: number;
}

/** What the decoder calls it. Its EUC-KR has all letters of CP949. */
async function decoderName(file: Blob, encoding: CsvEncoding): Promise<string> {
  if (encoding === 'CP949') return 'euc-kr';
  if (encoding !== 'UTF-16') return encoding;
  const [first, second] = new Uint8Array(await file.slice(0, 2).arrayBuffer());
  return first === 0xfe && second === 0xff ? 'utf-16be' : 'utf-16le';
}

/**
 * The rows of a file of any size, a piece at a time: whoever leaves the loop reads no further. With `isStrict` a
 * text that doesn't fit the encoding is refused.
 */
export async function* readCsvFile(
  file: Blob,
  encoding: CsvEncoding = 'UTF-8',
  { isStrict = false } = {},
): AsyncGenerator<CsvPiece, void> {
  const decoder = new TextDecoder(await decoderName(file, encoding), { fatal: isStrict });
  const parser = new CsvParser();
  const fetchPiece = (start: number) => {
    const piece = file.slice(start, start + PIECE_BYTES).arrayBuffer();
    // Who reads no further doesn't hear that the next piece is out of reach.
    piece.catch(() => {});
    return piece;
  };
  let next = fetchPiece(0);
  for (let start = 0; start < file.size; start += PIECE_BYTES) {
    const bytes = new Uint8Array(await next);
    next = fetchPiece(start + PIECE_BYTES);
    const rows: string[][] = [];
    for (let at = 0; at < bytes.length; at += TEXT_BYTES) {
      rows.push(...parser.read(decoder.decode(bytes.subarray(at, at + TEXT_BYTES), { stream: true })));
    }
    yield { rows, bytesRead: start + bytes.length };
  }
  yield { rows: parser.read(decoder.decode()).concat(parser.end()), bytesRead: file.size };
}
