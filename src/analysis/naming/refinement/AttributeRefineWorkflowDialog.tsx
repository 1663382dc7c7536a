/*
 * Opens the workflow dialog on the refinement of attribute names, which is defined once at module
 * load and shared by each render.
 */
import { WorkflowDialog, type WorkflowWindowProps } from '@/analysis/workflow/WorkflowDialog';
import { defineRefinement } from './defineRefinement';
import { ATTRIBUTE_NAMES } from './nameKinds';

const refinement = defineRefinement(ATTRIBUTE_NAMES);

export default function AttributeRefineWorkflowDialog(props: WorkflowWindowProps) {
  return <WorkflowDialog workflow={refinement} {...props} />;
}
