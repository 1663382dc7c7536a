import type { ModelRecord, ModelStats } from '@/model/records/model';
import { isMemo } from '@/model/records/nodes';

export const countEntities = ({ nodes }: Pick<ModelRecord, 'nodes'>): number =>
  nodes.filter((node) => !isMemo(node)).length;

/** How much a model holds. */
export const statsOf = (model: ModelRecord): ModelStats => ({
  entityCount: countEntities(model),
  attrCount: model.attrs.reduce((sum, { items }) => sum + items.length, 0),
});
