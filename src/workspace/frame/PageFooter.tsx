import { getEditionConfig } from '@/core/support/edition';

const { edition, isStandalone } = getEditionConfig();
/**
 * `__BUILD_TIME__` is not imported: it must be defined before this module loads, in a form that
 * `Date` can parse.
 */
const BUILT = new Date(__BUILD_TIME__);

/** Whose program this is, and which build. */
export function PageFooter() {
  return (
    <footer className="flex h-6 shrink-0 items-center justify-between gap-4 border-t border-gray-200 bg-white px-3 text-xs text-quiet dark:border-gray-700 dark:bg-gray-800">
      <span className="truncate">
        Copyright © {new Date().getFullYear()} <b className="font-semibold">Kestrova</b> All rights reserved.
      </span>
      <span className="truncate">
        {isStandalone ? 'Standalone' : 'Cloud'} - {edition} | Build: {BUILT.toLocaleString('ko-KR')}
      </span>
    </footer>
  );
}
