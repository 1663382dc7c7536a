import {
  Background,
  BackgroundVariant,
  ConnectionMode,
  type Edge,
  type Node,
  type OnNodeDrag,
  ReactFlow,
  SelectionMode,
  useReactFlow,
  type Viewport,
} from '@xyflow/react';
import { type MouseEvent, useRef } from 'react';
import { EventBus } from '@/core/bus/EventBus';
import { commonActions } from '@/core/state/commonSlice';
import { focusEntity } from '@/core/state/focusEntity';
import { activeModel, store } from '@/core/state/store';
import { FarPicture } from '@/diagram/far/FarPicture';
import { useIsFar, usePresence } from '@/diagram/far/usePresence';
import { changeHandlers } from '@/diagram/moving/changeHandlers';
import { beginDrag, endDrag } from '@/diagram/moving/dragCopies';
import { useGrabMode } from '@/diagram/moving/useGrabMode';
import { connectionHandlers, followFinger } from '@/diagram/relationships/connectionHandlers';
import { GlobalEdgeMarkers } from '@/diagram/relationships/GlobalEdgeMarkers';
import { GroupOverlays } from '@/diagram/relationships/GroupOverlays';
import { RelationshipConnectionLine } from '@/diagram/relationships/RelationshipConnectionLine';
import { handleSelectionEnd, handleSelectionStart } from '@/diagram/selection/boxSelection';
import { SelectionOverlays } from '@/diagram/selection/SelectionOverlays';
import { clearAllSelection, selectClicked, selectNodes } from '@/diagram/selection/selection';
import { useClipboard } from '@/diagram/selection/useClipboard';
import { canvasState, useCanvasState } from '@/diagram/view/canvasState';
import { bringIntoView } from '@/diagram/view/wantedPlace';
import { findNode } from '@/model/records/lookups';
import { isEntity } from '@/model/records/nodes';
import { classNames } from '@/ui/kit';
import { DiagramTitle, LEAST_ZOOM, ZoomButtons } from './CanvasCorners';
import { DiagramActionPanel } from './DiagramActionPanel';
import { DiagramMap } from './DiagramMap';
import { edgeTypes, nodeTypes } from './elementTypes';
import { rememberViewport } from './rememberViewport';
import { useCanvasEvents } from './useCanvasEvents';
import { useCanvasKeyboardShortcuts } from './useCanvasKeyboardShortcuts';
import { useCanvasLists } from './useCanvasLists';
import { useHeldKeys } from './useHeldKeys';
import { useJumps } from './useJumps';
import { useMountedLines } from './useMountedLines';
import { usePointerTarget } from './usePointerTarget';
import { useShownModel } from './useShownModel';
import { useModifierWheel } from './useWheel';
import './diagram.css';

const DEFAULT_EDGE = { type: 'custom', animated: false, interactionWidth: 10 };

const ON_ELEMENT = '.react-flow__node, .react-flow__edge, .react-flow__handle';

/** Text marked beside the canvas would stay so, since the canvas keeps presses from the browser. */
function unmarkText(): void {
  const marked = getSelection();
  if (marked?.isCollapsed === false) marked.removeAllRanges();
}

const onMoveStart = (event: unknown) => {
  const pressed = event instanceof Event && event.type !== 'wheel' ? event.target : null;
  if (pressed instanceof Element && pressed.closest(ON_ELEMENT)) return;
  canvasState.set({ isViewportMoving: true });
};

function onMoveEnd(_event: unknown, viewport: Viewport): void {
  canvasState.set({ isViewportMoving: false });
  rememberViewport(viewport);
}

function onNodeClick(event: MouseEvent, node: Node): void {
  if (event.altKey && node.type !== 'memoNode') {
    selectNodes([node.id]);
    EventBus.emit('COPY-PICTURE');
    return;
  }
  selectClicked(event, node.id);
  const record = findNode(activeModel().nodes, node.id);
  if (record && isEntity(record)) focusEntity(node.id);
}

/** A double click far away finds no text to type in: it brings the box near instead. */
function comeNear(_event: unknown, { id, type }: Node): void {
  if (type === 'entityNode') bringIntoView(id);
}

function onEdgeClick(_event: unknown, edge: Edge): void {
  store.dispatch(commonActions.setFocusInfo({ focusArea: 'edge', id: edge.id }));
}

const onNodeDragStart: OnNodeDrag = (event, node) => beginDrag(event, node.id);

/**
 * The canvas with everything that lies on it. What it hands to ReactFlow has to stay the same from one drawing
 * to the next: a function made anew redraws every box in view, at every step of a drag.
 */
export function FlowCanvas() {
  const canvas = useReactFlow();
  // Coming near, lines wait until the boxes are there. Going far, they leave the page at once: a view that widens
  // would add more of them with each frame.
  const isPictured = usePresence() === 'pictured';
  const isFar = useIsFar() || isPictured;
  const { nodes, edges } = useCanvasLists();
  const mountedLines = useMountedLines(nodes, edges, isFar);
  const host = useRef<HTMLDivElement>(null);
  const grabLabel = useRef<HTMLDivElement>(null);
  const held = useHeldKeys();
  const isGrabMode = useGrabMode(canvas, host, grabLabel);
  const isBoxing = !isGrabMode && (held.ctrl || held.shift || held.alt);
  const isMoving = useCanvasState((state) => state.isViewportMoving || state.isNodeDragging);

  const followPointer = usePointerTarget(canvas, edges, isFar);
  useShownModel(canvas, host);
  useJumps(canvas, nodes);
  useCanvasEvents(canvas);
  useCanvasKeyboardShortcuts();
  useClipboard(canvas);
  useModifierWheel(canvas, host);

  return (
    <div
      ref={host}
      className={classNames(
        'diagram-canvas',
        isMoving && 'is-moving',
        isFar && 'is-far',
        isGrabMode && 'is-grabbing',
        held.alt && 'is-picturing',
        // With Ctrl a click adds a line to the selection.
        isBoxing && !held.ctrl && 'is-boxing',
      )}
      onPointerMove={followPointer}
      // A finger hovers nowhere: the box that it taps is the near one. The click of a key has no place.
      onClickCapture={(click) => click.detail > 0 && followPointer(click)}
      onTouchStart={followFinger}
      onMouseDownCapture={unmarkText}
    >
      <GlobalEdgeMarkers />
      <ReactFlow
        nodes={nodes}
        edges={mountedLines}
        nodeTypes={nodeTypes}
        edgeTypes={edgeTypes}
        {...changeHandlers}
        {...connectionHandlers}
        connectionLineComponent={RelationshipConnectionLine}
        onMoveStart={onMoveStart}
        onMoveEnd={onMoveEnd}
        onNodeClick={onNodeClick}
        onNodeDoubleClick={isFar ? comeNear : undefined}
        onEdgeClick={onEdgeClick}
        onNodeDragStart={onNodeDragStart}
        onNodeDragStop={endDrag}
        onPaneClick={clearAllSelection}
        paneClickDistance={10}
        // A double click picks lines for a group; next to a line it must not throw the view about.
        zoomOnDoubleClick={false}
        selectionKeyCode={null}
        selectionOnDrag={isBoxing}
        panOnDrag={!isBoxing && !isGrabMode}
        selectionMode={SelectionMode.Partial}
        onSelectionStart={handleSelectionStart}
        onSelectionEnd={handleSelectionEnd}
        elementsSelectable={!isGrabMode}
        nodesDraggable={!isGrabMode}
        nodesConnectable={!isGrabMode}
        deleteKeyCode={null}
        selectNodesOnDrag={false}
        // With a threshold the box would lag behind the pointer by the first movement.
        nodeDragThreshold={0}
        onlyRenderVisibleElements
        minZoom={LEAST_ZOOM}
        maxZoom={4}
        defaultEdgeOptions={DEFAULT_EDGE}
        connectionMode={ConnectionMode.Loose}
        disableKeyboardA11y
        proOptions={{ hideAttribution: true }}
      >
        {/* From far away the dots are a haze that costs more than all boxes. */}
        {!isFar && <Background variant={BackgroundVariant.Dots} gap={25} />}
        <DiagramTitle />
        <GroupOverlays />
        {isFar && <FarPicture nodes={nodes} edges={edges} />}
      </ReactFlow>
      <SelectionOverlays nodes={nodes} />
      {isGrabMode && (
        <div ref={grabLabel} className="grab-label">
          Grab Mode Ready
        </div>
      )}
      {nodes.length > 0 && <DiagramMap nodes={nodes} />}
      <ZoomButtons />
      <DiagramActionPanel />
    </div>
  );
}
