import { UserError } from '@/core/support/UserError';

/**
 * The rows of a CSV text; empty lines are left out. Quotes count only where a cell begins: elsewhere they are part
 * of the text. Fails with a message for the user when a cell in quotes has no end.
 */
export function readCsv(text: string): string[][] {
  const rows: string[][] = [];
  let row: string[] = [];
  const cellEnd = /[,\r\n]|$/g;
  let at = 0;
  while (at < text.length || row.length > 0) {
    const quoted = text[at] === '"' ? readQuoted(text, at) : { content: '', end: at };
    cellEnd.lastIndex = quoted.end;
    const end = cellEnd.exec(text)?.index ?? text.length;
    row.push(quoted.content + text.slice(quoted.end, end));
    at = end + (text.startsWith('\r\n', end) ? 2 : 1);
    if (text[end] === ',') continue;
    if (row.length > 1 || row[0] !== '') rows.push(row);
    row = [];
  }
  return rows;
}

function readQuoted(text: string, start: number): { content: string; end: number } {
  let content = '';
  for (let at = start + 1; ; ) {
    const quote = text.indexOf('"', at);
    if (quote < 0) {
      const line = text.slice(0, start).split(/\r\n|\r|\n/).length;
      throw new UserError(`${line}번째 줄에서 시작한 따옴표가 닫히지 않았습니다.`);
    }
    content += text.slice(at, quote);
    if (text[quote + 1] !== '"') return { content, end: quote + 1 };
    content += '"';
    at = quote + 2;
  }
}
