import { sizeOfNode } from '@/model/layout/boxSize';
import type { AttrGroup } from '@/model/records/attributes';
import { findAttrGroup } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { textOf } from '@/model/records/names';
import { type DiagramNode, isEntity } from '@/model/records/nodes';
import { type BuildOptions, buildModelFromDDL } from './buildModelFromDDL';
import type { ParsedDDL } from './parseDDL';
import { isSameName, type TableName } from './parseTable';

export interface AddedTables {
  /** The parts of the model that change; nothing when all tables are known. */
  patch?: Partial<ModelRecord>;
  addedCount: number;
  /** Tables that the model has already. */
  skippedCount: number;
}

/** Adds the tables that `model` does not have yet below its diagram, with the lines between them. */
export function addTables(
  model: ModelRecord,
  parsed: ParsedDDL,
  options: Pick<BuildOptions, 'commentMapping' | 'excludedFKIndexes'>,
): AddedTables {
  const schemasOf = new Map<string, string[]>();
  for (const { data } of model.nodes.filter(isEntity)) {
    const name = data.physicalName?.toUpperCase();
    if (name) schemasOf.set(name, [...(schemasOf.get(name) ?? []), textOf(data.schemaName).toUpperCase()]);
  }
  // Who names no schema can mean the same table.
  const isKnown = ({ name, schema }: TableName) =>
    schemasOf.get(name.toUpperCase())?.some((other) => !other || !schema || isSameName(other, schema));
  const tables = parsed.tables.filter((table) => !isKnown(table));
  const counts = { addedCount: tables.length, skippedCount: parsed.tables.length - tables.length };
  if (tables.length === 0) return counts;
  const added = buildModelFromDDL(
    { ...parsed, tables },
    { ...options, modelName: model.modelName, top: freeTop(model.nodes, model.attrs) },
  );
  return {
    ...counts,
    patch: {
      nodes: [...model.nodes, ...added.nodes],
      edges: [...model.edges, ...added.edges],
      attrs: [...model.attrs, ...added.attrs],
    },
  };
}

const SPACE = 100;
/** No entity counts as lower, so that short ones leave room to grow. */
const LEAST_HEIGHT = 200;

function freeTop(nodes: DiagramNode[], attrs: AttrGroup[]): number {
  return nodes.reduce(
    (top, node) => {
      const { height } = sizeOfNode(node, findAttrGroup(attrs, node.id)?.items);
      return Math.max(top, node.position.y + Math.max(height, LEAST_HEIGHT) + SPACE);
    },
    nodes.length > 0 ? Number.NEGATIVE_INFINITY : SPACE,
  );
}
