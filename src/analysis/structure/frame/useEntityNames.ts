import { useMemo } from 'react';
import { nameOf } from '@/analysis/structure/readEntities';
import { useAppSelector } from '@/core/state/store';
import { isEntity } from '@/model/records/nodes';

/** How the entities of the model on show are called now, by id: a result tells of them by the names they had then. */
export function useEntityNames(): ReadonlyMap<string, string> {
  const nodes = useAppSelector((state) => state.base.common.modelInfo.nodes);
  return useMemo(
    () =>
      new Map(
        nodes
          .filter(isEntity)
          .map(({ id, data: { entityName, physicalName = '' } }) => [
            id,
            nameOf({ name: entityName.trim(), physicalName }),
          ]),
      ),
    [nodes],
  );
}
