import { useEffect, useRef } from 'react';
import { EventBus } from './EventBus';
import type { AppEvents } from './events';

/** Answers an event while the component is on show, always with its latest `handler`. */
export function useEvent<Name extends keyof AppEvents>(
  name: Name,
  handler: (...args: AppEvents[Name]) => void,
): void {
  const latest = useRef(handler);
  latest.current = handler;
  useEffect(() => {
    const answer = (...args: AppEvents[Name]) => latest.current(...args);
    EventBus.on(name, answer);
    return () => EventBus.off(name, answer);
  }, [name]);
}
