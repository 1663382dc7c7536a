import { useCallback } from 'react';

const COLORS = [
  'indigo-600',
  'emerald-500',
  'cyan-500',
  'blue-600',
  'teal-500',
  'fuchsia-500',
  'pink-500',
  'rose-500',
  'red-500',
  'amber-500',
  'violet-500',
  'purple-500',
];

export function classesByName(prefix: string, name: string): string {
  let sum = 0;
  for (let i = 0; i < name.length; i++) sum += name.charCodeAt(i);
  const color = COLORS[sum % COLORS.length];
  return `${prefix}-${color} dark:${prefix}-${color}`;
}

/** Gives a name, such as a user's, the same colour wherever it is shown. */
export function useColorByName(prefix = 'bg'): (name: string) => string {
  return useCallback((name) => classesByName(prefix, name), [prefix]);
}
