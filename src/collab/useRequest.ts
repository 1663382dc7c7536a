import { useRef, useState } from 'react';
import { tellUser } from '@/core/bus/tellUser';
import { logError } from '@/core/support/logging';

type Run = (request: () => Promise<unknown>, failure: string | ((error: unknown) => string)) => Promise<void>;

/** Runs one request at a time: what is pressed meanwhile is ignored. The user hears of a failure. */
export function useRequest(): [isRunning: boolean, run: Run] {
  const [isRunning, setIsRunning] = useState(false);
  const running = useRef(false);
  const run: Run = async (request, failure) => {
    if (running.current) return;
    running.current = true;
    setIsRunning(true);
    try {
      await request();
    } catch (error) {
      // Whoever asked is gone.
      if (error instanceof Error && error.name === 'AbortError') return;
      logError('[Collab]', error);
      tellUser(typeof failure === 'string' ? failure : failure(error), 'warning');
    } finally {
      running.current = false;
      setIsRunning(false);
    }
  };
  return [isRunning, run];
}
