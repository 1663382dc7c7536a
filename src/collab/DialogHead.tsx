/*
 * Draws the head of a dialog: an icon that screen readers skip, beside it the title with whatever
 * is to stand behind it, and a quieter line below.
 */
import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';

interface Props {
  icon: LucideIcon;
  title: string;
  subtitle: string;
  /** Stands behind the title. */
  children?: ReactNode;
}

export const DialogHead = ({ icon: Icon, title, subtitle, children }: Props) => (
  <header className="mb-4 flex items-start gap-3 pe-8">
    <Icon size={22} className="title-icon mt-0.5" aria-hidden />
    <div className="min-w-0">
      <div className="flex items-center gap-2">
        <h4>{title}</h4>
        {children}
      </div>
      <p className="mt-0.5 text-xs text-quiet">{subtitle}</p>
    </div>
  </header>
);
