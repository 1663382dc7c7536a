import { useSyncExternalStore } from 'react';
import { EventBus } from '@/core/bus/EventBus';

const STORAGE_KEY = 'entityHandleTooltipEnabled';

const listeners = new Set<(isEnabled: boolean) => void>();

/** Whether handles tell their ids: a help for whoever looks into a line that starts in the wrong place. */
export const entityHandleTooltipToggle = {
  enabled: localStorage.getItem(STORAGE_KEY) === 'true',

  toggleEnabled(): void {
    const enabled = !entityHandleTooltipToggle.enabled;
    entityHandleTooltipToggle.enabled = enabled;
    localStorage.setItem(STORAGE_KEY, String(enabled));
    for (const listener of listeners) listener(enabled);
    EventBus.emit('SHOW-MSG', `핸들 디버깅 툴팁 ${enabled ? '활성화됨' : '비활성화됨'}`);
  },

  subscribe(listener: (isEnabled: boolean) => void): () => void {
    listeners.add(listener);
    return () => listeners.delete(listener);
  },
};

document.addEventListener('keydown', (event) => {
  if (event.altKey && !event.shiftKey && event.code === 'KeyD') entityHandleTooltipToggle.toggleEnabled();
});

export const useHandleTooltip = (): boolean =>
  useSyncExternalStore(entityHandleTooltipToggle.subscribe, () => entityHandleTooltipToggle.enabled);
