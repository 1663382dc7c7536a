import type { LucideIcon } from 'lucide-react';

interface Props {
  icon: LucideIcon;
  label: string;
  disabled?: boolean;
  className?: string;
  onClick: () => void;
}

/** An icon in the header that does one thing. */
export function HeaderButton({ icon: Icon, label, disabled = false, className = '', onClick }: Props) {
  return (
    <button
      type="button"
      className={`header-button ${className}`}
      aria-label={label}
      aria-disabled={disabled || undefined}
      title={label}
      onClick={() => {
        if (!disabled) onClick();
      }}
    >
      <Icon size={18} strokeWidth={1.75} aria-hidden />
    </button>
  );
}
