/** `frame` with the others of `more`, each behind the one that it follows there. */
function insertOthers(frame: unknown[], more: unknown[]): unknown[] {
  const known = new Set(frame);
  const followers = new Map<unknown, unknown[]>();
  let last: unknown;
  for (const id of more) {
    if (known.has(id)) last = id;
    else followers.set(last, [...(followers.get(last) ?? []), id]);
  }
  return [undefined, ...frame].flatMap((id) => [id, ...(followers.get(id) ?? [])]).slice(1);
}

/** The ids that either side has made of `base`, in the order of the one that has arranged them anew. */
export function mergeOrder(base: unknown[], own: unknown[], theirs: unknown[]): unknown[] {
  const [before, there] = [new Set(base), new Set(theirs)];
  const common = theirs.filter((id) => before.has(id));
  const isArranged = base.filter((id) => there.has(id)).some((id, i) => id !== common[i]);
  return isArranged ? insertOthers(theirs, own) : insertOthers(own, theirs);
}
