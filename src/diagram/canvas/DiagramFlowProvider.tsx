import { type EdgeTypes, ReactFlowProvider } from '@xyflow/react';
import { RelationshipEdge } from '@/diagram/relationships/RelationshipEdge';
import { DiagramCanvas } from './DiagramCanvas';
import { useComputedGeometry } from './useComputedGeometry';

const edgeTypes: EdgeTypes = { custom: RelationshipEdge as EdgeTypes[string] };

function CanvasWithGeometry() {
  useComputedGeometry();
  return <DiagramCanvas edgeTypes={edgeTypes} />;
}

/** The canvas with its own state; the model itself is in the store. */
export function DiagramFlowProvider() {
  return (
    <ReactFlowProvider>
      <CanvasWithGeometry />
    </ReactFlowProvider>
  );
}
