import { commonActions } from '@/core/state/commonSlice';
import type { LocationHistoryEntry } from '@/core/state/commonState';
import { focusEntity } from '@/core/state/focusEntity';
import { focusModel } from '@/core/state/focusModel';
import { findModel, store } from '@/core/state/store';
import { bringIntoView } from '@/diagram/view/wantedPlace';
import { showModel } from '@/editing/models';

type Place = Omit<LocationHistoryEntry, 'timestamp'>;

/** Shows a model, or brings an entity or attribute into view, in whichever open model it is. */
export function goToPlace({ modelKey, entityId, attrId, attrIndex }: Place): void {
  if (!findModel(modelKey)) return;
  showModel(modelKey);
  if (!entityId) {
    focusModel();
    return;
  }
  if (attrId) store.dispatch(commonActions.setFocusInfo({ focusArea: 'property', entityId, attrId }));
  else focusEntity(entityId);
  bringIntoView(entityId, attrId ? attrIndex : undefined);
}
