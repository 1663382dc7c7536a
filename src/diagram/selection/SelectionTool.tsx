import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import type { Point } from '@/model/records/nodes';
import { classNames } from '@/ui/kit';

interface SelectionToolProps {
  /** The middle of the tool, on the canvas. */
  at: Point;
  className?: string;
  children: ReactNode;
}

/** Floats over the canvas beside the selected boxes. */
export const SelectionTool = ({ at, className, children }: SelectionToolProps) => (
  <div className={classNames('selection-tool', className)} style={{ left: at.x, top: at.y }}>
    {children}
  </div>
);

interface ToolButtonProps {
  title: string;
  Icon: LucideIcon;
  label?: string;
  isDanger?: boolean;
  onClick: () => void;
}

export function ToolButton({ title, Icon, label, isDanger, onClick }: ToolButtonProps) {
  return (
    <button
      type="button"
      title={title}
      aria-label={label ?? title}
      className={classNames(isDanger && 'text-red-600 dark:text-red-400')}
      onClick={onClick}
    >
      <Icon size={16} aria-hidden />
      {label && <span>{label}</span>}
    </button>
  );
}
