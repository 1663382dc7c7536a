import type { ReactNode } from 'react';

/** A label with its control beside it; all controls of a panel stand in line. */
export const Field = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="inspector-field">
    <span>{label}</span>
    {children}
  </div>
);
