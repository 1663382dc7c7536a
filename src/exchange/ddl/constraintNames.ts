import { cutToBytes } from '@/model/sql/writeSql';

/**
 * Gives each constraint of a script a name of its own, of letters, digits and "_" and within `maxBytes`: from the
 * second on, equal names are counted.
 */
export function constraintNamer(maxBytes: number): (name: string) => string {
  const taken = new Set<string>();
  const lastNumbers = new Map<string, number>();
  return (name) => {
    const plain = cutToBytes(name.replace(/[^\p{L}\d_]/gu, '_'), maxBytes);
    const group = plain.toUpperCase();
    let number = lastNumbers.get(group) ?? 0;
    let unique: string;
    do {
      number += 1;
      const ending = number > 1 ? `_${number}` : '';
      unique = cutToBytes(plain, maxBytes - ending.length) + ending;
    } while (taken.has(unique.toUpperCase()));
    lastNumbers.set(group, number);
    taken.add(unique.toUpperCase());
    return unique;
  };
}
