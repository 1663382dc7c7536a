import { type EdgeTypes, ReactFlowProvider } from '@xyflow/react';
import { RelationshipDialogs } from '@/diagram/relationships/RelationshipDialogs';
import { RelationshipEdge } from '@/diagram/relationships/RelationshipEdge';
import { useEdgeHandlers } from '@/diagram/relationships/useEdgeHandlers';
import { DiagramCanvas } from './DiagramCanvas';
import { useComputedGeometry } from './useComputedGeometry';

const edgeTypes: EdgeTypes = { custom: RelationshipEdge as EdgeTypes[string] };

function CanvasWithGeometry() {
  useComputedGeometry();
  useEdgeHandlers();
  return (
    <>
      <DiagramCanvas edgeTypes={edgeTypes} />
      <RelationshipDialogs />
    </>
  );
}

/** The canvas with its own state; the model itself is in the store. */
export function DiagramFlowProvider() {
  return (
    <ReactFlowProvider>
      <CanvasWithGeometry />
    </ReactFlowProvider>
  );
}
