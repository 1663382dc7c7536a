import { findLine } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { isIdentifying } from './carriedKeys';
import { type ConflictResolution, carryIdentifiers, passIdentifiersDown } from './carryIdentifiers';
import { type AttributeConflict, type ConflictQuestion, changedTo, type KeyChange } from './keyChange';
import { ModelDraft } from './modelDraft';

/** Gives the line its keys after the user decided about the names that clash. */
export function resolveAttributeConflicts(
  model: ModelRecord,
  { lineId }: Pick<ConflictQuestion, 'lineId'>,
  resolution: ConflictResolution,
): KeyChange {
  const draft = new ModelDraft(model);
  carryIdentifiers(draft, lineId, { resolution });
  const line = draft.line(lineId);
  if (!line) return changedTo(model);
  if (isIdentifying(line)) passIdentifiersDown(draft, line.target, new Set([lineId]));
  return changedTo(draft.finish());
}

/** What is known to be the key in the child already, where others are known to be different. */
export const findShared = (conflicts: AttributeConflict[]): AttributeConflict[] =>
  conflicts.some(({ isDifferent }) => isDifferent) ? conflicts.filter(({ isDifferent }) => !isDifferent) : [];

/** The user decided against it: a new line goes, an older one is again what it was before the command. */
export function cancelAttributeConflicts(
  model: ModelRecord,
  { lineId, before }: Pick<ConflictQuestion, 'lineId' | 'before'>,
): KeyChange {
  if (!findLine(model.edges, lineId)) return changedTo(model);
  const edges = model.edges.flatMap((line) => (line.id !== lineId ? [line] : before ? [before] : []));
  return changedTo({ ...model, edges });
}
