import { useState } from 'react';

/** A state that belongs to `owner`, such as a choice among its rows: with another owner it starts anew. */
export function useStateFor<Value>(owner: unknown, initial: Value): [Value, (next: Value) => void] {
  const [kept, setKept] = useState({ owner, value: initial });
  const value = Object.is(kept.owner, owner) ? kept.value : initial;
  return [value, (next) => setKept({ owner, value: next })];
}
