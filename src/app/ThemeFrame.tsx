import { type ReactNode, useLayoutEffect, useMemo } from 'react';
import { useAppSelector } from '@/core/state/store';
import { KitConfigProvider } from '@/ui/kit';

/** Gives every control inside it the theme of the store, and the document its light or dark palette. */
export function ThemeFrame({ children }: { children: ReactNode }) {
  const theme = useAppSelector((state) => state.theme);
  const locale = useAppSelector((state) => state.locale.currentLang);
  const config = useMemo(() => ({ ...theme, controlSize: 'sm' as const, locale }), [theme, locale]);

  useLayoutEffect(() => {
    const { classList } = document.documentElement;
    classList.toggle('dark', theme.mode === 'dark');
    classList.toggle('light', theme.mode === 'light');
  }, [theme.mode]);

  return <KitConfigProvider value={config}>{children}</KitConfigProvider>;
}
