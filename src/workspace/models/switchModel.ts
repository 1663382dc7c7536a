import { EventBus } from '@/core/bus/EventBus';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';

/** Shows another open model. The one that leaves the screen keeps its view. */
export function switchModel(key: string): void {
  const { key: activeKey } = activeModel();
  if (activeKey === key) return;
  if (activeKey) EventBus.emit('FLOW-SAVE');
  const model = store.getState().base.common.multiModelData[key];
  if (!model) return;
  store.dispatch(commonActions.setActiveModelKey(key));
  store.dispatch(
    commonActions.setFocusInfo({
      id: key,
      focusArea: 'model',
      focusName: model.modelName,
      focusDescription: model.modelDescription ?? '',
    }),
  );
}
