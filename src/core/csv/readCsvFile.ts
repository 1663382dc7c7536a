import { breathe } from '@/core/support/breathe';
import { UserError } from '@/core/support/UserError';
import { CsvParser } from './CsvParser';
import { separatorOf } from './separatorOf';
import { Utf8Decoder } from './Utf8Decoder';

export const CSV_ENCODINGS = ['UTF-8', 'EUC-KR', 'CP949', 'UTF-16', 'ISO-8859-1'] as const;
export type CsvEncoding = (typeof CSV_ENCODINGS)[number];

/** So much becomes rows at a time, however much the browser reads. */
const PIECE_BYTES = 64 * 1024;

export interface CsvPiece {
  rows: string[][];
  /** How far into the file the rows reach. */
  bytesRead: number;
  /** Some bytes of this piece don't fit the encoding. */
  isGarbled: boolean;
}

const UNREADABLE = '\uFFFD';

/** The file was changed, moved or deleted after it was chosen. */
export class FileGoneError extends UserError {
  constructor() {
    super('파일을 읽을 수 없습니다. 파일이 변경되었거나 삭제되었습니다. 다시 선택해주세요.');
  }
}

const refuseGone = (): never => {
  throw new FileGoneError();
};

/** The encoding of a file: its own mark tells it, or else the user. */
export async function encodingOf(file: Blob, chosen: CsvEncoding): Promise<CsvEncoding> {
  const [first, second, third] = new Uint8Array(await file.slice(0, 3).arrayBuffer().catch(refuseGone));
  if (first === 0xef && second === 0xbb && third === 0xbf) return 'UTF-8';
  return (first === 0xfe && second === 0xff) || (first === 0xff && second === 0xfe) ? 'UTF-16' : chosen;
}

/** The name by which `TextDecoder` knows the encoding. Its EUC-KR has all letters of CP949. */
async function decoderName(file: Blob, encoding: CsvEncoding): Promise<string> {
  if (encoding === 'CP949') return 'euc-kr';
  if (encoding !== 'UTF-16') return encoding;
  const [first, second] = new Uint8Array(await file.slice(0, 2).arrayBuffer().catch(refuseGone));
  return first === 0xfe && second === 0xff ? 'utf-16be' : 'utf-16le';
}

/**
 * The bytes of a file in pieces. Memory of one's own would make them faster, but one such reader in some thousand waits
 * for its first bytes forever.
 */
async function* readPieces(file: Blob): AsyncGenerator<Uint8Array, void> {
  const reader = file.stream().getReader();
  try {
    for (;;) {
      const { value: bytes, done } = await reader.read().catch(refuseGone);
      if (done) return;
      for (let at = 0; at < bytes.length; at += PIECE_BYTES) yield bytes.subarray(at, at + PIECE_BYTES);
    }
  } finally {
    // Whoever has stopped reading need not hear that the rest of the file can't be read.
    reader.cancel().catch(() => {});
  }
}

/**
 * The rows of a file of any size, a piece at a time: whoever leaves the loop reads no further. With `isStrict` a
 * text whose first piece doesn't fit the encoding is refused.
 */
export async function* readCsvFile(
  file: Blob,
  encoding: CsvEncoding = 'UTF-8',
  { isStrict = false } = {},
): AsyncGenerator<CsvPiece, void> {
  const name = await decoderName(file, encoding);
  const decoder = encoding === 'UTF-8' ? new Utf8Decoder() : new TextDecoder(name);
  let parser: CsvParser | undefined;
  let bytesRead = 0;
  for await (const bytes of readPieces(file)) {
    // A cell may be so long that nobody gets a row for a while.
    await breathe();
    if (isStrict && bytesRead === 0) {
      new TextDecoder(name, { fatal: true }).decode(bytes, { stream: bytes.length < file.size });
    }
    bytesRead += bytes.length;
    const text = decoder.decode(bytes, { stream: true });
    parser ??= new CsvParser(separatorOf(text, bytesRead >= file.size));
    yield { rows: parser.read(text), bytesRead, isGarbled: text.includes(UNREADABLE) };
  }
  parser ??= new CsvParser();
  const rest = decoder.decode();
  const rows = parser.read(rest).concat(parser.end());
  yield { rows, bytesRead: file.size, isGarbled: rest.includes(UNREADABLE) };
}
