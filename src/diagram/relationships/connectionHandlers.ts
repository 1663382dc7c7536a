import type { Connection, Edge, OnConnectStartParams } from '@xyflow/react';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { connect, reconnect } from '@/editing/relationships';
import type { RelType } from '@/model/records/edges';
import { existingHandle } from '@/model/records/handles';
import { findLine } from '@/model/records/lookups';
import { pickLineForGroup } from './groupEdit';
import { logReconnection } from './reconnectionLog';

interface Begin {
  nodeId: string | null;
  handleId: string | null;
  relType: RelType;
  isConfirmed: boolean;
}

let begin: Begin | undefined;

/** The keys held when the drag begins choose the kind of line: Shift non-identifying, Ctrl a suggestion. */
function onConnectStart(event: MouseEvent | TouchEvent, { nodeId, handleId }: OnConnectStartParams): void {
  const { relType } = store.getState().base.common;
  const isSuggestion = relType === 'UR' || event.ctrlKey || event.metaKey;
  begin = { nodeId, handleId, relType: event.shiftKey ? 'NR' : relType, isConfirmed: !isSuggestion };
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
  connect({
    source: from.id,
    target: to.id,
    sourceHandle: existingHandle('source', from.handle),
    targetHandle: existingHandle('target', to.handle),
    relType: begin.relType,
    isConfirmed: begin.isConfirmed,
  });
}

const onConnectEnd = (): void => {
  begin = undefined;
};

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
  onEdgeMouseEnter,
  onEdgeMouseLeave,
  onEdgeDoubleClick,
};
