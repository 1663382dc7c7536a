/*
 * Shows the scope of an analysis and, on the first step, lets the user change it. The only state
 * kept here is whether the model list is unfolded; each choice goes up through onChange as a whole
 * WorkflowScope and comes back as the scope prop. tickedModels turns that scope into the models
 * that are counted and shown as ticked.
 */
import { useState } from 'react';
import type { WorkflowScope } from '@/core/state/daExtensionSlice';
import { countEntities } from '@/model/records/lookups';
import { identityOf, type ModelRecord } from '@/model/records/model';
import { Button, Radio } from '@/ui/kit';
import { ModelPicker } from './ModelPicker';
import { countModels, leaveOut, tickedModels } from './scope';

interface Props {
  model: ModelRecord;
  projectModels: ModelRecord[];
  scope: WorkflowScope;
  onChange: (scope: WorkflowScope) => void;
  /** Past the first step the scope is shown, but can't be changed. */
  isReadOnly: boolean;
  /** Names of the models that the results are about, where these may be others than the chosen ones. */
  fixedModels?: string[];
}

/** Chooses whether an analysis looks at one model or at its whole project. */
export function ScopeBar({ model, projectModels, scope, onChange, isReadOnly, fixedModels }: Props) {
  const ticked = tickedModels(projectModels, scope);
  // Undefined until the user unfolds or folds the list or ticks a model; until then isListOpen
  // follows whether any model is ticked.
  const [isUnfolded, setIsUnfolded] = useState<boolean>();
  // Without a model there is nothing to look at: the user is to choose.
  const isListOpen = isUnfolded ?? ticked.length === 0;
  const ownCount = `(${countModels([model])})`;
  const tickedCount = `(${ticked.length}개 모델, ${countModels(ticked)})`;

  // This early return must stay below useState, since hooks have to run in the same order at each
  // draw.
  if (isReadOnly) {
    return (
      <div className="workflow-scope workflow-scope-row">
        <strong>조사 범위:</strong>
        {fixedModels ? (
          <span className="truncate" title={fixedModels.join(', ')}>
            {fixedModels.join(', ')}
          </span>
        ) : (
          <span>
            {scope.isProject ? '현재 프로젝트' : '현재 모델'}
            <span className="workflow-scope-count">{scope.isProject ? tickedCount : ownCount}</span>
          </span>
        )}
        <span className="workflow-scope-count">(1단계에서 변경 가능)</span>
      </div>
    );
  }

  const all = projectModels.map(identityOf);
  // Choosing the project ticks each of its models and forgets the ones left out. Going back to the
  // single model only switches isProject, so ticked and leftOut stay in the scope.
  const choose = (choice: unknown) =>
    onChange(
      choice === 'project' ? { isProject: true, ticked: all, leftOut: [] } : { ...scope, isProject: false },
    );
  const canList = scope.isProject && projectModels.length > 0;

  return (
    <div className="workflow-scope">
      <div className="workflow-scope-row">
        <strong>조사 범위:</strong>
        <Radio.Group value={scope.isProject ? 'project' : 'model'} onChange={choose} aria-label="조사 범위">
          <Radio value="model">
            현재 모델<span className="workflow-scope-count">{ownCount}</span>
          </Radio>
          <Radio value="project" disabled={!model.projectNm}>
            현재 프로젝트
            <span className="workflow-scope-count">
              {scope.isProject && ticked.length > 0 ? tickedCount : `(${projectModels.length}개 모델)`}
            </span>
          </Radio>
        </Radio.Group>
        {canList && (
          <Button size="xs" aria-expanded={isListOpen} onClick={() => setIsUnfolded(!isListOpen)}>
            {isListOpen ? '접기' : '모델 선택'}
          </Button>
        )}
      </div>
      {canList && isListOpen && (
        <ModelPicker
          models={projectModels}
          ticked={ticked.map(identityOf)}
          onChange={(next) => {
            // Pins the list open. It may be open only because nothing was ticked, and the first
            // tick would otherwise fold it under the user's hand.
            setIsUnfolded(true);
            // ticked and leftOut change together; leaveOut also gets the earlier leftOut to work
            // from.
            onChange({ ...scope, ticked: next, leftOut: leaveOut(projectModels, next, scope.leftOut) });
          }}
          describe={({ nodes }) => `${countEntities(nodes)}엔터티`}
        />
      )}
    </div>
  );
}
