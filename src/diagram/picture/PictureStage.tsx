import {
  ConnectionMode,
  type Edge,
  type Node,
  type NodeTypes,
  ReactFlow,
  ViewportPortal,
} from '@xyflow/react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import { type RootState, store } from '@/core/state/store';
import { giveWay } from '@/core/support/breathe';
import { edgeTypes } from '@/diagram/canvas/elementTypes';
import { EntityNode } from '@/diagram/nodes/EntityNode';
import { ImageNode } from '@/diagram/nodes/ImageNode';
import { MemoNode } from '@/diagram/nodes/MemoNode';
import { GlobalEdgeMarkers } from '@/diagram/relationships/GlobalEdgeMarkers';
import { GroupDrawings } from '@/diagram/relationships/GroupOverlays';

/** Boxes as wide as their text get no wider than this. */
const SIDE = 10_000;
/** Zoomed out so far that no line is out of view: those that are get cut off. */
const ZOOM = 1e-6;
const VIEWPORT = { x: SIDE / 2, y: SIDE / 2, zoom: ZOOM };

/** Without the handles at the pointer, and never a part of the far picture. */
const nodeTypes = { entityNode: EntityNode, memoNode: MemoNode, imageNode: ImageNode } as NodeTypes;

const NO_KEYS = {
  deleteKeyCode: null,
  selectionKeyCode: null,
  multiSelectionKeyCode: null,
  panActivationKeyCode: null,
  zoomActivationKeyCode: null,
  disableKeyboardA11y: true,
};

interface Part {
  nodes: Node[];
  edges?: Edge[];
  /** Arcs and subtype groups between the boxes, and the ends that all lines share. */
  hasDrawings?: boolean;
}

/**
 * A second canvas behind the page, on which the parts of a picture stand one after the other while the user's own
 * stays as it is. It shows the models as they are in `state`, whatever happens to them meanwhile.
 */
export function openStage(state: RootState) {
  const host = document.createElement('div');
  host.inert = true;
  host.style.cssText = `position: fixed; top: 0; left: 0; width: ${SIDE}px; height: ${SIDE}px;
    overflow: hidden; visibility: hidden; content-visibility: hidden`;
  document.body.append(host);
  const root = createRoot(host);
  const frozen = { ...store, getState: () => state, subscribe: () => () => {} };
  return {
    /** Puts these boxes and lines on the canvas, and answers with the layer that holds them. */
    async show({ nodes, edges = [], hasDrawings = false }: Part): Promise<HTMLElement> {
      flushSync(() =>
        root.render(
          <Provider store={frozen}>
            <ReactFlow
              nodes={nodes}
              edges={edges}
              nodeTypes={nodeTypes}
              edgeTypes={edgeTypes}
              connectionMode={ConnectionMode.Loose}
              // The canvas measures itself only where it can be seen.
              width={SIDE}
              height={SIDE}
              defaultViewport={VIEWPORT}
              minZoom={ZOOM}
              {...NO_KEYS}
              proOptions={{ hideAttribution: true }}
            >
              {hasDrawings && (
                <ViewportPortal>
                  <GlobalEdgeMarkers />
                  <GroupDrawings />
                </ViewportPortal>
              )}
            </ReactFlow>
          </Provider>,
        ),
      );
      // The canvas takes over new boxes and lines only after it was drawn, and then draws them.
      await giveWay();
      return host.querySelector<HTMLElement>('.react-flow__viewport') as HTMLElement;
    },

    /** Lays out what is on the canvas while `read` measures it: hidden as it is, all would be 0 wide. */
    measure(read: () => void): void {
      host.style.contentVisibility = 'visible';
      read();
      host.style.contentVisibility = 'hidden';
    },

    close(): void {
      root.unmount();
      host.remove();
    },
  };
}
