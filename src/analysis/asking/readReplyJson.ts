import { isRecord } from '@/core/support/nested';
import { UserError } from '@/core/support/UserError';

const CLOSERS: Partial<Record<string, string>> = { '[': ']', '{': '}' };

/**
 * A value that was cut off, closed after the last whole element of its outermost list: half a record, or one with half
 * a list in it, would be taken for a whole one.
 */
function closeCutOff(reply: string, open: string): string {
  const start = reply.indexOf(open);
  const brackets = /"(?:[^"\\]|\\.)*(?:"|$)|[[\]{},]/gs;
  brackets.lastIndex = start;
  const closers: string[] = [];
  let whole = '';
  for (let found = brackets.exec(reply); start >= 0 && found; found = brackets.exec(reply)) {
    const [mark] = found;
    const closer = CLOSERS[mark];
    if (closer) closers.unshift(closer);
    else if (mark === closers[0]) closers.shift();
    if (closer || mark.startsWith('"')) continue;
    const end = mark === ',' ? found.index : brackets.lastIndex;
    // Nothing was cut off.
    if (closers.length === 0) return '';
    if (closers.length === 1 || closers.lastIndexOf(']') === 0)
      whole = reply.slice(start, end) + closers.join('');
  }
  return whole;
}

/**
 * The list or record in a reply, whatever the language model says around it. What is in there is still unchecked.
 * Throws when there is none.
 */
export function readReplyJson(reply: string, kind: 'list'): unknown[];
export function readReplyJson(reply: string, kind: 'record'): Record<string, unknown>;
export function readReplyJson(reply: string, kind: 'list' | 'record'): unknown {
  const [open, close] = kind === 'list' ? '[]' : '{}';
  // What is said around it may hold brackets, too.
  const lastCode =
    reply
      .split('```')
      .filter((_, i) => i % 2 === 1)
      .at(-1) ?? '';
  const candidates = [reply, lastCode].flatMap((text) => [
    () => text.slice(text.indexOf(open), text.lastIndexOf(close) + 1),
    () => closeCutOff(text, open),
    // Asked about one thing, some language models leave the brackets of the list out. An error is no answer.
    () => text.replace(/^[^{]*(\{(?!\s*"error").*\})[^}]*$/s, '[$1]'),
  ]);
  for (const find of candidates) {
    try {
      const value: unknown = JSON.parse(find());
      if (kind === 'list' ? Array.isArray(value) : isRecord(value)) return value;
    } catch {
      // The next way is tried; after the last one the error below tells of it.
    }
  }
  throw new UserError('언어 모델의 응답을 읽을 수 없습니다.');
}
