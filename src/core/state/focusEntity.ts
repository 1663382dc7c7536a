import { commonActions } from './commonSlice';
import { store } from './store';

/** Makes an entity what the side panel shows. */
export const focusEntity = (id: string): void => {
  store.dispatch(commonActions.setFocusInfo({ focusArea: 'entity', id }));
};
