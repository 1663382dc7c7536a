/*
 * Flips the page between light and dark through `useDarkMode`; icon and label show the mode a
 * press leads to.
 */
import { Moon, Sun } from 'lucide-react';
import { useDarkMode } from '@/ui/useDarkMode';
import { HeaderButton } from './HeaderButton';

export function DarkModeToggle() {
  const [isDark, setMode] = useDarkMode();
  return (
    <HeaderButton
      icon={isDark ? Sun : Moon}
      label={isDark ? '라이트 모드' : '다크 모드'}
      className={isDark ? 'text-yellow-400' : ''}
      onClick={() => setMode(isDark ? 'light' : 'dark')}
    />
  );
}
