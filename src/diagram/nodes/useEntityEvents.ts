import { useEvent } from '@/core/bus/useEvent';
import { store } from '@/core/state/store';
import { isShownRow, type ViewMode } from '@/model/layout/boxSize';
import { currentItems } from './attributeEdits';
import { focusAttribute } from './attributeFocus';

/** Answers what others ask of an entity's attributes, wherever its box is. Mounted once, by the canvas. */
export function useEntityEvents(): void {
  useEvent('FOCUS_FIRST_ATTR', ({ entityId }) => {
    const viewMode = store.getState().base.common.viewMode as ViewMode;
    const first = currentItems(entityId).find((item) => isShownRow(item, viewMode));
    if (first) focusAttribute(entityId, first);
  });
}
