/*
 * Gives the samples their common layout: a titled block that stacks its children, and a row that
 * sets them side by side.
 */
import type { ReactNode } from 'react';

/** One family of controls, under its name. */
export function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="border-t border-gray-200 py-4 dark:border-gray-700">
      <h4 className="mb-3">{title}</h4>
      <div className="flex flex-col gap-3">{children}</div>
    </section>
  );
}

/**
 * Children that don't fit the width wrap onto a further line.
 */
export function Row({ children }: { children: ReactNode }) {
  return <div className="flex flex-wrap items-center gap-2">{children}</div>;
}
