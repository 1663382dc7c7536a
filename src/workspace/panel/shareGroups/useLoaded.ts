import { useEffect, useState } from 'react';
import { isAbandoned } from '@/account/session/serverFailure';
import { logError } from '@/core/support/logging';
import { messageFor } from '@/core/support/UserError';

interface Answer<Row> {
  rows?: Row[];
  error?: string;
  /** The refresh for which these rows were asked. */
  round: number;
}

/**
 * The rows below a branch: asked for when it opens, and again with each new `round`. After a failure the next opening
 * asks again.
 */
export function useLoaded<Row>(isOpen: boolean, round: number, load: () => Promise<Row[]>): Answer<Row> {
  const [answer, setAnswer] = useState<Answer<Row>>({ round: -1 });
  // biome-ignore lint/correctness/useExhaustiveDependencies: a branch asks when it opens, not when it is drawn
  useEffect(() => {
    if (!isOpen || (answer.rows && answer.round === round)) return;
    let isWanted = true;
    if (answer.error) setAnswer({ round: -1 });
    load().then(
      (rows) => isWanted && setAnswer({ rows, round }),
      (error: unknown) => {
        if (!isWanted || isAbandoned(error)) return;
        logError('[ShareGroups]', error);
        setAnswer({ error: messageFor(error, '목록을 불러오지 못했습니다.'), round });
      },
    );
    return () => {
      isWanted = false;
    };
  }, [isOpen, round]);
  return answer;
}
