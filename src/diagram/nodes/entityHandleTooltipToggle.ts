import { tellUser } from '@/core/bus/tellUser';
import { createViewState, useViewState } from '@/core/state/viewState';
import { browserStorage } from '@/core/storage/browserStorage';

/** Whether handles tell their ids: a help for whoever looks into a line that starts in the wrong place. */
const entityHandleTooltipToggle = createViewState(
  browserStorage.get('entityHandleTooltipEnabled') === 'true',
);

document.addEventListener('keydown', (event) => {
  if (!event.altKey || event.shiftKey || event.code !== 'KeyD') return;
  const isEnabled = !entityHandleTooltipToggle.get();
  entityHandleTooltipToggle.set(isEnabled);
  browserStorage.set('entityHandleTooltipEnabled', String(isEnabled));
  tellUser(`핸들 디버깅 툴팁 ${isEnabled ? '활성화됨' : '비활성화됨'}`);
});

export const useHandleTooltip = () => useViewState(entityHandleTooltipToggle, (isEnabled) => isEnabled);
