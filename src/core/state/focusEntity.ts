import type { EntityBox } from '@/model/records/nodes';
import { commonActions } from './commonSlice';
import { store } from './store';

/** Makes an entity what the side panel shows. */
export function focusEntity({ id, data }: EntityBox, focusName = data.entityName): void {
  const { entityId, entityName, entityDescription = '', physicalName = '' } = data;
  const shown = { ...data, entityId, entityName, entityDescription, physicalName };
  store.dispatch(commonActions.setEntityInfo({ id, data: shown, entityType: '' }));
  store.dispatch(
    commonActions.setFocusInfo({
      focusArea: 'entity',
      id,
      focusName,
      focusDescription: entityDescription,
    }),
  );
}
