import { editModel } from '@/core/history/editModel';
import { activeModel } from '@/core/state/store';
import { logWarn } from '@/core/support/logging';
import { createViewState, useViewState } from '@/diagram/viewState';
import { findLine } from '@/model/records/lookups';
import {
  type EdgeDeleteInfo,
  getEdgeDeleteInfo,
  removeNodes,
  removeRelationship,
  removeRelationshipKeepAttrs,
} from '@/model/relationships/removeRelationship';
import { canvasState } from './canvasState';

/** What the user is asked before something goes. Several questions wait for each other. */
export type DeleteQuestion =
  { kind: 'nodes'; ids: string[] } | { kind: 'line'; id: string; info: EdgeDeleteInfo };

const questions = createViewState<DeleteQuestion[]>([]);

export const useDeleteQuestion = () => useViewState(questions, ([first]) => first);

/** The question on show was answered, or withdrawn. */
export const closeQuestion = (): void => questions.set(questions.get().slice(1));

export const forgetQuestions = (): void => questions.set([]);

/** Asks before boxes go with their lines. */
export function confirmNodeDelete(nodeIds: string | string[]): void {
  const ids = [nodeIds].flat();
  if (ids.length === 0) return;
  const others = questions.get().filter((question) => question.kind !== 'nodes');
  questions.set([...others, { kind: 'nodes', ids }]);
}

/** Removes lines; one that carries attributes only after the user has said what becomes of them. */
export function deleteLines(lineIds: string[]): void {
  for (const id of lineIds) {
    const model = activeModel();
    const line = findLine(model.edges, id);
    if (!line) {
      logWarn('[EdgeDelete] Edge not found:', id);
      continue;
    }
    const info = getEdgeDeleteInfo(model, line);
    if (info.affectedAttributes.length === 0) removeLine(id, false);
    else if (!questions.get().some((question) => question.kind === 'line' && question.id === id)) {
      questions.set([...questions.get(), { kind: 'line', id, info }]);
    }
  }
}

export function removeLine(id: string, keepsAttributes: boolean): void {
  const remove = keepsAttributes ? removeRelationshipKeepAttrs : removeRelationship;
  editModel((model) => remove(model, id).model);
  forgetSelected([], [id]);
}

/** Removes boxes with their lines, without asking. */
export function deleteNodes(ids: string[]): void {
  editModel((model) => removeNodes(model, ids).model);
  forgetSelected(ids, []);
}

function forgetSelected(nodeIds: string[], edgeIds: string[]): void {
  const { selectedNodes, selectedEdges } = canvasState.get();
  const without = (ids: ReadonlySet<string>, gone: string[]) =>
    gone.some((id) => ids.has(id)) ? new Set([...ids].filter((id) => !gone.includes(id))) : ids;
  canvasState.set({
    selectedNodes: without(selectedNodes, nodeIds),
    selectedEdges: without(selectedEdges, edgeIds),
  });
}
