import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { selectNodes } from '@/diagram/selection/selection';
import { canvasState } from '@/diagram/view/canvasState';
import { currentItems, insertRow } from '@/editing/attributes';
import { type AttrItem, isNamed } from '@/model/records/attributes';
import { findNode } from '@/model/records/lookups';
import type { AttrMergeInfo } from '@/model/relationships/mergeAttributes';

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
export function focusAttribute(
  entityId: string,
  item: AttrItem,
  { isClick = false, isMarked = true } = {},
): void {
  const { selectedNodes, selectedEdges } = canvasState.get();
  // Going from row to row must not make the canvas look through all boxes and lines.
  const isAlone = selectedNodes.size === 1 && selectedNodes.has(entityId) && selectedEdges.size === 0;
  if (!isAlone) selectNodes([entityId]);
  store.dispatch(commonActions.setFocusInfo({ focusArea: 'property', entityId, attrId: item.id }));
  // The field is on the page as soon as React has drawn the change, before the next key arrives.
  queueMicrotask(() => {
    openField?.input.focus({ preventScroll: true });
    if (isClick) return;
    if (isMarked) openField?.input.select();
    openField?.reveal();
  });
}

/**
 * Where `act` takes the open row away, the keyboard goes on in the row above. A name that went with its row may be typed
 * anew, and must not replace the one there.
 */
export function stayInList(entityId: string, itemId: string, hadName: boolean, act: () => void): void {
  const place = currentItems(entityId).findIndex(({ id }) => id === itemId);
  act();
  const rows = currentItems(entityId);
  if (rows.some(({ id }) => id === itemId) || !findNode(activeModel().nodes, entityId)) return;
  focusAttribute(entityId, rows[Math.min(Math.max(place, 1), rows.length) - 1], { isMarked: !hadName });
}

/** A new row where an attribute stood among `rows` before it became one with another. */
export function insertInPlaceOf(entityId: string, itemId: string, rows: AttrItem[]): AttrItem {
  const at = rows.findIndex((item) => item.id === itemId);
  const neighbour = rows[at - 1] ?? rows[at + 1];
  return insertRow(entityId, neighbour?.id, at > 0 ? 'after' : 'before');
}

/**
 * After the question whether an attribute is to become one with another, the keyboard goes on with what it is now, unless
 * it was on its way elsewhere; in a new row where it had no name yet: who types a list would write the next one over the
 * attribute that was there. `rows` are those from before the answer.
 */
export function focusMerged(
  { entityId, sourceItem, targetItem }: AttrMergeInfo,
  rows: AttrItem[] = [],
): void {
  if (store.getState().base.common.focusInfo.attrId !== sourceItem.id) return;
  const isLeft = currentItems(entityId).some((item) => item.id === sourceItem.id);
  const isNew = !isLeft && !isNamed(sourceItem) && rows.length > 1;
  const merged = isLeft ? sourceItem : targetItem;
  focusAttribute(entityId, isNew ? insertInPlaceOf(entityId, sourceItem.id, rows) : merged);
}
