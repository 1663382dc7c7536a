import { commonActions } from '@/core/state/commonSlice';
import { store } from '@/core/state/store';

/** A memo or picture was clicked: the side panel no longer shows what was clicked before. */
export const focusBox = (focusArea: 'memo' | 'image', id: string): void => {
  store.dispatch(commonActions.setFocusInfo({ focusArea, id }));
};
