import { isRecord } from '@/core/support/nested';
import { UserError } from '@/core/support/UserError';

/**
 * The list or record in a reply, whatever the language model says around it. What is in there is still unchecked.
 * Throws when there is none.
 */
export function readReplyJson(reply: string, kind: 'list'): unknown[];
export function readReplyJson(reply: string, kind: 'record'): Record<string, unknown>;
export function readReplyJson(reply: string, kind: 'list' | 'record'): unknown {
  const [open, close] = kind === 'list' ? '[]' : '{}';
  try {
    const value: unknown = JSON.parse(reply.slice(reply.indexOf(open), reply.lastIndexOf(close) + 1));
    if (kind === 'list' ? Array.isArray(value) : isRecord(value)) return value;
  } catch {
    // Told below, as with everything else that is no answer.
  }
  throw new UserError('언어 모델의 응답을 읽을 수 없습니다.');
}
