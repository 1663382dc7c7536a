/*
 * Opens the workflow dialog on the refinement of entity names, which is defined once at module
 * load and shared by each render.
 */
import { WorkflowDialog, type WorkflowWindowProps } from '@/analysis/workflow/WorkflowDialog';
import { defineRefinement } from './defineRefinement';
import { ENTITY_NAMES } from './nameKinds';

const refinement = defineRefinement(ENTITY_NAMES);

export default function EntityRefineWorkflowDialog(props: WorkflowWindowProps) {
  return <WorkflowDialog workflow={refinement} {...props} />;
}
