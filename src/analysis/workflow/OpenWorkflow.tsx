/*
 * Draws an open workflow: header, step tabs, the screen of the step on show and the progress over
 * it. The active model decides the place, and the place decides which record and runs are read;
 * the runs live outside the component in stepRuns and fullRuns, so they outlast a change of model.
 * The targets worked out here go to the runs and, through ShownStepContext, to the screens. The
 * step on show is local state that goToStep also writes to the record, and a run of all steps
 * overrides it.
 */
import { Check, ChevronRight, RefreshCw } from 'lucide-react';
import { Fragment, useEffect, useMemo, useState } from 'react';
import type { WorkflowProgress } from '@/analysis/asking/progress';
import { tellUser } from '@/core/bus/tellUser';
import { type RecordPlace, type StepKey, workflowActions } from '@/core/state/daExtensionSlice';
import { activeModel, useAppDispatch, useAppSelector } from '@/core/state/store';
import { useViewState } from '@/core/state/viewState';
import { logInfo } from '@/core/support/logging';
import { labelModels } from '@/model/records/labelModels';
import { Tabs } from '@/ui/kit';
import type { Workflow } from './defineWorkflow';
import {
  isStepDone,
  isStepOutdated,
  OUTDATED_TEXT,
  placeOf,
  resultsIn,
  scopeIn,
  stepKeysOf,
} from './records';
import { fullRunIdOf, fullRuns, runAllSteps } from './runAllSteps';
import { runIdOf, runStep, stepRuns } from './runStep';
import { ScopeBar } from './ScopeBar';
import { projectModelsOf, targetModelsOf } from './scope';
import { useStepRequests } from './useStepRequests';
import { ShownStepContext } from './useStepRun';
import { WorkflowHeader } from './WorkflowHeader';
import { WorkflowProgressOverlay } from './WorkflowProgressOverlay';
import './workflow.css';

interface Props {
  workflow: Workflow;
  title: string;
  isFullSize: boolean;
  onToggleSize: () => void;
  onClose: () => void;
}

/** What stands in an open workflow window. It opens on the step at work, else on the first one. */
export function OpenWorkflow({ workflow, onClose, ...header }: Props) {
  const dispatch = useAppDispatch();
  const model = useAppSelector((state) => state.base.common.modelInfo);
  const openModels = useAppSelector((state) => state.base.common.multiModelData);
  const modelLabel = labelModels(Object.values(openModels)).get(model.key) ?? model.modelName;
  const { workflow: records, modelKey } = placeOf(workflow, model);
  // Rebuilt only when one of its two parts changes. The effect below depends on place and would
  // run after every draw if it were a fresh object each time.
  const place = useMemo(() => ({ workflow: records, modelKey }), [records, modelKey]);
  const record = useAppSelector((state) => state.base.daExtension[records][modelKey]);

  const steps = stepKeysOf(workflow);
  const findStepAtWork = (runs: ReturnType<typeof stepRuns.get>) =>
    steps.find((key) => runs[runIdOf(place, key)]);
  // The starting step is worked out at the first draw only; a single step that starts later
  // doesn't move the tab by itself.
  const [step, setStep] = useState(() => findStepAtWork(stepRuns.get()) ?? steps[0]);
  const [resetCount, setResetCount] = useState(0);
  const isAtWork = useViewState(stepRuns, (runs) => !!runs[runIdOf(place, step)]);
  const stepAtWork = useViewState(stepRuns, findStepAtWork);
  const fullRun = useViewState(fullRuns, (runs) => runs[fullRunIdOf(place)]);

  const projectModels = workflow.hasScope ? projectModelsOf(model, Object.values(openModels)) : [];
  const wantedScope = scopeIn(workflow, model, projectModels, record);
  // A stored project scope counts for nothing while the model has no project name; targets, header
  // and ScopeBar all use this corrected scope.
  const scope = { ...wantedScope, isProject: wantedScope.isProject && !!model.projectNm };
  const targets = {
    model,
    targetModels: targetModelsOf(model, projectModels, scope),
    isProjectScope: scope.isProject,
  };

  // Creates the record of a model when it is first on show. It waits for a model with a key, and
  // an existing record stops it, so stored results aren't started anew.
  useEffect(() => {
    if (!model.key || record) return;
    logInfo('[WorkflowDialog] 워크플로우 초기화:', place);
    dispatch(workflowActions.initWorkflow(place));
  }, [dispatch, model.key, record, place]);

  // A run of all steps shows the step it is at.
  const stepOfAll = fullRun && steps[(fullRun.current ?? 1) - 1];
  // Setting state while drawing makes React draw again at once with the right step, and the
  // comparison ends the loop. current counts from 1, so 2 shows steps[1]; without a current the
  // first step is shown.
  if (stepOfAll && stepOfAll !== step) setStep(stepOfAll);

  const goToStep = (next: StepKey) => {
    // Also called when the run of a step ends, and by then another model may be on show.
    const isOnShow = placeOf(workflow, activeModel()).modelKey === modelKey;
    // During a run of all steps the code above picks the step, so a move made here would be undone
    // at the next draw.
    if (!isOnShow || !steps.includes(next) || fullRun) return;
    logInfo('[WorkflowDialog] 단계 이동:', next);
    setStep(next);
    // The record counts steps from 1: the second step, at index 1, is stored as 2.
    dispatch(workflowActions.setCurrentStep({ ...place, step: steps.indexOf(next) + 1 }));
  };
  useStepRequests(workflow, {
    run: (wanted) => void runStep(workflow, wanted, targets),
    goTo: (wanted) => wanted !== step && goToStep(wanted),
  });

  // After the clear, record is still the one from the last draw, which is how the persist setting
  // and the scope get back into the new record. Raising resetCount changes the key of the screen,
  // so what was typed there goes too.
  const reset = () => {
    dispatch(workflowActions.clearWorkflow(place));
    dispatch(workflowActions.initWorkflow({ ...place, persist: record?.persistWorkflow }));
    dispatch(workflowActions.setScope({ ...place, scope: record?.scope }));
    setStep(steps[0]);
    setResetCount(resetCount + 1);
    tellUser('워크플로우가 초기화되었습니다.');
  };

  // On the first step the scope can still be changed, so the models of earlier results aren't
  // named there; the header then falls back to the project or the model.
  const fixedModels =
    step === steps[0]
      ? undefined
      : workflow.fixedModels?.(resultsIn(workflow, record), Object.values(openModels));
  const projectText = `프로젝트: ${model.projectNm} (${targets.targetModels.length}개 모델)`;

  const { screen: Screen } = workflow.steps[step];
  const shownStep = {
    ...targets,
    workflow,
    step,
    isOutdated: isStepOutdated(workflow, record, step),
    goToStep,
    close: onClose,
  };

  return (
    <>
      <WorkflowHeader
        {...header}
        workflow={workflow}
        subject={fixedModels?.join(', ') ?? (scope.isProject ? projectText : modelLabel)}
        fullRun={fullRun}
        obstacle={stepAtWork && `${workflow.steps[stepAtWork].label} 실행 중`}
        onRunAll={() => void runAllSteps(workflow, targets)}
        onReset={reset}
        onClose={onClose}
      />
      <div className="workflow-body">
        <Tabs
          className="flex min-h-0 grow flex-col"
          inert={!!fullRun}
          value={step}
          onChange={(next) => goToStep(next as StepKey)}
        >
          <Tabs.TabList className="workflow-steps">
            {steps.map((key, index) => {
              // Outdated wins over done: such a step shows the refresh icon and a hint, not the
              // check mark.
              const isOutdated = isStepOutdated(workflow, record, key);
              const isDone = !isOutdated && isStepDone(record, key);
              return (
                <Fragment key={key}>
                  {index > 0 && <ChevronRight size={14} className="shrink-0 text-gray-400" aria-hidden />}
                  <Tabs.TabNav
                    value={key}
                    className={isOutdated ? 'step-hint' : isDone ? 'workflow-step-done' : undefined}
                    title={isOutdated ? OUTDATED_TEXT : undefined}
                    icon={
                      isOutdated ? (
                        <RefreshCw aria-label="다시 실행 필요" />
                      ) : (
                        isDone && <Check aria-label="완료" />
                      )
                    }
                  >
                    {workflow.steps[key].label}
                  </Tabs.TabNav>
                </Fragment>
              );
            })}
          </Tabs.TabList>
          {workflow.hasScope && (
            <ScopeBar
              model={model}
              projectModels={projectModels}
              scope={scope}
              onChange={(next) => dispatch(workflowActions.setScope({ ...place, scope: next }))}
              isReadOnly={step !== steps[0]}
              fixedModels={fixedModels}
            />
          )}
          <ShownStepContext value={shownStep}>
            <Tabs.TabContent value={step} className="workflow-pane">
              <div className="workflow-screen" inert={isAtWork}>
                {/* A new key makes a new screen: what it remembers belongs to one model, and goes with a reset. */}
                <Screen key={`${step} ${resetCount} ${modelKey}`} />
              </div>
              {!fullRun && <StepProgress workflow={workflow} place={place} step={step} />}
            </Tabs.TabContent>
          </ShownStepContext>
        </Tabs>
        {record?.lastUpdated && (
          <footer className="workflow-footer">
            마지막 업데이트: {new Date(record.lastUpdated).toLocaleString('ko-KR')}
          </footer>
        )}
        {fullRun && <StepProgress workflow={workflow} place={place} step={step} fullRun={fullRun} />}
      </div>
    </>
  );
}

interface StepProgressProps {
  workflow: Workflow;
  place: RecordPlace;
  step: StepKey;
  /**
   * Given only while all steps run; the overlay is then drawn beside the tabs instead of inside
   * the pane of one step.
   */
  fullRun?: WorkflowProgress;
}

/** How far the step on show has come. It reads the progress itself, so that the rest isn't drawn again with it. */
function StepProgress({ workflow, place, step, fullRun }: StepProgressProps) {
  const run = useViewState(stepRuns, (runs) => runs[runIdOf(place, step)]);
  const { label, busyText, canPause } = workflow.steps[step];
  // In a full run there may be moments when the step on show has no run; run is then undefined,
  // and fullRun alone keeps the overlay up.
  const { progress } = run ?? {};
  // The step's own progress says more than which step it is.
  const progressOfAll = fullRun && {
    ...(progress?.total ? progress : fullRun),
    message: [label, progress?.message].filter(Boolean).join(' - '),
  };
  // At step 2 of 3 the heading reads 2/3 from fullRun, while the progress takes the step's own
  // count once that has a total above 0. Without a full run progressOfAll is undefined and the
  // step's progress is used as it is.
  return (
    <WorkflowProgressOverlay
      isVisible={!!run || !!fullRun}
      message={fullRun ? `전체 실행 중... (${fullRun.current}/${fullRun.total}단계)` : busyText}
      progress={progressOfAll ?? progress}
      logs={progress?.logs}
      showLogs
      canStop
      onStop={run?.stop}
      isStopping={run?.isStopping}
      isPaused={run?.isPaused}
      onTogglePause={canPause ? run?.togglePause : undefined}
    />
  );
}
