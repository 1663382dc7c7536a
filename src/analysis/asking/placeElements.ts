/**
 * The elements of a reply in the order of what was asked. `placeOf` tells which item an element says it answers,
 * counted from 0; nothing when it doesn't say. Only when none says so, they count in the order in which they come:
 * one left out or too many would give each of the others its neighbour's answer. Of two answers the later one counts.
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
