import type { ReactNode } from 'react';

/** Stands where there is nothing to list. */
export const Notice = ({
  icon,
  title,
  children,
}: {
  icon?: ReactNode;
  title: string;
  children?: ReactNode;
}) => (
  <div className="history-notice">
    {icon}
    <p>{title}</p>
    {children && <p className="text-xs">{children}</p>}
  </div>
);
