const NEIGHBOURS = 5;

/** The page numbers a pager shows between the first and the last page: five around the current one. */
export function pagesAround(current: number, count: number): number[] {
  const last = Math.max(2, count - NEIGHBOURS);
  const first = Math.min(Math.max(2, current - 2), last);
  const length = Math.max(0, Math.min(NEIGHBOURS, count - first));
  return Array.from({ length }, (_, at) => first + at);
}
