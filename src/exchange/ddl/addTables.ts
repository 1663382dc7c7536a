import { sizeOfNode } from '@/model/layout/boxSize';
import type { AttrGroup } from '@/model/records/attributes';
import { findAttrGroup } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { type DiagramNode, isEntity } from '@/model/records/nodes';
import { type BuildOptions, drawTables, tablesIn } from './buildModelFromDDL';
import type { ParsedDDL } from './parseDDL';
import { tableNameIn } from './planTables';
import { tableFinder } from './records';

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
  const findTable = tableFinder(tablesIn(model));
  // Of a table without columns a sketch shows all that there is.
  const findEntity = tableFinder(model.nodes.filter(isEntity).map(tableNameIn));
  const tables = parsed.tables.filter(
    (table) => !(table.columns.length > 0 ? findTable(table) : findEntity(table)),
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
