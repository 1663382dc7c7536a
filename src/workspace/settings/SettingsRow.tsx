import type { ReactNode } from 'react';

/** One setting: what it is, what it does, and its control at the right. */
export function SettingsRow({ title, text, children }: { title: string; text: string; children: ReactNode }) {
  return (
    <div className="flex items-center justify-between border-b border-gray-100 py-3 last:border-b-0 dark:border-gray-700">
      <div>
        <h6>{title}</h6>
        <p className="text-xs text-quiet">{text}</p>
      </div>
      {children}
    </div>
  );
}
