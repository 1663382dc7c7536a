/*
 * Commands on one entity, given its id: open it in the side panel, put the focus on its first
 * displayed attribute, or copy it. They are plain functions that ask the store directly, so
 * callers need no React hook.
 */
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
export function showProperties(entityId: string): void {
  const node = findNode(activeModel().nodes, entityId);
  // An id that finds no node, or a node of another kind, leaves focus and panel as they are.
  if (!node || !isEntity(node)) return;
  focusEntity(node.id);
  store.dispatch(commonActions.setIsDetailVisible(true));
  store.dispatch(setSideNavCollapse(false));
}

export function focusFirstAttribute(entityId: string): void {
  const { viewMode } = store.getState().base.common;
  // Rows hidden in the current view mode are skipped; without a shown row the focus stays put.
  const first = currentItems(entityId).find((item) => isShownRow(item, viewMode));
  if (first) focusAttribute(entityId, first);
}

export function copyEntity(entityId: string): void {
  // copyNode takes no id, so the selection has to be set first.
  selectNodes([entityId]);
  copyNode();
}
