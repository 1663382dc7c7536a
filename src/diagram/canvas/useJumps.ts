import type { Node, ReactFlowInstance } from '@xyflow/react';
import { useEffect } from 'react';
import { activeModel, store } from '@/core/state/store';
import { logWarn } from '@/core/support/logging';
import { selectNodes } from '@/diagram/selection/selection';
import { reachWantedPlace, useWantedPlace } from '@/diagram/view/wantedPlace';
import { isShownRow } from '@/model/layout/boxSize';
import { pointToCentre } from '@/model/layout/viewport';
import { attributesOf } from '@/model/records/lookups';
import { noteFlight } from './useVisibleArea';

const FLIGHT_MS = 800;

/** Where the box shows the attribute that is the `attrIndex`th of its list; nothing for one that the view leaves out. */
function rowOf({ id, data }: Node, attrIndex = -1) {
  const { viewMode, focusInfo } = store.getState().base.common;
  const items = attributesOf(activeModel(), id);
  const shown = items.filter((item) => isShownRow(item, viewMode, focusInfo.attrId));
  const index = shown.indexOf(items[attrIndex]);
  return index < 0
    ? undefined
    : { index, count: shown.length, columns: data.columnCount as number | undefined };
}

/** Moves the view to the place that the user wants to see, once its model is on show. */
export function useJumps(canvas: ReactFlowInstance, nodes: Node[]): void {
  const place = useWantedPlace();
  useEffect(() => {
    if (!place || place.modelKey !== activeModel().key) return;
    reachWantedPlace();
    const node = nodes.find(({ id }) => id === place.nodeId);
    if (!node) {
      logWarn('화면에 없는 노드입니다:', place.nodeId);
      void canvas.fitView({ duration: FLIGHT_MS, padding: 0.1 });
      return;
    }
    selectNodes([node.id]);
    const { width = 200, height = 100 } = node.measured ?? {};
    const centre = pointToCentre(node.position, { width, height }, rowOf(node, place.attrIndex));
    const duration = place.isUrgent ? 0 : FLIGHT_MS;
    noteFlight(centre, duration);
    void canvas.setCenter(centre.x, centre.y, { zoom: 1, duration });
  }, [canvas, nodes, place]);
}
