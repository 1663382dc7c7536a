import './frame.css';
import type { ReactNode } from 'react';
import { EventBus } from '@/core/bus/EventBus';
import { FavoritesBox } from './FavoritesBox';
import { PageHeader } from './PageHeader';

/** The page frame of a signed-in user: everything around the routed page, which comes as `children`. */
export function ModernLayout({ children }: { children: ReactNode }) {
  return (
    <div className="flex h-screen flex-col">
      <PageHeader />
      <div className="flex min-h-0 flex-1">
        <FavoritesBox onToolBarSelect={(code) => EventBus.emit('toolBarSelect', code)} />
        <main className="min-w-0 flex-1 overflow-hidden border-s border-gray-200 dark:border-gray-700">
          {children}
        </main>
      </div>
    </div>
  );
}
