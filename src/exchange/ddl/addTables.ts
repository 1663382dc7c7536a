import { sizeOfNode } from '@/model/layout/boxSize';
import type { AttrGroup } from '@/model/records/attributes';
import { groupBy } from '@/model/records/groupBy';
import { findAttrGroup } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import type { DiagramNode } from '@/model/records/nodes';
import { type BuildOptions, drawTables, tablesIn } from './buildModelFromDDL';
import type { ParsedDDL } from './parseDDL';
import { canBeSame, toSqlName } from './records';

export interface AddedTables {
  /** The parts of the model that change; nothing when all tables are known. */
  patch?: Partial<ModelRecord>;
  addedCount: number;
  /** Tables that the model has already. */
  skippedCount: number;
}

/** Adds the tables that `model` does not have yet below its diagram, with the lines to and between them. */
export function addTables(
  model: ModelRecord,
  parsed: ParsedDDL,
  options: Omit<BuildOptions, 'top' | 'newer'>,
): AddedTables {
  const known = groupBy(tablesIn(model), ({ name }) => toSqlName(name));
  const tables = parsed.tables.filter(
    (table) => !known.get(toSqlName(table.name))?.some((other) => canBeSame(other, table)),
  );
  const counts = { addedCount: tables.length, skippedCount: parsed.tables.length - tables.length };
  if (tables.length === 0) return counts;
  const top = freeTop(model.nodes, model.attrs);
  return {
    ...counts,
    patch: drawTables(model, { ...parsed, tables }, { ...options, top, newer: parsed.tables }),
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
