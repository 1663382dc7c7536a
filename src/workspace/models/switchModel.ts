import { EventBus } from '@/core/bus/EventBus';
import { commonActions } from '@/core/state/commonSlice';
import { focusModel } from '@/core/state/focusModel';
import { activeModel, store } from '@/core/state/store';

/** Shows another open model. The one that leaves the screen keeps its view. */
export function switchModel(key: string): void {
  const { key: activeKey } = activeModel();
  if (activeKey === key) return;
  if (activeKey) EventBus.emit('FLOW-SAVE', { isLeaving: true });
  if (!store.getState().base.common.multiModelData[key]) return;
  store.dispatch(commonActions.setActiveModelKey(key));
  focusModel();
}
