/**
 * `value` with another key of a model wherever it stands: alone, or first in a text that tells rows apart, as in
 * `["key","entity"]`. Whatever doesn't hold it stays the same object.
 */
export function replaceKey<Value>(value: Value, from: string, to: string): Value {
  const opening = JSON.stringify([from]).slice(0, -1);
  const replaceIn = (part: unknown): unknown => {
    if (part === from) return to;
    if (typeof part === 'string') {
      return part.startsWith(opening) ? JSON.stringify([to]).slice(0, -1) + part.slice(opening.length) : part;
    }
    if (Array.isArray(part)) {
      const next = part.map(replaceIn);
      return next.some((each, i) => each !== part[i]) ? Object.freeze(next) : part;
    }
    if (typeof part !== 'object' || part === null || Object.getPrototypeOf(part) !== Object.prototype)
      return part;
    const fields = Object.entries(part);
    const next = fields.map(([name, field]) => [name, replaceIn(field)]);
    return next.some(([, field], i) => field !== fields[i][1])
      ? Object.freeze(Object.fromEntries(next))
      : part;
  };
  return replaceIn(value) as Value;
}
