import { CircleCheck, CircleX, Info, TriangleAlert } from 'lucide-react';

export type Status = 'info' | 'success' | 'warning' | 'danger';

const ICONS = {
  info: { Icon: Info, color: 'text-blue-500' },
  success: { Icon: CircleCheck, color: 'text-emerald-500' },
  warning: { Icon: TriangleAlert, color: 'text-amber-500' },
  danger: { Icon: CircleX, color: 'text-red-500' },
};

/** The icon of a message's kind, in its colour or, with `inherit`, in that of the text around it. */
export function StatusIcon({ type, size, inherit }: { type: Status; size: number; inherit?: boolean }) {
  const { Icon, color } = ICONS[type];
  return <Icon size={size} className={inherit ? 'shrink-0' : `shrink-0 ${color}`} />;
}
