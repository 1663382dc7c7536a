import type { ReactFlowInstance } from '@xyflow/react';
import { tellUser } from '@/core/bus/tellUser';
import { activeModel } from '@/core/state/store';
import { logWarn } from '@/core/support/logging';
import { commitDrafts } from '@/diagram/moving/drafts';
import { canvasState } from '@/diagram/view/canvasState';
import { editModel } from '@/editing/editModel';
import { addClip, type Clip, copyNodes, repeatClip } from '@/model/records/copyNodes';
import type { Point, Size } from '@/model/records/nodes';
import { selectNodes } from './selection';

const PASTE_STEP = 30;
const PASTE_PLACES = 10;

const NOTHING: Clip = { nodes: [], edges: [], attrs: [], exclusiveGroups: [], subtypeGroups: [] };
/** Stands on the system's clipboard for copied boxes, in place of what was copied there before. */
const NOTE = 'Kestrova 다이어그램에서 복사한 항목';

let copied = NOTHING;
/** Whether the note is on the system's clipboard. */
let isNoted = false;
let pasteCount = 0;

/** Whether boxes may have been copied after a picture that is on the system's clipboard. */
export const comeBeforePicture = (): boolean => copied.nodes.length > 0 && !isNoted;

/** Whether all that `event` has to paste is the note, which means nothing in a text field. */
export const isOnlyNote = ({ clipboardData }: ClipboardEvent): boolean =>
  clipboardData?.getData('text/plain') === NOTE;

/** What was copied stays with the page it was copied on; the next one may be another user's. */
export function forgetCopied(): void {
  copied = NOTHING;
}

function take(): boolean {
  commitDrafts();
  const { selectedNodes } = canvasState.get();
  const clip = copyNodes(activeModel(), selectedNodes);
  if (clip.nodes.length === 0) return false;
  copied = clip;
  isNoted = false;
  pasteCount = 0;
  return true;
}

async function note(): Promise<void> {
  const noted = copied;
  try {
    await navigator.clipboard.writeText(NOTE);
    isNoted = copied === noted;
  } catch (error) {
    logWarn('클립보드 복사 실패:', error);
  }
}

export function copyNode(): void {
  if (!take()) return;
  void note();
  tellUser('노드와 엣지가 복사되었습니다.');
}

/** Copies the selected boxes at Ctrl+C, whose event may write to the system's clipboard without a permission. */
export function copyByKey(event: ClipboardEvent): void {
  if (!event.clipboardData || !take()) return;
  event.clipboardData.setData('text/plain', NOTE);
  event.preventDefault();
  isNoted = true;
  tellUser('노드와 엣지가 복사되었습니다.');
}

function middleOf(nodes: Clip['nodes']): Point {
  const sum = nodes.reduce((total, { position }) => ({ x: total.x + position.x, y: total.y + position.y }), {
    x: 0,
    y: 0,
  });
  return { x: sum.x / nodes.length, y: sum.y / nodes.length };
}

/** What is now in the middle of a canvas that takes this much of the page. */
export function viewCentre(canvas: ReactFlowInstance, { width, height }: Size): Point {
  const { x, y, zoom } = canvas.getViewport();
  return { x: (width / 2 - x) / zoom, y: (height / 2 - y) / zoom };
}

/** Puts the copied boxes into the middle of the view; each further paste lies a little beside the last. */
export function pasteNode(canvas: ReactFlowInstance, view: Size): void {
  if (copied.nodes.length === 0) return;
  const offset = (pasteCount % PASTE_PLACES) * PASTE_STEP;
  pasteCount += 1;
  const centre = viewCentre(canvas, view);
  const middle = middleOf(copied.nodes);
  const clip = repeatClip(copied, {
    x: centre.x - middle.x + offset,
    y: centre.y - middle.y + offset,
  });
  if (!editModel((model) => addClip(model, clip))) return;
  selectNodes(clip.nodes.map((node) => node.id));
  tellUser('노드와 엣지가 붙여넣기되었습니다.');
}

export function duplicateNodes(canvas: ReactFlowInstance, view: Size): void {
  if (!take()) return;
  void note();
  pasteNode(canvas, view);
}
