import { EventBus } from '@/core/bus/EventBus';
import { commonActions } from '@/core/state/commonSlice';
import type { LocationHistoryEntry } from '@/core/state/commonState';
import { focusEntity } from '@/core/state/focusEntity';
import { focusModel } from '@/core/state/focusModel';
import { activeModel, store } from '@/core/state/store';
import { showModel } from '@/editing/models';

/** A model that was just switched takes its own view first. */
const SWITCH_DELAY_MS = 200;

type Place = Omit<LocationHistoryEntry, 'timestamp'>;

/** Shows a model, or brings an entity or attribute into view, in whichever open model it is. */
export function goToPlace({ modelKey, entityId, attrId, attrIndex }: Place): void {
  if (!store.getState().base.common.multiModelData[modelKey]) return;
  const isShown = activeModel().key === modelKey;
  showModel(modelKey);
  if (!entityId) {
    focusModel();
    return;
  }
  const show = () => {
    if (activeModel().key !== modelKey) return;
    if (attrId) store.dispatch(commonActions.setFocusInfo({ focusArea: 'property', entityId, attrId }));
    else focusEntity(entityId);
    EventBus.emit('NODE_SELECTED_FROM_MENU', attrId ? { nodeId: entityId, attrIndex } : entityId);
  };
  if (isShown) show();
  else setTimeout(show, SWITCH_DELAY_MS);
}
