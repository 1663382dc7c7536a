import { type DiagramEdge, withKind } from '@/model/records/edges';
import { findLine } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { isConfirmed, isIdentifying } from './carriedKeys';
import { createRelationship } from './createRelationship';
import type { KeyChange } from './keyChange';
import { removeLinesFromGroups } from './relationshipGroups';
import { removeRelationship } from './removeRelationship';

/**
 * An operation in two undo steps: `first` is written before `second` runs on it.
 * Undoing once leaves the model without the line, undoing twice gives the line back as it was.
 */
export interface TwoSteps {
  first: ModelRecord;
  second: (model: ModelRecord) => KeyChange;
}

/** Turns a suggestion into a relationship that carries keys. */
export function confirmRelationship(model: ModelRecord, lineId: string): TwoSteps | undefined {
  const line = findLine(model.edges, lineId);
  if (!line || isConfirmed(line)) return undefined;
  const marked = withKind(line, isIdentifying(line));
  const confirmed: DiagramEdge = { ...marked, data: { ...marked.data, isConfirmed: true } };
  return drawAgain(model, confirmed, line);
}

/** Turns a relationship back into a suggestion: its keys go, the line stays. */
export function unconfirmRelationship(model: ModelRecord, lineId: string): TwoSteps | undefined {
  const line = findLine(model.edges, lineId);
  if (!line || !isConfirmed(line)) return undefined;
  const suggestion: DiagramEdge = { ...line, data: { ...line.data, isConfirmed: false } };
  return {
    first: removeRelationship(model, lineId).model,
    second: (next) => createRelationship(next, suggestion),
  };
}

/** Carries the keys of a line again, under the names they had. */
export function restoreRelationship(model: ModelRecord, lineId: string): TwoSteps | undefined {
  const line = findLine(model.edges, lineId);
  if (!line) return undefined;
  return drawAgain(model, line, line);
}

/** Puts `line` in the place of `before`, also in its groups. */
function drawAgain(model: ModelRecord, line: DiagramEdge, before: DiagramEdge): TwoSteps {
  const { exclusiveGroups, subtypeGroups } = model;
  const edges = model.edges.filter((other) => other !== before);
  return {
    first: removeLinesFromGroups({ ...model, edges }, new Set([before.id])),
    second: (next) => {
      const change = createRelationship(next, line, before);
      return { ...change, model: { ...change.model, exclusiveGroups, subtypeGroups } };
    },
  };
}
