import { useCallback, useEffect, useRef, useState } from 'react';
import { isSessionExpired, tellFailure } from '@/account/session/serverFailure';

interface Held<Value> {
  key?: string;
  value?: Value;
  isLoading?: boolean;
  hasFailed?: boolean;
}

/** What stands in a list without rows: `text` only if that is the server's answer. */
export function emptyTextOf(
  { isLoading, hasFailed }: Pick<Held<unknown>, 'isLoading' | 'hasFailed'>,
  text: string,
) {
  if (isLoading) return '로딩 중...';
  return hasFailed ? '목록을 불러오지 못했습니다.' : text;
}

/**
 * What the server answers to the choice of the moment, of which `key` is the name; without one nothing is asked.
 * Answers to an earlier choice are dropped. The service that `ask` calls has logged its failure.
 */
export function useAnswer<Value>(key: string | undefined, ask: () => Promise<Value>) {
  const [held, setHeld] = useState<Held<Value>>({});
  const latest = useRef({ key, ask });
  latest.current = { key, ask };
  const turn = useRef(0);

  const reload = useCallback(async () => {
    const { key, ask } = latest.current;
    turn.current += 1;
    if (key === undefined) return setHeld({});
    const own = turn.current;
    setHeld((before) => ({ ...before, isLoading: true, hasFailed: false }));
    const answer: Held<Value> = await ask().then(
      (value) => ({ value }),
      (error: unknown) => {
        if (own === turn.current && isSessionExpired(error)) tellFailure(error, '');
        return { hasFailed: true };
      },
    );
    if (own !== turn.current) return;
    // A list that can't be had again stays as it was.
    setHeld((before) => ({
      ...(answer.hasFailed && before.key === key && before),
      ...answer,
      key,
      isLoading: false,
    }));
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another choice is another question
  useEffect(() => {
    void reload();
    return () => {
      turn.current += 1;
    };
  }, [key, reload]);

  const isLatest = () => latest.current.key === key;
  const isCurrent = key !== undefined && held.key === key;
  return {
    value: isCurrent ? held.value : undefined,
    /** The last answer, though it may belong to an earlier choice. */
    lastValue: held.value,
    isLoading: key !== undefined && (!isCurrent || !!held.isLoading),
    hasFailed: isCurrent && !!held.hasFailed,
    /** Asks again, unless the choice is another one by now. */
    reload: async () => {
      if (isLatest()) await reload();
    },
    /** Changes the answer to this choice here, until the next one comes. */
    change: (update: (value: Value) => Value) =>
      setHeld((before) =>
        before.value === undefined || before.key !== key
          ? before
          : { ...before, value: update(before.value) },
      ),
  };
}
