import { useMemo, useState } from 'react';

const drafts = new WeakMap<object, unknown>();

/**
 * What the user makes of a stored result before he confirms it. It is there again when he comes back to the step,
 * and gone as soon as another result takes the place of `source`.
 */
export function useUnconfirmed<Draft>(
  source: object | undefined,
  start: () => Draft,
): [Draft, (next: Draft) => void] {
  const [edited, setEdited] = useState<{ source: object; draft: Draft }>();
  const kept = edited?.source === source ? edited : undefined;
  // biome-ignore lint/correctness/useExhaustiveDependencies: what it starts with depends on the source alone
  const draft = useMemo(
    () => kept?.draft ?? ((source && drafts.get(source)) as Draft | undefined) ?? start(),
    [kept, source],
  );
  const set = (next: Draft) => {
    if (!source) return;
    drafts.set(source, next);
    setEdited({ source, draft: next });
  };
  return [draft, set];
}
