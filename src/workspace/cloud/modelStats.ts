import { countAttributes, countEntities } from '@/model/records/lookups';
import type { ModelRecord, ModelStats } from '@/model/records/model';

/** How much a model holds. */
export const statsOf = (model: ModelRecord): ModelStats => ({
  entityCount: countEntities(model.nodes),
  attrCount: countAttributes(model.attrs),
});
