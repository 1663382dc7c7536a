import type { DiagramEdge } from '@/model/records/edges';

/**
 * What is left of `found` when each pair counts once, whichever end comes first, and none that a line joins. Entities
 * are told by their positions in `ids`; numbers stand for the pairs, since a big model has very many.
 */
export function unjoinedPairs(
  ids: string[],
  edges: DiagramEdge[],
  found: Iterable<[number, number]>,
): [number, number][] {
  const positions = new Map(ids.map((id, position) => [id, position]));
  const pairOf = (a: number, b: number) => Math.min(a, b) * ids.length + Math.max(a, b);
  const joined = new Set(
    edges.map(({ source, target }) => pairOf(positions.get(source) ?? -1, positions.get(target) ?? -1)),
  );
  const pairs = new Set<number>();
  for (const [a, b] of found) {
    const pair = pairOf(a, b);
    if (a !== b && !joined.has(pair)) pairs.add(pair);
  }
  return [...pairs].sort((a, b) => a - b).map((pair) => [Math.floor(pair / ids.length), pair % ids.length]);
}
