/** What the user answers to `ask`; nothing when the turn is called off, before or while he thinks. */
export async function untilAborted<Answer>(
  ask: () => Promise<Answer>,
  signal?: AbortSignal,
): Promise<Answer | undefined> {
  if (signal?.aborted) return undefined;
  let stop = () => {};
  const aborted = new Promise<undefined>((resolve) => {
    stop = () => resolve(undefined);
    signal?.addEventListener('abort', stop);
  });
  try {
    return await Promise.race([ask(), aborted]);
  } finally {
    signal?.removeEventListener('abort', stop);
  }
}
