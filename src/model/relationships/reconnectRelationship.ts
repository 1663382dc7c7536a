import { type Connection, createNewEdge, type DiagramEdge } from '@/model/records/edges';
import { existingHandle } from '@/model/records/handles';
import { findLine } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { withoutNumber } from '@/model/records/names';
import { isConfirmed, isIdentifying } from './carriedKeys';
import { carryIdentifiers, passIdentifiersDown } from './carryIdentifiers';
import { changedTo, type KeyChange, refusedBy } from './keyChange';
import { ModelDraft } from './modelDraft';
import { moveLineInGroups } from './relationshipGroups';
import { takeKeysBack } from './takeKeysBack';
import { validateEdgeConnection } from './validateEdgeConnection';

/**
 * Moves an end of a line. Between other entities it is another line, with a new id: its keys leave the old child and
 * enter the new one.
 */
export function reconnectRelationship(model: ModelRecord, lineId: string, to: Connection): KeyChange {
  const old = findLine(model.edges, lineId);
  if (!old) return changedTo(model);
  const connection: Connection = {
    source: to.source,
    target: to.target,
    sourceHandle: existingHandle('source', to.sourceHandle),
    targetHandle: existingHandle('target', to.targetHandle),
  };
  if (isSameConnection(old, connection)) return changedTo(model);
  const check = validateEdgeConnection(model, connection, isIdentifying(old));
  if (!check.valid) return refusedBy(check, model);

  // The names that keys were given, and what spoke for the line, belong to the parent they came from.
  const own = { nameMaps: [], matchedAttributeName: undefined, matchedParentAttributeName: undefined };
  const data = connection.source === old.source ? old.data : { ...old.data, ...own };
  // Numbers behind the names belong to the child.
  const isGiven = (map: Record<string, string>) =>
    Object.entries(map).some(([text, name]) => withoutNumber(name) !== withoutNumber(text));
  const nameMaps = connection.target === old.target ? data?.nameMaps : data?.nameMaps?.filter(isGiven);
  const line = createNewEdge(connection, isIdentifying(old), { ...data, nameMaps });
  const draft = new ModelDraft(model);
  if (line.source === old.source && line.target === old.target) {
    draft.replaceLine(old.id, { ...line, id: old.id });
    draft.relabel(old.id);
    return changedTo(draft.finish());
  }
  takeKeysBack(draft, old);
  draft.replaceLine(old.id, line);
  // The child gets its keys without a question.
  carryIdentifiers(draft, line.id, { place: 'besideIdentifiers' });
  if (isIdentifying(line) && isConfirmed(line)) passIdentifiersDown(draft, line.target, new Set([line.id]));
  return changedTo(moveLineInGroups(draft.finish(), old.id, line));
}

const isSameConnection = (line: DiagramEdge, to: Connection): boolean =>
  line.source === to.source &&
  line.target === to.target &&
  line.sourceHandle === to.sourceHandle &&
  line.targetHandle === to.targetHandle;
