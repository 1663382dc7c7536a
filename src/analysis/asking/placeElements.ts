/**
 * The elements of a reply in the order of what was asked. `placeOf` tells which item an element says it answers,
 * counted from 0; nothing when it doesn't say. Their own order counts only when none says so: with one left out or too
 * many, each of the others would get its neighbour's answer. Of two answers the later one counts.
 */
export function placeElements<Element>(
  elements: Element[],
  size: number,
  placeOf: (element: Element) => number | undefined,
): (Element | undefined)[] {
  const places = elements.map(placeOf);
  const isTold = places.some((place) => place !== undefined);
  return Array.from({ length: size }, (_, place) => elements[isTold ? places.lastIndexOf(place) : place]);
}
