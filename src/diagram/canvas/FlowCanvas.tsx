import {
  Background,
  BackgroundVariant,
  ConnectionMode,
  type Edge,
  type EdgeTypes,
  type Node,
  ReactFlow,
  useReactFlow,
  useStore,
  useStoreApi,
} from '@xyflow/react';
import { Maximize, Minus, Plus } from 'lucide-react';
import { type PointerEvent, useMemo, useRef } from 'react';
import '@xyflow/react/dist/style.css';
import { EventBus } from '@/core/bus/EventBus';
import { commonActions } from '@/core/state/commonSlice';
import { store, useAppSelector } from '@/core/state/store';
import { connectionHandlers } from '@/diagram/relationships/connectionHandlers';
import { GlobalEdgeMarkers } from '@/diagram/relationships/GlobalEdgeMarkers';
import { RelationshipConnectionLine } from '@/diagram/relationships/RelationshipConnectionLine';
import type { DiagramNode } from '@/model/records/nodes';
import { classNames } from '@/ui/kit';
import { canvasState, useCanvasState } from './canvasState';
import { changeHandlers, focusModel } from './changeHandlers';
import { DiagramMap } from './DiagramMap';
import { FarPicture, useIsFar } from './FarPicture';
import { nodeTypes } from './nodeTypes';
import { entityNear, lineNear } from './pointerTarget';
import { useCanvasEvents } from './useCanvasEvents';
import { useCanvasLists } from './useCanvasLists';
import { useIsModifierHeld } from './useModifierKeys';
import { useShownModel } from './useShownModel';
import { useViewportMemory } from './useViewportMemory';
import './diagram.css';

const DEFAULT_EDGE = { type: 'custom', animated: false, interactionWidth: 10 };
const DELETE_KEYS = ['Backspace', 'Delete'];
/** A line is hit from this far away, in pixels of the screen. */
const LINE_REACH = 8;

const ON_ELEMENT = '.react-flow__node, .react-flow__edge, .react-flow__edgeupdater, .react-flow__handle';

const onMoveStart = (event: unknown) => {
  const target = event instanceof Event ? event.target : null;
  if (target instanceof Element && target.closest(ON_ELEMENT)) return;
  canvasState.set({ isViewportMoving: true });
};

function onNodeClick(_event: unknown, node: Node): void {
  if (node.type === 'memoNode') return;
  const record = node as unknown as DiagramNode;
  const text = (value: unknown) => (typeof value === 'string' ? value : '');
  const entityName = text(record.data.entityName);
  store.dispatch(
    commonActions.setFocusInfo({
      focusArea: 'entity',
      focusName: entityName,
      focusDescription: text(record.data.entityDescription),
      id: node.id,
    }),
  );
  store.dispatch(
    commonActions.setEntityInfo({
      id: node.id,
      data: {
        entityId: node.id,
        entityName,
        entityDescription: text(record.data.entityDescription),
        physicalName: text(record.data.physicalName),
      },
      entityType: '',
    }),
  );
}

function onEdgeClick(_event: unknown, edge: Edge): void {
  store.dispatch(
    commonActions.setFocusInfo({ focusArea: 'edge', focusName: edge.id, focusDescription: '', id: edge.id }),
  );
}

function onPaneClick(): void {
  canvasState.set({ selectedNodes: new Set(), selectedEdges: new Set() });
  focusModel();
  EventBus.emit('EDGE_MENU_CLOSE_ALL');
}

/** Project and model, in the background of the diagram. */
function DiagramTitle() {
  const title = useAppSelector(({ base: { common } }) => {
    const { projectNm, modelName } = common.modelInfo;
    return projectNm ? `${projectNm} / ${modelName}` : modelName;
  });
  return title ? <div className="diagram-title">{title}</div> : null;
}

function ZoomButtons() {
  const { zoomIn, zoomOut, fitView } = useReactFlow();
  return (
    <div className="diagram-zoom">
      <button type="button" title="확대" aria-label="확대" onClick={() => zoomIn({ duration: 800 })}>
        <Plus size={16} />
      </button>
      <button type="button" title="축소" aria-label="축소" onClick={() => zoomOut({ duration: 800 })}>
        <Minus size={16} />
      </button>
      <button
        type="button"
        title="전체 보기"
        aria-label="전체 보기"
        onClick={() => fitView({ duration: 1000 })}
      >
        <Maximize size={15} />
      </button>
    </div>
  );
}

/** The lines that take the pointer. Far away only those in use: the others are in the picture. */
function useMountedLines(edges: Edge[], isFar: boolean): Edge[] {
  const isSelecting = useStore((state) => state.userSelectionActive);
  const nearLine = useCanvasState((state) => state.nearLine);
  return useMemo(
    () => (isFar && !isSelecting ? edges.filter((edge) => edge.selected || edge.id === nearLine) : edges),
    [edges, isFar, isSelecting, nearLine],
  );
}

export function FlowCanvas({ edgeTypes }: { edgeTypes: EdgeTypes }) {
  const canvas = useReactFlow();
  const api = useStoreApi();
  const isFar = useIsFar();
  const { nodes, edges } = useCanvasLists();
  const mountedLines = useMountedLines(edges, isFar);
  const isModifierHeld = useIsModifierHeld();
  const isMoving = useCanvasState((state) => state.isViewportMoving || state.isNodeDragging);
  const isWhole = useCanvasState((state) => state.isWhole);
  const frame = useRef(0);

  useShownModel(canvas);
  useCanvasEvents(canvas);
  const { handleMoveEnd } = useViewportMemory(canvas);

  const followPointer = ({ clientX, clientY, buttons }: PointerEvent) => {
    if (frame.current || (buttons > 0 && !api.getState().connection.inProgress)) return;
    frame.current = requestAnimationFrame(() => {
      frame.current = 0;
      const point = canvas.screenToFlowPosition({ x: clientX, y: clientY }, { snapToGrid: false });
      const state = api.getState();
      const nearNode = entityNear(state, point);
      const reach = LINE_REACH / state.transform[2];
      const nearLine = isFar && !nearNode ? lineNear(edges, state.nodeLookup, point, reach) : undefined;
      canvasState.set({ nearNode, nearLine });
    });
  };

  return (
    <div className={classNames('diagram-canvas', isMoving && 'is-moving')} onPointerMove={followPointer}>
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
        onMoveEnd={(event, viewport) => {
          canvasState.set({ isViewportMoving: false });
          handleMoveEnd(event, viewport);
        }}
        onNodeClick={onNodeClick}
        onEdgeClick={onEdgeClick}
        onPaneClick={onPaneClick}
        selectionKeyCode={null}
        selectionOnDrag={isModifierHeld}
        panOnDrag={!isModifierHeld}
        deleteKeyCode={DELETE_KEYS}
        selectNodesOnDrag={false}
        // With a threshold the box would lag behind the pointer by the first movement.
        nodeDragThreshold={0}
        onlyRenderVisibleElements={!isWhole}
        minZoom={0.1}
        maxZoom={4}
        defaultEdgeOptions={DEFAULT_EDGE}
        connectionMode={ConnectionMode.Loose}
        reconnectRadius={30}
        disableKeyboardA11y
        proOptions={{ hideAttribution: true }}
      >
        <Background variant={BackgroundVariant.Dots} gap={25} />
        {isFar && <FarPicture nodes={nodes} edges={edges} />}
      </ReactFlow>
      <DiagramTitle />
      {nodes.length > 0 && <DiagramMap nodes={nodes} />}
      <ZoomButtons />
    </div>
  );
}
