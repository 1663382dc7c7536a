const PAUSE_MS = 200;

/** Calls `act` no more often than the eye can follow; what comes in between is left out. */
export function sparingly<Args extends unknown[]>(act: (...args: Args) => void): (...args: Args) => void {
  let next = 0;
  return (...args) => {
    if (performance.now() < next) return;
    act(...args);
    next = performance.now() + PAUSE_MS;
  };
}
