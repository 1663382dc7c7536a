import { useFullSize } from '@/analysis/workflow/useFullSize';
import type { WorkflowWindowProps } from '@/analysis/workflow/WorkflowDialog';
import { FloatingPanel } from '@/ui/kit';
import { DictionaryManager } from './DictionaryManager';

/** Where the user keeps his standard dictionaries in order, with or without an open model. */
export default function StandardDictionaryDialog({ isOpen, calls, onClose }: WorkflowWindowProps) {
  const { isFullSize, toggleSize, frame } = useFullSize({ width: 1000, height: 680 });
  return (
    <FloatingPanel isOpen={isOpen} calls={calls} minWidth={800} minHeight={500} {...frame}>
      <DictionaryManager isFullSize={isFullSize} onToggleSize={toggleSize} onClose={onClose} />
    </FloatingPanel>
  );
}
