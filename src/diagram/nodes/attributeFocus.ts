import { commonActions } from '@/core/state/commonSlice';
import { store } from '@/core/state/store';
import { selectNodes } from '@/diagram/selection/selection';
import { canvasState } from '@/diagram/view/canvasState';
import type { AttrItem } from '@/model/records/attributes';

interface OpenField {
  input: HTMLInputElement;
  /** Brings it into view. */
  reveal: () => void;
}

/** The one attribute field of the page that is open, if there is one. */
let openField: OpenField | null = null;

export function holdField(field: OpenField): () => void {
  openField = field;
  return () => {
    if (openField === field) openField = null;
  };
}

/**
 * Makes an attribute the one that is edited and shown in the side panel. Reached by key it comes into view with
 * its name selected; a click moves nothing and puts the caret at the end.
 */
export function focusAttribute(entityId: string, item: AttrItem, { isClick = false } = {}): void {
  const { selectedNodes, selectedEdges } = canvasState.get();
  // Going from row to row must not make the canvas look through all boxes and lines.
  const isAlone = selectedNodes.size === 1 && selectedNodes.has(entityId) && selectedEdges.size === 0;
  if (!isAlone) selectNodes([entityId]);
  store.dispatch(commonActions.setFocusInfo({ focusArea: 'property', entityId, attrId: item.id }));
  // The field is on the page as soon as React has drawn the change, before the next key arrives.
  queueMicrotask(() => {
    openField?.input.focus({ preventScroll: true });
    if (isClick) return;
    openField?.input.select();
    openField?.reveal();
  });
}
