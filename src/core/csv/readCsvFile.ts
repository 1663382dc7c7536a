import { breathe } from '@/core/support/breathe';
import { UserError } from '@/core/support/UserError';
import { CsvParser } from './CsvParser';
import { separatorOf } from './separatorOf';
import { Utf8Decoder } from './Utf8Decoder';

export const CSV_ENCODINGS = ['UTF-8', 'EUC-KR', 'CP949', 'UTF-16', 'ISO-8859-1'] as const;
export type CsvEncoding = (typeof CSV_ENCODINGS)[number];

/** So much is read at a time, always into the same memory: fresh memory costs more than the reading. */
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

/** The name by which `TextDecoder` knows the encoding. Its EUC-KR has all letters of CP949. */
async function decoderName(file: Blob, encoding: CsvEncoding): Promise<string> {
  if (encoding === 'CP949') return 'euc-kr';
  if (encoding !== 'UTF-16') return encoding;
  const [first, second] = new Uint8Array(await file.slice(0, 2).arrayBuffer().catch(refuseGone));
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
  const decoder =
    encoding === 'UTF-8' && !isStrict
      ? new Utf8Decoder()
      : new TextDecoder(await decoderName(file, encoding), { fatal: isStrict });
  let parser: CsvParser | undefined;
  const reader = file.stream().getReader({ mode: 'byob' });
  let memory = new ArrayBuffer(PIECE_BYTES);
  let bytesRead = 0;
  try {
    for (;;) {
      const { value: bytes, done } = await reader.read(new Uint8Array(memory)).catch(refuseGone);
      if (done) break;
      // A cell may be so long that nobody gets a row for a while.
      await breathe();
      memory = bytes.buffer;
      bytesRead += bytes.length;
      const text = decoder.decode(bytes, { stream: true });
      parser ??= new CsvParser(separatorOf(text, bytesRead >= file.size));
      yield { rows: parser.read(text), bytesRead, isGarbled: text.includes(UNREADABLE) };
    }
  } finally {
    // Whoever has stopped reading need not hear that the rest of the file can't be read.
    reader.cancel().catch(() => {});
  }
  parser ??= new CsvParser();
  const rest = decoder.decode();
  const rows = parser.read(rest).concat(parser.end());
  yield { rows, bytesRead: file.size, isGarbled: rest.includes(UNREADABLE) };
}
