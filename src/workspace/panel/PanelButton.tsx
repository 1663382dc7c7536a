import type { LucideIcon } from 'lucide-react';

interface Props {
  icon: LucideIcon;
  label: string;
  className?: string;
  disabled?: boolean;
  onClick: () => void;
}

/** A small icon beside a heading or a row of the side panel. */
export function PanelButton({ icon: Icon, label, className = '', disabled = false, onClick }: Props) {
  return (
    <button
      type="button"
      className={`panel-button ${className}`}
      aria-label={label}
      aria-disabled={disabled || undefined}
      title={label}
      onClick={(event) => {
        event.stopPropagation();
        if (!disabled) onClick();
      }}
    >
      <Icon size={15} aria-hidden />
    </button>
  );
}
