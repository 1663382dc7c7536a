import { EDGE_VIEW_FIELDS, NODE_VIEW_FIELDS } from '@/core/storage/lightenModel';
import type { ModelRecord } from '@/model/records/model';

export function isEqual(a: unknown, b: unknown, ignored?: string[]): boolean {
  if (Object.is(a, b)) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false;
  if (Array.isArray(a) && Array.isArray(b)) {
    return a.length === b.length && a.every((item, index) => isEqual(item, b[index], ignored));
  }
  if (Array.isArray(a) !== Array.isArray(b)) return false;
  const left = a as Record<string, unknown>;
  const right = b as Record<string, unknown>;
  const isSame = (name: string) => ignored?.includes(name) || isEqual(left[name], right[name]);
  // Whole models are compared here, so no list of fields is made for each record.
  for (const name in left) if (!isSame(name)) return false;
  for (const name in right) if (!Object.hasOwn(left, name) && !isSame(name)) return false;
  return true;
}

/**
 * Fields in which nobody's work lies: what the canvas measures and marks, how the model is looked at, and when something
 * was written.
 */
const IGNORED: Partial<Record<keyof ModelRecord, string[]>> = {
  nodes: NODE_VIEW_FIELDS,
  edges: EDGE_VIEW_FIELDS,
  modelConfig: ['lastModified', 'diagramMode', 'autoAdjustEdges'],
};

const WORK = [
  'modelName',
  'modelDescription',
  'projectNm',
  'nodes',
  'edges',
  'attrs',
  'exclusiveGroups',
  'subtypeGroups',
  'modelConfig',
] as const;

/** Whether two records of a model hold the same nodes, lines, attributes, groups and settings. */
export const isSameWork = (a: ModelRecord, b: ModelRecord): boolean =>
  WORK.every((part) => isEqual(a[part], b[part], IGNORED[part]));
