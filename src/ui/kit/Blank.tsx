import type { LucideIcon } from 'lucide-react';

export interface BlankProps {
  icon?: LucideIcon;
  lines: string[];
}

/** Stands where a list or details will be, and says how to get them. */
export const Blank = ({ icon: Icon, lines }: BlankProps) => (
  <div className="blank">
    {Icon && <Icon size={40} strokeWidth={1.25} aria-hidden />}
    {lines.map((line) => (
      <p key={line}>{line}</p>
    ))}
  </div>
);
