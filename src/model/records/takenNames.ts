interface Named {
  id: string;
  name: string;
}

/**
 * Of the new names for some of `items`, the ids of those that can't have theirs: another one bears it, or gets it
 * first. Names may be exchanged. Who has to keep an old name may cost the next one its new name.
 */
export function takenNames(items: Named[], wanted: ReadonlyMap<string, string>): Set<string> {
  const refused = new Set<string>();
  const newNameOf = ({ id, name }: Named) => {
    const next = refused.has(id) ? undefined : wanted.get(id);
    return next === name ? undefined : next;
  };
  for (let count = -1; count < refused.size; ) {
    count = refused.size;
    const taken = new Set(items.filter((item) => newNameOf(item) === undefined).map(({ name }) => name));
    for (const item of items) {
      const name = newNameOf(item);
      if (!name) continue;
      if (taken.has(name)) refused.add(item.id);
      taken.add(name);
    }
  }
  return refused;
}
