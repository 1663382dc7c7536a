import { useAppSelector } from '@/core/state/store';
import { findNode } from '@/model/records/lookups';
import { nameInView, textOf } from '@/model/records/names';

/** What the present view calls an end of a line. */
export const useEntityName = (id: string): string =>
  useAppSelector(({ base: { common } }) => {
    const { entityName, physicalName } = findNode(common.modelInfo.nodes, id)?.data ?? {};
    return nameInView(common.diagramMode === 'P', textOf(entityName), textOf(physicalName)) || '없음';
  });
