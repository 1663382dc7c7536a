import { useRef, useState } from 'react';
import { tellFailure } from '@/account/session/serverFailure';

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
      tellFailure(error, typeof failure === 'string' ? failure : failure(error));
    } finally {
      running.current = false;
      setIsRunning(false);
    }
  };
  return [isRunning, run];
}
