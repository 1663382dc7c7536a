/*
 * Sets the header on top, the favourites, routed page and side panel in a row below it, and mounts
 * the settings panel last. Favourites go to the same `runCommand` as the header's menus.
 */
import './frame.css';
import type { ReactNode } from 'react';
import { runCommand } from '@/workspace/commands/runCommand';
import { SideNav } from '@/workspace/panel/SideNav';
import { SettingsPanel } from '@/workspace/settings/SettingsPanel';
import { FavoritesBox } from './FavoritesBox';
import { PageFooter } from './PageFooter';
import { PageHeader } from './PageHeader';

/** The page frame of a signed-in user: everything around the routed page, which comes as `children`. */
export function ModernLayout({ children }: { children: ReactNode }) {
  // `min-h-0` and `min-w-0` let the flex children shrink below their content, so a large page is
  // clipped instead of pushing the footer out.
  return (
    <div className="flex h-screen flex-col">
      <PageHeader />
      <div className="flex min-h-0 flex-1">
        <FavoritesBox onToolBarSelect={runCommand} />
        <main className="flex min-w-0 flex-1 flex-col border-s border-gray-200 dark:border-gray-700">
          <div className="min-h-0 flex-1 overflow-hidden">{children}</div>
          <PageFooter />
        </main>
        <SideNav />
      </div>
      <SettingsPanel />
    </div>
  );
}
