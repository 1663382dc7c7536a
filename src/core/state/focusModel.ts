import { commonActions } from './commonSlice';
import { activeModel, store } from './store';

/** Makes the active model itself what the side panel shows. */
export function focusModel(): void {
  const { key } = activeModel();
  if (key) store.dispatch(commonActions.setFocusInfo({ focusArea: 'model', id: key }));
}
