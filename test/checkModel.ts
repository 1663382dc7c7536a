/*
 * Cross-checks the parts of a model that repeat each other: attribute symbols and flags, the lines
 * that carry keys, and the groups over lines. Lines and rows are first indexed by id; then rows
 * are held against lines, lines against the rows they lead to, and groups against lines. A
 * disagreement adds a message and the check goes on, so one call reports them together.
 */
import { toEdgeIdList } from '@/model/records/attributes';
import { followKeys } from '@/model/records/edges';
import type { ModelRecord } from '@/model/records/model';
import { findKey } from '@/model/relationships/carriedKeys';

/** Everything in which lines, keys, flags and groups of a model disagree; empty for a sound model. */
export function faultsOf(model: ModelRecord): string[] {
  const faults: string[] = [];
  const lines = new Map(model.edges.map((line) => [line.id, line]));
  const groups = new Map(model.attrs.map((group) => [group.entityId, group.items]));
  // The map keeps one line per id, so a smaller size betrays duplicates.
  if (lines.size !== model.edges.length) faults.push('two lines share an id');

  for (const node of model.nodes) {
    if (node.type === 'entityNode' && !groups.get(node.id)?.length) faults.push(`${node.id} has no row`);
  }
  for (const { entityId, items } of model.attrs) {
    if (new Set(items.map((item) => item.id)).size !== items.length) faults.push(`${entityId}: an id twice`);
    for (const item of items) {
      const name = `${entityId}.${item.text}`;
      const isIdentifier = item.symbol === '#';
      if (isIdentifier !== !!item.isIdentifier)
        faults.push(`${name}: "${item.symbol}" and its flag disagree`);
      // Symbol "o" has to go with a falsy `isNotNull`, other symbols with a truthy one: "#"
      // without the flag gives false !== true, a fault.
      if ((item.symbol === 'o') !== !item.isNotNull)
        faults.push(`${name}: "${item.symbol}" and not-null disagree`);
      for (const id of toEdgeIdList(item.edgeId)) {
        const line = lines.get(id);
        if (!line) faults.push(`${name}: its line is gone`);
        else if (line.target !== entityId) faults.push(`${name}: its line leads elsewhere`);
        else if (line.data?.isConfirmed === false) faults.push(`${name}: carried by a suggestion`);
        else {
          const identifiers = groups.get(line.source)?.filter((other) => other.isIdentifier) ?? [];
          // Compared by identity: exactly one identifier of the parent must lead through `findKey`
          // to this very row, so both none and two are faults.
          const sources = identifiers.filter((other) => findKey(line, items, other) === item);
          if (sources.length !== 1) faults.push(`${name}: ${sources.length} sources in ${line.source}`);
        }
      }
    }
  }
  for (const line of model.edges) {
    // Relies on `followKeys` handing back the same object when the line already agrees with its
    // rows; a copy counts as a fault.
    if (followKeys(line, groups.get(line.target) ?? []) !== line)
      faults.push(`${line.source}→${line.target}: its keys and its start disagree`);
    const names = line.data?.nameMaps?.flatMap((map) => Object.keys(map)) ?? [];
    if (new Set(names).size !== names.length)
      faults.push(`${line.source}→${line.target}: a name mapped twice`);
  }
  for (const group of [...model.exclusiveGroups, ...model.subtypeGroups]) {
    // Ids without a line become undefined, which is reported once; the checks below skip them.
    const members = group.edgeIds.map((id) => lines.get(id));
    if (members.length < 2 || members.includes(undefined)) faults.push('a group has lost lines');
    if ('targetEntityId' in group && members.some((line) => line && line.target !== group.targetEntityId)) {
      faults.push('an arc spans two children');
    }
    if ('sourceEntityId' in group && members.some((line) => line && line.source !== group.sourceEntityId)) {
      faults.push('a subtype group spans two parents');
    }
  }
  return faults;
}
