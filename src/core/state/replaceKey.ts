/**
 * `value` with another key of a model wherever it stands: alone, or first in a text that tells rows apart, as in
 * `["key","entity"]`. Whatever doesn't hold it stays the same object.
 */
export function replaceKey<Value>(value: Value, from: string, to: string): Value {
  const opening = JSON.stringify([from]).slice(0, -1);

  function replaceIn(part: unknown): unknown {
    if (typeof part === 'string') {
      if (part === from) return to;
      return part.startsWith(opening) ? JSON.stringify([to]).slice(0, -1) + part.slice(opening.length) : part;
    }
    if (typeof part !== 'object' || part === null) return part;
    const isPlain = Array.isArray(part) || Object.getPrototypeOf(part) === Object.prototype;
    return isPlain ? replaceInFields(part as Record<string, unknown>) : part;
  }

  /** There may be a million fields, and nearly all stay: nothing is made before one changes. */
  function replaceInFields(fields: Record<string, unknown>): Record<string, unknown> {
    let changed: Record<string, unknown> | undefined;
    for (const name in fields) {
      const next = replaceIn(fields[name]);
      if (next === fields[name]) continue;
      changed ??= (Array.isArray(fields) ? [...fields] : { ...fields }) as Record<string, unknown>;
      changed[name] = next;
    }
    return changed ? Object.freeze(changed) : fields;
  }

  return replaceIn(value) as Value;
}
