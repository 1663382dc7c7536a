import { type DiagramEdge, withKind } from '@/model/records/edges';
import { attributesOf, findLine } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { findKey, isConfirmed, isIdentifying, isMade } from './carriedKeys';
import { createRelationship } from './createRelationship';
import { changedTo, type KeyChange } from './keyChange';
import { removeRelationship } from './removeRelationship';

/** Turns a suggestion into a relationship that carries keys. */
export function confirmRelationship(model: ModelRecord, lineId: string): KeyChange {
  const line = findLine(model.edges, lineId);
  if (!line || isConfirmed(line)) return changedTo(model);
  const marked = withKind(line, isIdentifying(line));
  return drawAgain(model, line, { ...marked, data: { ...marked.data, isConfirmed: true } });
}

/** Turns a relationship back into a suggestion: its keys go, the line stays and keeps in mind what column it had found. */
export function unconfirmRelationship(model: ModelRecord, lineId: string): KeyChange {
  const line = findLine(model.edges, lineId);
  if (!line || !isConfirmed(line)) return changedTo(model);
  const [identifier, ...others] = attributesOf(model, line.source).filter((item) => item.isIdentifier);
  const isSingle = identifier && others.length === 0;
  const key = isSingle ? findKey(line, attributesOf(model, line.target), identifier) : undefined;
  const found = key &&
    !isMade(key) && { matchedAttributeName: key.text, matchedParentAttributeName: identifier.text };
  const suggestion: DiagramEdge = { ...line, data: { ...line.data, ...found, isConfirmed: false } };
  return createRelationship(removeRelationship(model, lineId).model, suggestion);
}

/** Carries the keys of a line again, under the names they had. */
export function restoreRelationship(model: ModelRecord, lineId: string): KeyChange {
  const line = findLine(model.edges, lineId);
  return line ? drawAgain(model, line, line) : changedTo(model);
}

/** Puts `line` in the place of `before`, which comes back when its question is cancelled. */
const drawAgain = (model: ModelRecord, before: DiagramEdge, line: DiagramEdge): KeyChange =>
  createRelationship({ ...model, edges: model.edges.filter((other) => other !== before) }, line, before);
