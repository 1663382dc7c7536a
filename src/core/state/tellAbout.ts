import type { AppEvents } from '@/core/bus/events';
import { tellUser } from '@/core/bus/tellUser';
import type { ModelRecord } from '@/model/records/model';
import { activeModel } from './store';

/** Tells the user something about a model. Its name goes first while another one is on show. */
export function tellAbout({ key, modelName }: ModelRecord, ...[text, ...type]: AppEvents['SHOW-MSG']): void {
  const shownKey = activeModel().key;
  tellUser(shownKey && shownKey !== key ? `${modelName}: ${text}` : text, ...type);
}
