import { tellUser } from '@/core/bus/tellUser';
import type { HistoryEntry } from '@/core/history/historyManager';
import { newestStep } from '@/core/history/recording';
import { activeModel } from '@/core/state/store';
import { canvasState } from '@/diagram/view/canvasState';
import { editModel } from '@/editing/editModel';
import { addClip, copyNodes, repeatClip } from '@/model/records/copyNodes';
import { commitDrafts } from './drafts';

/** The box dragged with Ctrl, noted at the press. At the first movement it leaves a copy behind: then `isDone`. */
let dragged: { id: string; step?: HistoryEntry; isDone: boolean } | undefined;

/** True for selected boxes while one outside the selection is dragged with Ctrl: only that one moves. */
export function isHeldBack(nodeId: string): boolean {
  return !!dragged && nodeId !== dragged.id && !canvasState.get().selectedNodes.has(dragged.id);
}

export function beginDrag(event: { ctrlKey: boolean; metaKey: boolean }, nodeId: string): void {
  dragged = event.ctrlKey || event.metaKey ? { id: nodeId, isDone: false } : undefined;
  // The copies stay where the boxes are seen, not where they were before they last moved.
  if (dragged) commitDrafts();
}

/** Leaves copies of the dragged boxes where the drag began. */
export function leaveCopies(): void {
  if (!dragged || dragged.isDone) return;
  dragged.isDone = true;
  const { selectedNodes } = canvasState.get();
  const ids = selectedNodes.has(dragged.id) ? selectedNodes : new Set([dragged.id]);
  const clip = repeatClip(copyNodes(activeModel(), ids), { x: 0, y: 0 });
  editModel((model) => addClip(model, clip));
  dragged.step = newestStep(activeModel());
  tellUser('노드가 복제되었습니다. (Ctrl+드래그)');
}

export function endDrag(): void {
  if (dragged?.isDone) {
    // The copies and the way of the boxes are one step: half of it undone would hide each box behind its copy.
    const amend = !!dragged.step && newestStep(activeModel()) === dragged.step;
    commitDrafts((change) => editModel(change, { amend }));
    canvasState.set({ selectedNodes: new Set(), selectedEdges: new Set() });
  }
  dragged = undefined;
}
