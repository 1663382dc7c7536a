import { type LucideIcon, Play } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { WorkflowProgressOverlay } from '@/analysis/workflow/WorkflowProgressOverlay';
import { Button, Dialog, Fold } from '@/ui/kit';
import type { AnalysisRun } from './useAnalysis';
import './frame.css';

export interface AnalysisWindowProps {
  isOpen: boolean;
  onClose: () => void;
}

interface FrameProps extends AnalysisWindowProps {
  width: number;
  height: number;
  children: ReactNode;
}

/** A large window that a press beside it doesn't close. */
export const AnalysisFrame = ({ isOpen, onClose, width, height, children }: FrameProps) => (
  <Dialog
    isOpen={isOpen}
    closable={false}
    width={width}
    height={`min(${height}px, 100vh - 2 * var(--dialog-margin))`}
    className="dialog-wide"
    contentClassName="analysis-window"
    shouldCloseOnOverlayClick={false}
    onRequestClose={onClose}
  >
    {children}
  </Dialog>
);

interface Props extends FrameProps {
  title: string;
  icon: LucideIcon;
  /** Beside the title. */
  note?: ReactNode;
  runLabel: string;
  /** On the button while the analysis runs; how far it is follows in brackets. */
  busyLabel?: string;
  /** In the place of the results while the analysis runs. */
  busyText: string;
  canRun?: boolean;
  run: AnalysisRun | undefined;
  onRun: () => void;
  /** What the user should know of the result on show. */
  hint?: string | false;
  settings?: { title: ReactNode; aside?: ReactNode; content: ReactNode };
  footer?: ReactNode;
}

/** The window of every analysis of a whole model: settings that unfold, the results, and a button to run it. */
export function AnalysisWindow({
  isOpen,
  onClose,
  title,
  icon: Icon,
  note,
  width,
  height,
  runLabel,
  busyLabel = '분석 중...',
  busyText,
  canRun = true,
  run,
  onRun,
  hint,
  settings,
  footer,
  children,
}: Props) {
  const [isUnfolded, setIsUnfolded] = useState(false);
  const percentage = run?.progress?.percentage;
  return (
    <AnalysisFrame isOpen={isOpen} onClose={onClose} width={width} height={height}>
      <header className="analysis-header">
        <Icon size={18} className="title-icon" aria-hidden />
        <h4>{title}</h4>
        <span className="min-w-0 grow text-quiet">{note}</span>
        <Button size="sm" variant="solid" icon={<Play />} disabled={!!run || !canRun} onClick={onRun}>
          {run ? busyLabel + (percentage ? ` (${percentage}%)` : '') : runLabel}
        </Button>
      </header>
      {settings && (
        <Fold title={settings.title} aside={settings.aside} isOpen={isUnfolded} onToggle={setIsUnfolded}>
          {settings.content}
        </Fold>
      )}
      {hint && !run && <p className="text-amber-700 dark:text-amber-400">{hint}</p>}
      <div className="analysis-body">
        {children}
        <WorkflowProgressOverlay
          isVisible={!!run}
          message={busyText}
          progress={run?.progress}
          canStop
          onStop={run?.stop}
        />
      </div>
      <footer className="analysis-footer">
        <div className="min-w-0 grow text-quiet">{footer}</div>
        <Button size="sm" onClick={onClose}>
          닫기
        </Button>
      </footer>
    </AnalysisFrame>
  );
}
