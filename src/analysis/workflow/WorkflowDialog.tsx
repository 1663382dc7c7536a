import { FloatingPanel, type FloatingPanelProps } from '@/ui/kit';
import type { StepResults, Workflow } from './defineWorkflow';
import { OpenWorkflow } from './OpenWorkflow';
import { useFullSize } from './useFullSize';

export interface WorkflowWindowProps extends Pick<FloatingPanelProps, 'isOpen' | 'calls'> {
  onClose: () => void;
}

interface Props<Results> extends WorkflowWindowProps {
  workflow: Workflow<Results>;
  /** Takes the place of the workflow's own title, to name what is worked on. */
  title?: string;
}

/**
 * The window of a multi-step analysis. It leaves the diagram in use, and closing it leaves the steps at work.
 * Keep it on the page while closed, and it remembers its size.
 */
export function WorkflowDialog<Results = StepResults>({
  workflow,
  isOpen,
  calls,
  onClose,
  title,
}: Props<Results>) {
  const { width = 1000, height = 680 } = workflow;
  const { isFullSize, toggleSize, frame } = useFullSize({ width, height });
  return (
    <FloatingPanel
      isOpen={isOpen}
      calls={calls}
      minWidth={600}
      minHeight={400}
      data-writes-models={workflow.writesModels}
      {...frame}
    >
      <OpenWorkflow
        // The window doesn't look into the results, so their type may be lost here.
        workflow={workflow as unknown as Workflow}
        title={title ?? workflow.title}
        isFullSize={isFullSize}
        onToggleSize={toggleSize}
        onClose={onClose}
      />
    </FloatingPanel>
  );
}
