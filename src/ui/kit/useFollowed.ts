import { useState } from 'react';

/** Own state that takes over `value` whenever the owner passes another one. */
export function useFollowed<T>(value: T): [T, (next: T) => void] {
  const [current, setCurrent] = useState(value);
  const [last, setLast] = useState(value);
  if (!Object.is(last, value)) {
    setLast(value);
    setCurrent(value);
  }
  return [current, setCurrent];
}
