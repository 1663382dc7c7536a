import { EventBus } from './EventBus';
import type { AppEvents } from './events';

/** Shows a short message: a text, and "warning" when something went wrong. */
export const tellUser = (...message: AppEvents['SHOW-MSG']): void => EventBus.emit('SHOW-MSG', ...message);
