import { activeModel, store } from '@/core/state/store';
import type { Connection, DiagramEdge, EdgeData } from '@/model/records/edges';
import { moveNode } from '@/model/records/editNodes';
import { areJoined, findLine, findNode } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import type { Point } from '@/model/records/nodes';
import {
  confirmRelationship,
  restoreRelationship,
  unconfirmRelationship,
} from '@/model/relationships/confirmRelationship';
import {
  connectEntities,
  type EdgeCreationRequest,
  requestLine,
} from '@/model/relationships/createRelationship';
import type { KeyChange } from '@/model/relationships/keyChange';
import { reconnectRelationship } from '@/model/relationships/reconnectRelationship';
import * as options from '@/model/relationships/relationshipOptions';
import { removeRelationship, removeRelationshipKeepAttrs } from '@/model/relationships/removeRelationship';
import { renameKey } from '@/model/relationships/renameKey';
import { type Answer, done, refuse } from './answer';
import { editModel } from './editModel';
import { runKeyChange } from './questions';

const NO_LINE = '관계를 찾을 수 없습니다.';
const LINE_CHANGED = '관계선 변경';

const hasLine = (lineId: string): boolean => !!findLine(activeModel().edges, lineId);

/** The line that came with a change, as it stands now. `lineId`: the one that it may have moved instead. */
function withNewLine(change: (model: ModelRecord) => KeyChange, lineId = ''): Answer<{ line: DiagramEdge }> {
  const { edges } = activeModel();
  const answer = runKeyChange(change, { description: LINE_CHANGED });
  if (!answer.isDone) return answer;
  const now = activeModel().edges;
  const line = now.find((edge) => !findLine(edges, edge.id)) ?? findLine(now, lineId);
  return line ? { ...answer, line } : refuse('관계를 만들 수 없습니다.');
}

/**
 * Draws a relationship; the workspace's line type decides what the request leaves open. `place` is where the target
 * moves with it.
 */
export function connect(request: EdgeCreationRequest, place?: Point): Answer<{ line: DiagramEdge }> {
  const { relType } = store.getState().base.common;
  return withNewLine((model) => {
    const change = connectEntities(model, request, relType);
    if (!place || change.model === model) return change;
    const nodes = moveNode(change.model.nodes, request.target, place);
    return { ...change, model: { ...change.model, nodes } };
  });
}

/** A relationship that something speaks for. The user decides whether it holds. */
export interface SuggestedLine {
  parentId: string;
  childId: string;
  isIdentifying: boolean;
  matchedAttributeName?: string;
  matchedParentAttributeName?: string;
}

/**
 * Draws suggestions, which carry no keys yet, in one step. Those that may not be drawn, and those between entities
 * that a line joins already, are left out.
 */
export function suggestLines<Line extends SuggestedLine>(
  lines: Line[],
): Answer<{ drawn: ReadonlySet<Line> }> {
  const drawn = new Set<Line>();
  const messages = new Set<string>();
  const draw = (model: ModelRecord, line: Line): ModelRecord => {
    const parent = findNode(model.nodes, line.parentId);
    const child = findNode(model.nodes, line.childId);
    if (!parent || !child || areJoined(model.edges, parent.id, child.id)) return model;
    const { matchedAttributeName, matchedParentAttributeName } = line;
    const kind = line.isIdentifying ? 'IR' : 'NR';
    const data = { matchedAttributeName, matchedParentAttributeName };
    const change = connectEntities(model, requestLine(model.edges, parent, child, kind, false, data), kind);
    if (change.model !== model) drawn.add(line);
    for (const message of change.messages) messages.add(message);
    return change.model;
  };
  editModel((model) => lines.reduce(draw, model));
  const [reason = '이미 관계선이 있거나 엔터티가 없습니다.'] = messages;
  return drawn.size > 0 ? done({ drawn }) : refuse(reason);
}

/** Moves an end of a line. One that joins other entities then is another line. */
export const reconnect = (lineId: string, to: Connection): Answer<{ line: DiagramEdge }> =>
  withNewLine((model) => reconnectRelationship(model, lineId, to), lineId);

/** Changes what has no effect on keys: labels, markers, visibility. A field without value goes. */
export function changeLine(lineId: string, fields: Partial<EdgeData>, subject?: string): Answer {
  if (!hasLine(lineId)) return refuse(NO_LINE);
  editModel(
    ({ edges }) => {
      const index = edges.findIndex((edge) => edge.id === lineId);
      const old = edges[index].data ?? {};
      if (Object.entries(fields).every(([name, value]) => old[name] === value)) return undefined;
      const entries = Object.entries({ ...old, ...fields }).filter(([, value]) => value !== undefined);
      return { edges: edges.with(index, { ...edges[index], data: Object.fromEntries(entries) }) };
    },
    { description: LINE_CHANGED, subject },
  );
  return done({});
}

const changeKeys = (lineId: string, change: (model: ModelRecord) => KeyChange): Answer =>
  hasLine(lineId) ? runKeyChange(change, { description: LINE_CHANGED }) : refuse(NO_LINE);

/** Makes a line identifying or not, and its keys with it. Refused, both stay as they were. */
export const setIdentifying = (lineId: string, isIdenRel: boolean): Answer =>
  changeKeys(lineId, (model) => options.setIdentifying(model, lineId, isIdenRel));

/** Allows the keys of a non-identifying line to stay empty, or forbids it. */
export const setNullCheck = (lineId: string, isOptional: boolean): Answer =>
  changeKeys(lineId, (model) => options.setNullable(model, lineId, isOptional));

export const renameLineKey = (lineId: string, attrId: string, name: string, isPhysical: boolean): Answer =>
  changeKeys(lineId, (model) => renameKey(model, lineId, attrId, name, isPhysical));

/** Turns a suggestion into a relationship that carries keys. */
export const confirmLine = (lineId: string): Answer =>
  changeKeys(lineId, (model) => confirmRelationship(model, lineId));

/** Turns a relationship back into a suggestion: its keys go, the line stays. */
export const unconfirmLine = (lineId: string): Answer =>
  changeKeys(lineId, (model) => unconfirmRelationship(model, lineId));

/** Carries the keys of a line again, under the names they had. */
export const restoreLine = (lineId: string): Answer =>
  changeKeys(lineId, (model) => restoreRelationship(model, lineId));

/**
 * Removes a line with the keys that only it has made, or leaves those as ordinary attributes. What was there before the
 * line goes only with `takesFound`.
 */
export function deleteLine(lineId: string, { keepsAttributes = false, takesFound = false } = {}): Answer {
  const remove = (model: ModelRecord) =>
    keepsAttributes
      ? removeRelationshipKeepAttrs(model, lineId)
      : removeRelationship(model, lineId, takesFound);
  return hasLine(lineId) ? runKeyChange(remove) : refuse(NO_LINE);
}
