import { textIn } from './leftOutRows';
import type { SheetRow } from './sheets';

const YES = /^(?:yes|예|true|pk|[yov1ㅇ○◯●✓✔√])$/i;
const NO = /^(?:no?|아니[오요]|false|0|[x×✗✕-]?)$/i;

const MANDATORY = /^(?:nn|not ?null|필수)$/i;
const OPTIONAL = /^(?:null|선택)$/i;

/** The words that people write in place of a tick: what they mean depends on the column. */
const WORDS: Record<string, [yes: RegExp, no: RegExp]> = {
  // "PK/FK" is both. The columns of a key are also numbered: 1, 2 or PK1, PK2.
  PK: [/^(?:0*[1-9]\d*|(?=.*PK)(?:[PF]K\d*[\s/,+&()]*)+)$/i, /^FK\d*$/i],
  'Not Null': [MANDATORY, OPTIONAL],
  'Null 허용': [OPTIONAL, MANDATORY],
};

/** People tick a column in many ways. Nothing for a mark that is neither a yes nor a no. */
export function readTick(mark: string, column = ''): boolean | undefined {
  const [yes, no] = WORDS[column] ?? [];
  if (YES.test(mark) || yes?.test(mark)) return true;
  return NO.test(mark) || no?.test(mark) ? false : undefined;
}

export const isYes = (row: SheetRow, column: string): boolean => !!readTick(textIn(row, column), column);
