import type { Connection, Edge, FinalConnectionState, HandleType, OnConnectStartParams } from '@xyflow/react';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { connect, reconnect } from '@/editing/relationships';
import type { RelType } from '@/model/records/edges';
import { existingHandle } from '@/model/records/handles';
import { findLine } from '@/model/records/lookups';
import { dropSpot } from './dropSpot';
import { pickLineForGroup } from './groupEdit';
import { logReconnection } from './reconnectionLog';

interface Begin {
  nodeId: string | null;
  handleId: string | null;
  relType: RelType;
  isConfirmed: boolean;
}

let begin: Begin | undefined;
/** The end of a standing line is being pulled; the canvas tells of it as of a new line, too. */
let isReconnecting = false;

/** The keys held when the drag begins choose the kind of line: Shift non-identifying, Ctrl a suggestion. */
function onConnectStart(event: MouseEvent | TouchEvent, { nodeId, handleId }: OnConnectStartParams): void {
  const { relType } = store.getState().base.common;
  const isSuggestion = relType === 'UR' || event.ctrlKey || event.metaKey;
  begin = { nodeId, handleId, relType: event.shiftKey ? 'NR' : relType, isConfirmed: !isSuggestion };
  // During a drag lines ignore the pointer: nobody would tell that it has left the one it is over.
  setHovered(null);
}

/**
 * The canvas swaps the ends of a line that begins on a handle for entering lines. Which end is the
 * parent depends on where the hand began, so that is put right here.
 */
function onConnect({ source, target, sourceHandle, targetHandle }: Connection): void {
  if (!begin) return;
  const isSwapped = begin.nodeId !== source || begin.handleId !== sourceHandle;
  const [from, to] = isSwapped
    ? [
        { id: target, handle: targetHandle },
        { id: source, handle: sourceHandle },
      ]
    : [
        { id: source, handle: sourceHandle },
        { id: target, handle: targetHandle },
      ];
  draw(begin, from, to);
}

interface End {
  id: string;
  handle: string | null;
}

/** The hand leads from the child to its parent. */
const draw = ({ relType, isConfirmed }: Begin, child: End, parent: End) =>
  connect({
    source: parent.id,
    target: child.id,
    sourceHandle: existingHandle('source', parent.handle),
    targetHandle: existingHandle('target', child.handle),
    relType,
    isConfirmed,
  });

/** Nobody has to aim at a handle: let go anywhere over a box, the line takes the nearest free one. */
function onConnectEnd(event: MouseEvent | TouchEvent, { isValid, from }: FinalConnectionState): void {
  const began = begin;
  begin = undefined;
  if (isValid || isReconnecting || !began?.nodeId) return;
  const to = dropSpot(event, activeModel().edges, began.nodeId, from);
  if (to) draw(began, { id: began.nodeId, handle: began.handleId }, to);
}

/**
 * A finger tells its way only to the handle that it began on, and that leaves the page once another box is near. So it is
 * passed on as that of a mouse. With a second finger the view is meant: the line then ends nowhere.
 */
export function followFinger({ target: handle }: { target: EventTarget }): void {
  if (!(handle instanceof HTMLElement && handle.matches('.entity-handle'))) return;
  const touch = new AbortController();
  const follow = ({ type, touches, changedTouches: [finger] }: TouchEvent) => {
    const isMoving = type === 'touchmove' && touches.length === 1;
    const isLetGo = type === 'touchend' && touches.length === 0;
    if (!isMoving) touch.abort();
    if (!isMoving && !isLetGo) begin = undefined;
    document.dispatchEvent(new MouseEvent(isMoving ? 'mousemove' : 'mouseup', finger));
  };
  for (const type of ['touchmove', 'touchend', 'touchcancel'] as const)
    handle.addEventListener(type, follow, { signal: touch.signal });
}

const onReconnectStart = (): void => {
  isReconnecting = true;
};

/** `fixed`: the end that stays. */
function onReconnectEnd(
  event: MouseEvent | TouchEvent,
  edge: Edge,
  fixed: HandleType,
  { isValid, from }: FinalConnectionState,
): void {
  isReconnecting = false;
  if (isValid) return;
  const others = activeModel().edges.filter((line) => line.id !== edge.id);
  const to = dropSpot(event, others, edge[fixed], from);
  if (!to) return;
  const { source, target, sourceHandle = null, targetHandle = null } = edge;
  onReconnect(
    edge,
    fixed === 'source'
      ? { source, sourceHandle, target: to.id, targetHandle: existingHandle('target', to.handle) }
      : { source: to.id, sourceHandle: existingHandle('source', to.handle), target, targetHandle },
  );
}

function onReconnect(edge: Edge, { source, target, sourceHandle, targetHandle }: Connection): void {
  const old = findLine(activeModel().edges, edge.id);
  const ends = { source, target, sourceHandle: sourceHandle ?? '', targetHandle: targetHandle ?? '' };
  const answer = reconnect(edge.id, ends);
  if (old && answer.isDone) logReconnection(old, answer.line);
}

const setHovered = (lineId: string | null): void => {
  store.dispatch(commonActions.setHoveredEdgeId(lineId));
};

const onEdgeMouseEnter = (_event: unknown, { id }: Edge): void => setHovered(id);
const onEdgeMouseLeave = (): void => setHovered(null);

function onEdgeDoubleClick(event: Pick<MouseEvent, 'stopPropagation'>, { id }: Edge): void {
  event.stopPropagation();
  const line = findLine(activeModel().edges, id);
  if (line) pickLineForGroup(line);
}

/** The gestures on lines, for the canvas. */
export const connectionHandlers = {
  onConnectStart,
  onConnect,
  onConnectEnd,
  onReconnect,
  onReconnectStart,
  onReconnectEnd,
  onEdgeMouseEnter,
  onEdgeMouseLeave,
  onEdgeDoubleClick,
};
