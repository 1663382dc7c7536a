/*
 * Reads the active model and dispatches its key, name and description as focus info; without a key
 * it returns early and the earlier focus stays.
 */
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';

/** Puts the model itself into the side panel. */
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
