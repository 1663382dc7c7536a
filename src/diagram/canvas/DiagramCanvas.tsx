import type { EdgeTypes } from '@xyflow/react';
import { TestScenarioPanel } from '@/diagram/testMode/TestScenarioPanel';
import { DeleteDialogs } from './DeleteDialogs';
import { FlowCanvas } from './FlowCanvas';

/** The diagram with its dialogs. */
export function DiagramCanvas({ edgeTypes }: { edgeTypes: EdgeTypes }) {
  return (
    <>
      <FlowCanvas edgeTypes={edgeTypes} />
      <DeleteDialogs />
      <TestScenarioPanel />
    </>
  );
}
