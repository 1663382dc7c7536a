/*
 * Gives the header its icon buttons, with the label serving both as tooltip and as accessible
 * name. A disabled button keeps its place in the tab order.
 */
import type { LucideIcon } from 'lucide-react';
import { Tooltip } from '@/ui/kit';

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
    <Tooltip title={label} placement="right">
      <button
        type="button"
        className={`header-button ${className}`}
        data-leaves-keys
        aria-label={label}
        aria-disabled={disabled || undefined}
        onClick={() => {
          // Only this check keeps a disabled button from acting, since `aria-disabled` merely
          // announces the state.
          if (!disabled) onClick();
        }}
      >
        <Icon size={18} strokeWidth={1.75} aria-hidden />
      </button>
    </Tooltip>
  );
}
