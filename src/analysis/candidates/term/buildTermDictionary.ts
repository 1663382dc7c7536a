/*
 * Turns the selected rows into dictionary entries, each with the places where its pair of names is
 * used.
 */
import { groupBy } from '@/model/records/groupBy';
import type { DecidedRow, TermCandidateEntry, TermUsageLocation } from './records';

/** One entry for each pair of names among the chosen rows, in the order in which they first occur. */
export function buildTermDictionary(rows: DecidedRow[]): TermCandidateEntry[] {
  const groups = groupBy(
    rows.filter((row) => row.isSelected),
    (row) => `${row.finalLogicalName}||${row.finalPhysicalName}`,
  );
  // The id is only the position in this build, so a changed selection can give an entry another
  // one. The classification comes from the group's first row, even if others differ.
  return [...groups.values()].map((group, index) => ({
    id: `term-${index}`,
    logicalName: group[0].finalLogicalName,
    physicalName: group[0].finalPhysicalName,
    classification: group[0].classification,
    usageLocations: group.map(
      ({ modelName, entityLogicalName, entityPhysicalName, attrLogicalName, attrPhysicalName }) => ({
        modelName,
        entityLogicalName,
        entityPhysicalName,
        attrLogicalName,
        attrPhysicalName,
      }),
    ),
    usageCount: group.length,
    usageLocationString: group.map(describePlace).join('; '),
  }));
}

/**
 * An empty model name drops its brackets too: "[영업] [고객].고객명" becomes "[고객].고객명".
 */
const describePlace = ({ modelName, entityLogicalName, attrLogicalName }: TermUsageLocation): string =>
  `${modelName && `[${modelName}] `}[${entityLogicalName}].${attrLogicalName}`;
