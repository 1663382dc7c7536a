import { UserError } from '@/core/support/UserError';

const [QUOTE, LINE_FEED, RETURN] = [0x22, 0x0a, 0x0d];

const countBreaks = (text: string): number => text.match(/\r\n?|\n/g)?.length ?? 0;

/**
 * Reads a CSV text that comes in pieces, however it was cut. Empty lines are left out. Quotes count only where a
 * cell begins: elsewhere they are part of the text.
 */
export class CsvParser {
  private row: string[] = [];
  /** What has come of the present cell. */
  private cell = '';
  /** "closing": a quote inside a quoted cell ends it, unless another one follows. */
  private place: 'start' | 'plain' | 'quoted' | 'closing' = 'start';
  private isAfterReturn = false;
  private line = 1;
  private readonly separator: number;

  constructor(separator = ',') {
    this.separator = separator.charCodeAt(0);
  }

  /** The rows that end in this piece. */
  read(text: string): string[][] {
    const rows: string[][] = [];
    const { separator } = this;
    if (!text) return rows;
    let at = this.isAfterReturn && text.charCodeAt(0) === LINE_FEED ? 1 : 0;
    this.isAfterReturn = false;
    while (at < text.length) {
      if (this.place !== 'plain') {
        at = this.place === 'quoted' ? this.readQuoted(text, at) : this.readMark(text, at);
        continue;
      }
      let end = at;
      let code = 0;
      for (; end < text.length; end++) {
        code = text.charCodeAt(end);
        if (code === separator || code === LINE_FEED || code === RETURN) break;
      }
      this.cell += text.slice(at, end);
      if (end === text.length) break;
      this.endCell();
      at = end + 1;
      if (code === separator) continue;
      this.endRow(rows);
      if (code !== RETURN) continue;
      if (at === text.length) this.isAfterReturn = true;
      else if (text.charCodeAt(at) === LINE_FEED) at++;
    }
    return rows;
  }

  /** The last row, when no line end followed it. Fails with a message for the user when a quoted cell has no end. */
  end(): string[][] {
    if (this.place === 'quoted') {
      throw new UserError(`${this.line}번째 줄에서 시작한 따옴표가 닫히지 않았습니다.`);
    }
    const rows: string[][] = [];
    if (this.place === 'start' && this.row.length === 0) return rows;
    this.endCell();
    this.endRow(rows);
    return rows;
  }

  private readQuoted(text: string, start: number): number {
    const quote = text.indexOf('"', start);
    if (quote < 0) {
      this.cell += text.slice(start);
      return text.length;
    }
    this.cell += text.slice(start, quote);
    this.place = 'closing';
    return quote + 1;
  }

  /** Where a cell begins or may end, a quote has a meaning. */
  private readMark(text: string, at: number): number {
    const isQuote = text.charCodeAt(at) === QUOTE;
    if (this.place === 'closing') {
      if (isQuote) this.cell += '"';
      else this.line += countBreaks(this.cell);
    }
    this.place = isQuote ? 'quoted' : 'plain';
    return isQuote ? at + 1 : at;
  }

  private endCell(): void {
    this.row.push(this.cell);
    this.cell = '';
    this.place = 'start';
  }

  private endRow(rows: string[][]): void {
    this.line++;
    if (this.row.length > 1 || this.row[0] !== '') rows.push(this.row);
    this.row = [];
  }
}
