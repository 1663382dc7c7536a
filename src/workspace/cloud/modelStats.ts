import type { ModelRecord, ModelStats } from '@/model/records/model';
import { isEntity } from '@/model/records/nodes';

export const countEntities = ({ nodes = [] }: Partial<Pick<ModelRecord, 'nodes'>>): number =>
  nodes.filter(isEntity).length;

/** How much a model holds. */
export const statsOf = (model: ModelRecord): ModelStats => ({
  entityCount: countEntities(model),
  attrCount: model.attrs.reduce((sum, { items }) => sum + items.length, 0),
});
