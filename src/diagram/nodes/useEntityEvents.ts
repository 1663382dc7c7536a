/*
 * Turns events from the bus into actions on the entity whose id they carry. The handlers look up
 * nodes, rows and view mode when an event arrives, so nothing has to be passed in from the box
 * itself.
 */
import { useEvent } from '@/core/bus/useEvent';
import { commonActions } from '@/core/state/commonSlice';
import { focusEntity } from '@/core/state/focusEntity';
import { activeModel, store } from '@/core/state/store';
import { setSideNavCollapse } from '@/core/state/themeSlice';
import { copyNode } from '@/diagram/selection/clipboard';
import { selectNodes } from '@/diagram/selection/selection';
import { currentItems } from '@/editing/attributes';
import { isShownRow } from '@/model/layout/boxSize';
import { findNode } from '@/model/records/lookups';
import { isEntity } from '@/model/records/nodes';
import { focusAttribute } from './attributeFocus';

/** Properties stand in the side panel. */
function showProperties(entityId: string): void {
  const node = findNode(activeModel().nodes, entityId);
  // An id that is unknown, or belongs to another kind of node, leaves focus and panel as they are.
  if (!node || !isEntity(node)) return;
  focusEntity(node.id);
  store.dispatch(commonActions.setIsDetailVisible(true));
  store.dispatch(setSideNavCollapse(false));
}

/** Answers what is asked of an entity, wherever its box is. Mounted once, by the canvas. */
export function useEntityEvents(): void {
  useEvent('FOCUS_FIRST_ATTR', ({ entityId }) => {
    const viewMode = store.getState().base.common.viewMode;
    // The first attribute may be hidden in this view mode, so the first shown one is taken;
    // without any, nothing happens.
    const first = currentItems(entityId).find((item) => isShownRow(item, viewMode));
    if (first) focusAttribute(entityId, first);
  });
  useEvent('ENTITY-PROPERTIES', ({ entityId }) => showProperties(entityId));
  useEvent('ENTITY-COPY', ({ entityId }) => {
    // `copyNode` is given no id, so the entity has to be selected first.
    selectNodes([entityId]);
    copyNode();
  });
}
