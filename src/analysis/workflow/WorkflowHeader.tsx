/*
 * Draws the bar at the top of a workflow's window, with what is worked on and the buttons that act
 * on the workflow or its window. It runs and resets nothing itself: the buttons hand over to
 * callbacks, and the one for the settings emits an event on the bus. A full run, while there is
 * one, locks both running and resetting, and lends its count to the run button. Whether the
 * question before a reset is open is the one state kept here.
 */
import { Maximize2, Minimize2, Play, RotateCcw, SlidersHorizontal, X } from 'lucide-react';
import { useState } from 'react';
import type { WorkflowProgress } from '@/analysis/asking/progress';
import { EventBus } from '@/core/bus/EventBus';
import { Button, Question } from '@/ui/kit';
import type { Workflow } from './defineWorkflow';

interface Props {
  workflow: Workflow;
  title: string;
  /** Names the model or the project that is worked on. */
  subject: string;
  /**
   * Its mere presence means that a full run is going on.
   */
  fullRun: WorkflowProgress | undefined;
  /** Why not all steps can be run now. */
  obstacle?: string;
  onRunAll: () => void;
  /**
   * Goes to the question as its confirm action, so pressing the reset button alone resets nothing.
   */
  onReset: () => void;
  isFullSize: boolean;
  onToggleSize: () => void;
  onClose: () => void;
}

export function WorkflowHeader({ workflow, title, subject, fullRun, obstacle, ...on }: Props) {
  const [isAsking, setIsAsking] = useState(false);
  // An undefined `runUntilStep` shows the run button without a range, 3 puts (1~3단계) before it,
  // and 0 drops the button, the range and the obstacle together.
  const { icon: Icon, modelConfigTab, runUntilStep } = workflow;
  return (
    <header className="workflow-header">
      <div className="workflow-title">
        {Icon && <Icon size={18} className="title-icon" aria-hidden />}
        <h4 title={title}>{title}</h4>
        {subject && (
          <span className="workflow-subject" title={subject}>
            ({subject})
          </span>
        )}
      </div>
      {modelConfigTab && (
        <Button
          size="xs"
          variant="plain"
          icon={<SlidersHorizontal />}
          onClick={() => EventBus.emit('OPEN-MODEL-CONFIG', { tab: modelConfigTab })}
        >
          조사기준 설정
        </Button>
      )}
      {runUntilStep !== 0 && (
        <>
          {runUntilStep && <span className="workflow-scope-count">(1~{runUntilStep}단계)</span>}
          {!fullRun && obstacle && <span className="step-hint">{obstacle}</span>}
          <Button
            size="xs"
            variant="solid"
            icon={<Play />}
            disabled={!!fullRun || !!obstacle}
            onClick={on.onRunAll}
          >
            {fullRun ? `실행 중... (${fullRun.current}/${fullRun.total})` : '전체 실행'}
          </Button>
        </>
      )}
      <Button size="xs" icon={<RotateCcw />} disabled={!!fullRun} onClick={() => setIsAsking(true)}>
        초기화
      </Button>
      <Button
        size="xs"
        variant="plain"
        title={on.isFullSize ? '축소 (기본 크기)' : '확대 (최대 크기)'}
        icon={on.isFullSize ? <Minimize2 /> : <Maximize2 />}
        onClick={on.onToggleSize}
      />
      <Button size="xs" variant="plain" title="닫기" icon={<X />} onClick={on.onClose} />

      <Question
        isOpen={isAsking}
        type="warning"
        title="워크플로우 초기화"
        message="모든 분석 결과를 초기화하시겠습니까?"
        confirmText="초기화"
        confirmButtonColor="red-600"
        onClose={() => setIsAsking(false)}
        onConfirm={on.onReset}
      />
    </header>
  );
}
