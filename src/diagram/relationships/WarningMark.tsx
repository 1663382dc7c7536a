import { TriangleAlert } from 'lucide-react';

/** The round amber sign beside the heading of a question. */
export const WarningMark = () => (
  <span className="grid size-10 shrink-0 place-items-center rounded-full bg-amber-100 text-amber-600 dark:bg-amber-500/20 dark:text-amber-100">
    <TriangleAlert size={22} aria-hidden />
  </span>
);
