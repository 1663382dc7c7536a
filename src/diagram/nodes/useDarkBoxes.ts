import { useCanvasState } from '@/diagram/view/canvasState';
import { useDarkMode } from '@/ui/useDarkMode';

/** Whether boxes take their dark colours. Pictures go onto white paper. */
export function useDarkBoxes(): boolean {
  const [isDark] = useDarkMode();
  return useCanvasState((state) => state.captured === undefined) && isDark;
}
