import type { ReactFlowInstance } from '@xyflow/react';
import { useEffect } from 'react';
import { useEvent } from '@/core/bus/useEvent';
import { useUndoRedo } from '@/core/history/useUndoRedo';
import { activeModel, useAppSelector } from '@/core/state/store';
import { installMarkerDiagnostics } from '@/diagram/diagnostics/markerDiagnostics';
import { installSaveDiagnosis } from '@/diagram/diagnostics/saveDiagnosis';
import { commitDrafts } from '@/diagram/moving/drafts';
import { answerRequests } from '@/diagram/requests/answerRequests';
import { forgetGone } from '@/diagram/selection/deletion';
import { canvasState } from '@/diagram/view/canvasState';
import { forgetQuestions } from '@/editing/questions';
import { useVisibleArea } from './useVisibleArea';
import { useWindowZoomGuard } from './useWheel';

/** A line stays marked only while the side panel tells of lines. */
function useLineFocus(): void {
  const isOnLine = useAppSelector((state) => state.base.common.focusInfo.focusArea === 'edge');
  useEffect(() => {
    if (!isOnLine) canvasState.set({ selectedEdges: new Set() });
  }, [isOnLine]);
}

/** The selection holds nothing that isn't on show. */
function useSelectionOfModel(): void {
  const nodes = useAppSelector((state) => state.base.common.modelInfo.nodes);
  const edges = useAppSelector((state) => state.base.common.modelInfo.edges);
  const diagramMode = useAppSelector((state) => state.base.common.diagramMode);
  // biome-ignore lint/correctness/useExhaustiveDependencies: with these something may have left the diagram
  useEffect(forgetGone, [nodes, edges, diagramMode]);
}

/** Answers everything that others ask of the diagram while it is on show. */
export function useCanvasEvents(canvas: ReactFlowInstance): void {
  // A box that has just been moved is a step of its own, and the first to be undone.
  useEvent('UNDO-EVENT', () => commitDrafts());
  useUndoRedo();
  useWindowZoomGuard();
  useLineFocus();
  useSelectionOfModel();
  useEffect(() => forgetQuestions, []);
  useEffect(() => {
    installMarkerDiagnostics();
    installSaveDiagnosis();
  }, []);
  useEffect(answerRequests, []);
  useVisibleArea(canvas);

  useEvent('GET-CURRENT-MODEL-DATA', (given, reply) => {
    if (!canvasState.get().isNodeDragging) commitDrafts();
    const { nodes, edges } = activeModel();
    reply?.({ viewport: canvas.getViewport(), ...given, nodes, edges });
  });
}
