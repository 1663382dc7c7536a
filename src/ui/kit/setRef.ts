import type { Ref } from 'react';

/** Hands `element` to a reference of either kind: for a control that also needs the element itself. */
export function setRef<T>(ref: Ref<T> | undefined, element: T | null): void {
  if (typeof ref === 'function') ref(element);
  else if (ref) ref.current = element;
}
