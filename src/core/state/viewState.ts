import { useSyncExternalStore } from 'react';

/** A value of the moment that no model holds and no other folder asks for. */
export interface ViewState<Value> {
  get: () => Value;
  set: (next: Value) => void;
  subscribe: (listener: () => void) => () => void;
}

export function createViewState<Value>(initial: Value): ViewState<Value> {
  let value = initial;
  const listeners = new Set<() => void>();
  return {
    get: () => value,
    set(next) {
      if (Object.is(value, next)) return;
      value = next;
      for (const listener of [...listeners]) listener();
    },
    subscribe(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}

/** Follows a part of the value; `select` must give the same part as long as nothing changed. */
export const useViewState = <Value, Part>(state: ViewState<Value>, select: (value: Value) => Part): Part =>
  useSyncExternalStore(state.subscribe, () => select(state.get()));
