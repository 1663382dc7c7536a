import type { ModelRecord } from '@/model/records/model';
import { buildModel } from './buildModel';

/** `buildModel` for entities with a physical name, which follows a colon as with attributes: "고객:CUSTOMER". */
export function buildNamed(...given: Parameters<typeof buildModel>): ModelRecord {
  const model = buildModel(...given);
  const nodes = model.nodes.map((node) => {
    const [entityName, physicalName = ''] = node.id.split(':');
    return { ...node, data: { ...node.data, entityName, physicalName } } as typeof node;
  });
  return { ...model, nodes };
}
