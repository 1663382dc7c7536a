import type { ReactNode } from 'react';

/** The page frame of a signed-in user: everything around the routed page, which comes as `children`. */
export function ModernLayout({ children }: { children: ReactNode }) {
  return (
    <div className="flex h-screen flex-col">
      <main className="min-h-0 flex-1 overflow-hidden">{children}</main>
    </div>
  );
}
