import { commonActions } from '@/core/state/commonSlice';
import { store } from '@/core/state/store';
import { isTextField } from '@/diagram/view/isTypedElsewhere';

/** Shows the box under the pointer in the side panel. Whoever is typing is not disturbed by a passing mouse. */
export function focusBox(focusArea: 'memo' | 'image', id: string, isPressed = false): void {
  const { focusInfo } = store.getState().base.common;
  const isTyping = !isPressed && isTextField(document.activeElement);
  if (isTyping || (focusInfo.focusArea === focusArea && focusInfo.id === id)) return;
  store.dispatch(
    commonActions.setFocusInfo({
      focusArea,
      id,
      focusName: focusArea === 'image' ? '이미지' : '',
      focusDescription: '',
    }),
  );
}
