import type { DecidedRow, TermCandidateEntry, TermUsageLocation } from './records';

/** One entry for each pair of names among the chosen rows, in the order in which they first occur. */
export function buildTermDictionary(rows: DecidedRow[]): TermCandidateEntry[] {
  const groups = new Map<string, DecidedRow[]>();
  for (const row of rows) {
    if (!row.isSelected) continue;
    const key = `${row.finalLogicalName}||${row.finalPhysicalName}`;
    const group = groups.get(key);
    if (group) group.push(row);
    else groups.set(key, [row]);
  }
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

const describePlace = ({ modelName, entityLogicalName, attrLogicalName }: TermUsageLocation): string =>
  `${modelName && `[${modelName}] `}[${entityLogicalName}].${attrLogicalName}`;
