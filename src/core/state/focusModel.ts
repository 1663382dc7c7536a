import { commonActions } from './commonSlice';
import { activeModel, store } from './store';

/** Makes the active model itself what the side panel shows. */
export function focusModel(): void {
  const { key, modelName, modelDescription } = activeModel();
  if (!key) return;
  store.dispatch(
    commonActions.setFocusInfo({
      focusArea: 'model',
      id: key,
      focusName: modelName ?? '',
      focusDescription: modelDescription ?? '',
    }),
  );
}
