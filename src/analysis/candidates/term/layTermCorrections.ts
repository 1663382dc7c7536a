import { layCorrections } from '@/analysis/results/corrections';
import type { TermCandidateRow } from './records';

/**
 * The rows of a new run, with what the user had changed in the `old` ones. Where an attribute has got another physical
 * name since, that one counts; all else that was corrected stays.
 */
export function layTermCorrections<Row extends TermCandidateRow>(fresh: Row[], old: Row[] = []): Row[] {
  const columns = new Map(fresh.map((row) => [row.origin, row.attrPhysicalName]));
  const valid = old.map((row) => {
    if (columns.get(row.origin) === row.attrPhysicalName) return row;
    const others = Object.entries(row.corrections ?? {}).filter(([field]) => !field.includes('Physical'));
    return { ...row, corrections: Object.fromEntries(others) };
  });
  return layCorrections(fresh, valid);
}
