import { breathe } from '@/core/support/breathe';
import { logWarn } from '@/core/support/logging';
import { UserError } from '@/core/support/UserError';
import type { Failure, Tasks } from './worker';

type Result<Name extends keyof Tasks> = Awaited<ReturnType<Tasks[Name]>>;

/**
 * Runs a task beside the page, which goes on meanwhile. It ends at once when it is called off. Tasks are plain functions
 * that get and give what can be copied: tests call them directly.
 */
export async function inWorker<Name extends keyof Tasks>(
  name: Name,
  args: Parameters<Tasks[Name]>,
  signal?: AbortSignal,
): Promise<Result<Name>> {
  signal?.throwIfAborted();
  const worker = new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' });
  try {
    const result = await new Promise<Result<Name>>((resolve, reject) => {
      signal?.addEventListener('abort', () => reject(signal.reason));
      worker.onmessage = ({ data }) =>
        'failure' in data ? reject(errorOf(name, data.failure)) : resolve(data.result);
      worker.onerror = ({ message }) => reject(new Error(message || 'The worker did not start'));
      worker.onmessageerror = () => reject(new Error('The answer of the worker is not readable'));
      worker.postMessage({ name, args });
    });
    // To unpack a large result takes a moment, and whoever goes on with it needs another.
    await breathe(signal);
    return result;
  } finally {
    worker.terminate();
  }
}

function errorOf(name: string, { message, isForUser, cause }: Failure): Error {
  if (cause) logWarn(`[Worker] ${name}:`, cause);
  return isForUser ? new UserError(message) : new Error(message);
}
