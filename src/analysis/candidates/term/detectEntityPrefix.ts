/** How many of an entity's columns must begin with a prefix to make it one. */
const LEAST_SHARE = 0.8;

/** What nearly all columns of an entity begin with, such as "CUST_", written as in the first of them. */
export function detectEntityPrefix(physicalNames: string[]): string | null {
  const names = physicalNames.filter(Boolean);
  if (names.filter((name) => name.includes('_')).length < 2) return null;
  const found = new Map<string, { prefix: string; count: number }>();
  for (const name of names) {
    const prefix = name.slice(0, name.indexOf('_') + 1);
    if (prefix.length < 2) continue;
    const known = found.get(prefix.toLowerCase());
    if (known) known.count++;
    else found.set(prefix.toLowerCase(), { prefix, count: 1 });
  }
  const most = Math.max(0, ...[...found.values()].map(({ count }) => count));
  const winner = [...found.values()].find(({ count }) => count === most);
  return winner && most / names.length >= LEAST_SHARE ? winner.prefix : null;
}
