import { activeModel, store } from '@/core/state/store';
import { createViewState, useViewState } from '@/core/state/viewState';
import { logWarn } from '@/core/support/logging';
import { canvasState } from '@/diagram/view/canvasState';
import { deleteLine } from '@/editing/relationships';
import { visibleParts } from '@/model/layout/shownParts';
import { findLine, findNode } from '@/model/records/lookups';
import { type EdgeDeleteInfo, getEdgeDeleteInfo } from '@/model/relationships/removeRelationship';

/** What the user is asked before something goes. Several questions wait for each other. */
export type DeleteQuestion =
  { kind: 'nodes'; ids: string[]; lineIds: string[] } | { kind: 'line'; id: string; info: EdgeDeleteInfo };

const questions = createViewState<DeleteQuestion[]>([]);

export const useDeleteQuestion = () => useViewState(questions, ([first]) => first);

/** The question on show was answered, or withdrawn. Those about other lines are asked anew: about what is still there. */
export function closeQuestion(): void {
  const others = questions.get().slice(1);
  questions.set(others.filter(({ kind }) => kind === 'nodes'));
  deleteLines(others.flatMap((question) => (question.kind === 'line' ? question.id : [])));
}

export const forgetQuestions = (): void => questions.set([]);

/** Asks before boxes go with their lines. `lineIds`: others that go after them, or stay with them. */
export function confirmNodeDelete(nodeIds: string | string[], lineIds: string[] = []): void {
  const ids = [nodeIds].flat();
  if (ids.length === 0) return;
  const others = questions.get().filter((question) => question.kind !== 'nodes');
  questions.set([...others, { kind: 'nodes', ids, lineIds }]);
}

/** Removes lines; those that carry attributes only after the user has said what becomes of them. */
export function deleteLines(lineIds: string[]): void {
  const infoOf = (id: string) => {
    const model = activeModel();
    const line = findLine(model.edges, id);
    return line && getEdgeDeleteInfo(model, line);
  };
  const carrying = lineIds.filter((id) => {
    const info = infoOf(id);
    if (!info) logWarn('[EdgeDelete] Edge not found:', id);
    else if (info.affectedAttributes.length === 0) deleteLine(id);
    return !!info?.affectedAttributes.length;
  });
  // Attributes that they shared with lines that are gone now go with them.
  for (const id of carrying) {
    const info = infoOf(id);
    if (info && !questions.get().some((question) => question.kind === 'line' && question.id === id)) {
      questions.set([...questions.get(), { kind: 'line', id, info }]);
    }
  }
}

/** What is gone, or not on show in this mode, is selected no longer, also when it comes back. */
export function forgetGone(): void {
  const { selectedNodes, selectedEdges } = canvasState.get();
  if (selectedNodes.size + selectedEdges.size === 0) return;
  const model = activeModel();
  const { nodes, edges } = visibleParts(model.nodes, model.edges, store.getState().base.common.diagramMode);
  const present = (ids: ReadonlySet<string>, isThere: (id: string) => boolean) =>
    [...ids].every(isThere) ? ids : new Set([...ids].filter(isThere));
  canvasState.set({
    selectedNodes: present(selectedNodes, (id) => !!findNode(nodes, id)),
    selectedEdges: present(selectedEdges, (id) => !!findLine(edges, id)),
  });
}
