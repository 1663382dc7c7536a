import { useAppDispatch, useAppSelector } from '@/core/state/store';
import { setMode, type ThemeMode } from '@/core/state/themeSlice';

/** Whether the page is dark, and how to change that. */
export function useDarkMode(): [isDark: boolean, setMode: (mode: ThemeMode) => void] {
  const isDark = useAppSelector((state) => state.theme.mode === 'dark');
  const dispatch = useAppDispatch();
  return [isDark, (mode) => dispatch(setMode(mode))];
}
