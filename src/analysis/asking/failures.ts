import { UserError } from '@/core/support/UserError';
import type { Asked } from './askInBatches';

type Outcome = Omit<Asked<unknown, unknown>, 'unanswered'>;

/**
 * What to add to the message about an analysis when some of its requests failed. Without any answer there is
 * no result to tell of: then it throws, with `text` in front of the reason.
 */
export function describeFailures(
  { answers, failures, batchCount, failedCount, unsentCount }: Outcome,
  text: string,
): string {
  if (failures.length === 0) return '';
  if (answers.size === 0) throw new UserError(`${text} ${failures[0]}`);
  const unsent = unsentCount > 0 ? ` 나머지 ${unsentCount}개는 보내지 않았습니다.` : '';
  return `요청 ${batchCount}개 중 ${failedCount}개 실패: ${failures[0]}${unsent}`;
}
