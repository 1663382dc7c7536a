import { Play } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '@/ui/kit';
import './workflow.css';

interface Props {
  runLabel: string;
  canRun?: boolean;
  onRun: () => unknown;
  icon?: ReactNode;
  /** Why the step can't run yet. */
  hint?: string | false;
  children: ReactNode;
}

/** What a step is about, and the button that does it. */
export const StepHead = ({ runLabel, canRun = true, onRun, icon = <Play />, hint, children }: Props) => (
  <div className="step-head">
    <div className="step-about">{children}</div>
    {hint && <span className="step-hint">{hint}</span>}
    <Button size="sm" variant="solid" icon={icon} disabled={!canRun} onClick={onRun}>
      {runLabel}
    </Button>
  </div>
);
