import { useMemo, useState } from 'react';
import { useAppSelector } from '@/core/state/store';
import type { ViewMode } from '@/model/layout/boxSize';
import { useCanvasState } from './canvasState';
import { createNodeView, forCanvas, visibleParts } from './canvasView';

/** The active model's boxes and lines as the canvas shows them. */
export function useCanvasLists() {
  const modelNodes = useAppSelector((state) => state.base.common.modelInfo.nodes);
  const modelEdges = useAppSelector((state) => state.base.common.modelInfo.edges);
  const attrs = useAppSelector((state) => state.base.common.modelInfo.attrs);
  const diagramMode = useAppSelector((state) => state.base.common.diagramMode);
  const viewMode = useAppSelector((state) => state.base.common.viewMode) as ViewMode;
  const selectedNodes = useCanvasState((state) => state.selectedNodes);
  const selectedEdges = useCanvasState((state) => state.selectedEdges);
  const drafts = useCanvasState((state) => state.drafts);
  const fittedWidths = useCanvasState((state) => state.fittedWidths);
  const [viewNodes] = useState(createNodeView);

  const visible = useMemo(
    () => visibleParts(modelNodes, modelEdges, diagramMode),
    [modelNodes, modelEdges, diagramMode],
  );
  const nodes = useMemo(
    () =>
      viewNodes({ nodes: visible.nodes, attrs, viewMode, state: { selectedNodes, drafts, fittedWidths } }),
    [viewNodes, visible, attrs, viewMode, selectedNodes, drafts, fittedWidths],
  );
  const edges = useMemo(
    () => visible.edges.map((edge) => forCanvas(edge, selectedEdges.has(edge.id))),
    [visible, selectedEdges],
  );
  return { nodes, edges };
}
