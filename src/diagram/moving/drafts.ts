import { activeModel, store } from '@/core/state/store';
import { canvasState, type Draft } from '@/diagram/view/canvasState';
import { editModel } from '@/editing/editModel';
import type { ModelRecord } from '@/model/records/model';
import { type DiagramNode, isEntity } from '@/model/records/nodes';
import { adjustEdgeHandles } from '@/model/relationships/assignEdgeHandles';

/** A second drag within this time joins the first: both are written together. */
export const COMMIT_DELAY_MS = 50;

let timer: ReturnType<typeof setTimeout> | undefined;

export function holdDrafts(): void {
  clearTimeout(timer);
  timer = undefined;
}

/** Writes the new places once nothing has moved for `delay`. */
export function commitDraftsSoon(delay = COMMIT_DELAY_MS): void {
  holdDrafts();
  timer = setTimeout(() => commitDrafts(), delay);
}

/** Shows boxes moved by so much; `commitDrafts` writes their new places into the model. */
export function shiftNodes(ids: ReadonlySet<string>, dx: number, dy: number): void {
  holdDrafts();
  const drafts = new Map(canvasState.get().drafts);
  for (const { id, position } of activeModel().nodes) {
    if (!ids.has(id)) continue;
    const draft = drafts.get(id);
    const { x, y } = draft?.position ?? position;
    drafts.set(id, { ...draft, position: { x: x + dx, y: y + dy } });
  }
  canvasState.set({ drafts });
}

function withDraft<Node extends DiagramNode>(node: Node, draft: Draft | undefined): Node {
  if (!draft) return node;
  const { position = node.position, size } = draft;
  const isMoved = position.x !== node.position?.x || position.y !== node.position?.y;
  const data = !size || isEntity(node) ? node.data : { ...node.data, ...size };
  if (!isMoved && data === node.data) return node;
  return { ...node, position: isMoved ? position : node.position, data };
}

/** What becomes of `model` when its boxes move; the lines follow if the user wants them to. */
export function moveNodes(model: ModelRecord, nodes: DiagramNode[]): Partial<ModelRecord> | undefined {
  const moved = nodes.filter((node, i) => node !== model.nodes[i]);
  if (moved.length === 0) return undefined;
  if (!store.getState().base.common.autoAdjustEdges) return { nodes };
  const movedIds = new Set(moved.map((node) => node.id));
  return { nodes, edges: adjustEdgeHandles({ nodes, edges: model.edges }, movedIds) };
}

/** The parts of `model` that the drafts change. */
function withDrafts(model: ModelRecord): Partial<ModelRecord> | undefined {
  const { drafts } = canvasState.get();
  return moveNodes(
    model,
    model.nodes.map((node) => withDraft(node, drafts.get(node.id))),
  );
}

/** Writes all moved and resized boxes into the model, in one step unless `write` does otherwise. */
export function commitDrafts(write: (change: typeof withDrafts) => unknown = editModel): void {
  holdDrafts();
  if (canvasState.get().drafts.size === 0) return;
  write(withDrafts);
  canvasState.set({ drafts: new Map() });
}
