/*
 * Draws a page with the brand and headings above, the caller's form in the middle, and legal links
 * with a theme switch below. The dark-mode hook gives both the present mode and its setter, so the
 * icon, the texts and the click of the switch follow from one value.
 */
import { Moon, Sun } from 'lucide-react';
import type { ReactNode } from 'react';
import { BetaBadge } from '@/ui/brand/BetaBadge';
import { Logo } from '@/ui/brand/Logo';
import { ActionLink } from '@/ui/kit';
import { useDarkMode } from '@/ui/useDarkMode';
import './frame.css';

interface Props {
  title: string;
  subtitle: string;
  children: ReactNode;
}

/** What the sign-in and sign-up pages have around their forms. */
export function AuthSideLayout({ title, subtitle, children }: Props) {
  const [isDark, setMode] = useDarkMode();
  // Icon and label name the mode that a click leads to, not the present one: a sun while it is
  // dark.
  const Mark = isDark ? Sun : Moon;
  return (
    <main className="auth-side">
      <header>
        <p className="auth-brand">
          <Logo />
          <BetaBadge />
        </p>
        <h1>{title}</h1>
        <p>{subtitle}</p>
      </header>
      <div className="grow">{children}</div>
      <footer>
        <nav>
          <ActionLink to="/terms-of-service">이용약관</ActionLink>|
          <ActionLink to="/privacy-policy" className="font-bold">
            개인정보처리방침
          </ActionLink>
          |<ActionLink to="/legal-notice">법적고지</ActionLink>|
          <ActionLink to="/customer-center">고객센터</ActionLink>|
          <button
            type="button"
            title={isDark ? '라이트 모드로 전환' : '다크 모드로 전환'}
            onClick={() => setMode(isDark ? 'light' : 'dark')}
          >
            <Mark size={14} aria-hidden /> {isDark ? '라이트' : '다크'}
          </button>
        </nav>
        <p>Copyright © Kestrova. All rights reserved.</p>
      </footer>
    </main>
  );
}
