import { setMode, type ThemeMode } from '@/core/state/themeSlice';
import { useAppDispatch, useAppSelector } from '@/core/state/store';

/** Whether the page is dark, and how to change that. */
export function useDarkMode(): [isDark: boolean, setMode: (mode: ThemeMode) => void] {
  const isDark = useAppSelector((state) => state.theme.mode === 'dark');
  const dispatch = useAppDispatch();
  return [isDark, (mode) => dispatch(setMode(mode))];
}
