/*
 * Chooses the frame by the layout type in the theme state: blank gives a bare full-height box,
 * others a column on a ground from frame.css.
 */
import type { ReactNode } from 'react';
import { useAppSelector } from '@/core/state/store';
import { LAYOUT_TYPE_BLANK } from '@/ui/kit';
import './frame.css';

/** The frame around the pages for whoever hasn't signed in. */
export function AuthLayout({ children }: { children: ReactNode }) {
  const layout = useAppSelector((state) => state.theme.layout.type);
  if (layout === LAYOUT_TYPE_BLANK) return <div className="h-screen">{children}</div>;
  return (
    <div className="auth-ground">
      <div className="auth-column">{children}</div>
    </div>
  );
}
