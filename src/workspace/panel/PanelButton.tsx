import type { LucideIcon } from 'lucide-react';

interface Props {
  icon: LucideIcon;
  label: string;
  className?: string;
  onClick: () => void;
}

/** A small icon beside a heading or a row of the side panel. */
export function PanelButton({ icon: Icon, label, className = '', onClick }: Props) {
  return (
    <button
      type="button"
      className={`panel-button ${className}`}
      aria-label={label}
      title={label}
      onClick={(event) => {
        event.stopPropagation();
        onClick();
      }}
    >
      <Icon size={15} aria-hidden />
    </button>
  );
}
