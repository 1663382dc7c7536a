import type { EdgeTypes } from '@xyflow/react';
import { FlowCanvas } from './FlowCanvas';

/** The diagram with its dialogs. */
export function DiagramCanvas({ edgeTypes }: { edgeTypes: EdgeTypes }) {
  return <FlowCanvas edgeTypes={edgeTypes} />;
}
