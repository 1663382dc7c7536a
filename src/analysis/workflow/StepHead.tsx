import { Play } from 'lucide-react';
import { type ReactNode, useContext } from 'react';
import { Button } from '@/ui/kit';
import { ShownStepContext } from './useStepRun';
import './workflow.css';

interface Props {
  runLabel: string;
  canRun?: boolean;
  /** False where the step has nothing to do of its own: it then runs only to take over changes of earlier steps. */
  hasWork?: boolean;
  onRun: () => unknown;
  icon?: ReactNode;
  /** Why the step can't run yet. */
  hint?: string | false;
  children: ReactNode;
}

/** What a step is about, and the button that does it. */
export function StepHead({
  runLabel,
  canRun = true,
  hasWork = true,
  onRun,
  icon = <Play />,
  hint,
  children,
}: Props) {
  const isOutdated = useContext(ShownStepContext)?.isOutdated;
  return (
    <div className="step-head">
      <div className="step-about">{children}</div>
      {hint && <span className="step-hint">{hint}</span>}
      <Button
        size="sm"
        variant="solid"
        icon={icon}
        disabled={!canRun || !(hasWork || isOutdated)}
        onClick={onRun}
      >
        {runLabel}
      </Button>
    </div>
  );
}
