import { type AttrItem, marksOf, toEdgeIdList } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import { findLine } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import {
  carriesLine,
  createCarriedKey,
  duplicateName,
  findKey,
  isIdentifying,
  shareKey,
} from './carriedKeys';
import { passIdentifiersDown, placeKeys } from './carryIdentifiers';
import { checkAttributeConflicts } from './createRelationship';
import {
  type AttributeConflict,
  type ConflictQuestion,
  changedTo,
  type FollowUp,
  type KeyChange,
} from './keyChange';
import { ModelDraft } from './modelDraft';
import { noteSymbol } from './symbolsBefore';

/**
 * "replace": the clashing attributes become the keys. "duplicate": the keys get names of their own, except one that is
 * known to be the child's, such as a company's number, beside one that is known to be another.
 */
export type ConflictResolution = 'replace' | 'duplicate';

/** Gives the line its keys after the user decided about the names that clash. */
export function resolveAttributeConflicts(
  model: ModelRecord,
  { lineId }: Pick<ConflictQuestion, 'lineId'>,
  resolution: ConflictResolution,
): KeyChange {
  let line = findLine(model.edges, lineId);
  if (!line) return changedTo(model);
  const draft = new ModelDraft(model);
  let items = draft.items(line.target);
  const conflicts = checkAttributeConflicts(model, draft, line);
  const shared = findShared(conflicts);
  const added: AttrItem[] = [];
  for (const identifier of draft.identifiers(line.source)) {
    if (findKey(line, items, identifier)) continue;
    const conflict = conflicts.find(({ sourceItem }) => sourceItem === identifier);
    let name = identifier.text;
    if (conflict && (resolution === 'replace' || shared.includes(conflict))) {
      const { existingItem } = conflict;
      name = existingItem.text;
      const key = shareKey(existingItem, line);
      noteSymbol(draft, lineId, existingItem);
      items = items.map((item) => (item === existingItem ? key : item));
    } else {
      const all = [...items, ...added];
      const isTaken = conflict?.isPhysicalMatch || all.some((item) => item.text === name);
      if (isTaken) name = duplicateName(name, all);
      added.push(createCarriedKey(line, identifier, name));
    }
    draft.mapName(lineId, identifier.text, name);
    line = draft.line(lineId) ?? line;
  }
  const demoted = added.length === 0 ? findDemoted(line, items) : [];
  items = items.map((item) => (demoted.includes(item) ? { ...item, ...marksOf('*', item) } : item));
  draft.setItems(line.target, placeKeys(items, added, line, 'outermost'));
  draft.relabel(lineId);
  if (isIdentifying(line)) passIdentifiersDown(draft, line.target, new Set([lineId]));
  const followUps = demoted.map(
    ({ id }): FollowUp => ({ kind: 'follow-up', entityId: line.target, itemIds: [id], isIdentifier: false }),
  );
  return changedTo(draft.finish(), followUps);
}

/** What is known to be the key in the child already, where others are known to be different. */
export const findShared = (conflicts: AttributeConflict[]): AttributeConflict[] =>
  conflicts.some(({ isDifferent }) => isDifferent) ? conflicts.filter(({ isSame }) => isSame) : [];

/**
 * The identifiers that become ordinary keys of a non-identifying line: those that it alone brings, where it brings
 * nothing else. One of several keys, such as the number of a tenant, goes on identifying the child.
 */
function findDemoted(line: DiagramEdge, items: AttrItem[]): AttrItem[] {
  const keys = items.filter((item) => carriesLine(item, line.id));
  if (isIdentifying(line) || !keys.every((key) => key.isIdentifier)) return [];
  return keys.filter(({ edgeId }) => toEdgeIdList(edgeId).length === 1);
}

/** The user decided against it: a new line goes, an older one is again what it was before the command. */
export function cancelAttributeConflicts(
  model: ModelRecord,
  { lineId, before }: Pick<ConflictQuestion, 'lineId' | 'before'>,
): KeyChange {
  if (!findLine(model.edges, lineId)) return changedTo(model);
  const edges = model.edges.flatMap((line) => (line.id !== lineId ? [line] : before ? [before] : []));
  return changedTo({ ...model, edges });
}
