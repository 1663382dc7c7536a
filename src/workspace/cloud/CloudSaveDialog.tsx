/*
 * Collects what the user wants to send to the server: the current model under a name and
 * description, or a choice of models from its project. The fields start from an earlier request if
 * one is given, else from the model, and live only in this window. The scope decides which fields
 * are shown, when saving is possible and what the request carries. Every way out closes the window
 * first and then calls onAnswer once, and sending is left to whoever receives the request.
 */
import { useId, useState } from 'react';
import { useParticipation } from '@/collab/groups/participation';
import { isOthersModel } from '@/collab/live/participation';
import type { ModelRecord } from '@/model/records/model';
import { Button, Dialog, FormItem, Input, Radio, Switcher, Tooltip } from '@/ui/kit';
import type { WindowProps } from '@/workspace/commands/openWindow';
import { ChangeSummary } from './ChangeSummary';
import { ProjectModelPicker } from './ProjectModelPicker';
import type { CloudSaveRequest } from './saveRequest';

interface Props extends WindowProps {
  model: ModelRecord;
  /** All open models. */
  models: ModelRecord[];
  /** What the user answered before a save that failed. */
  earlier?: CloudSaveRequest;
  /** Without a request the user has cancelled. */
  onAnswer: (request?: CloudSaveRequest) => void;
}

/**
 * Hint for the options that are drawn switched off and disabled, whatever the model.
 */
const NOT_YET = '준비 중';

/** Asks under which names a model goes to the server, and which others of its project go with it. */
export default function CloudSaveDialog({ isOpen, model, models, earlier, onAnswer, onClose }: Props) {
  // Prefix for the ids that tie each label to its input; useId keeps them apart from other
  // elements on the page.
  const id = useId();
  // A model opened in either of these two ways gets a suggested name of its own: "영업" becomes
  // "영업_복제". The suffix is not added to a name from an earlier request.
  const isCopy = ['공유그룹열기', '라이브모델열기'].includes(model.openMethod);
  // A request for chosen models carries no modelName, so after one of those the suggestion is
  // worked out anew. An empty string would be kept, as ?? replaces only null and undefined.
  const [modelName, setModelName] = useState(
    earlier?.modelName ?? (isCopy ? `${model.modelName}_복제` : model.modelName),
  );
  const [description, setDescription] = useState(earlier?.description ?? model.modelDescription);
  const [projectNm, setProjectNm] = useState(earlier?.projectNm ?? model.projectNm);
  const [scope, setScope] = useState<'current' | 'project'>('current');
  // For a model with a project these are the open models of the same project, itself included if
  // it is in the list. Without a project they are all open models, which is why the first
  // selection below compares the projects once more.
  const siblings = models.filter((other) => !model.projectNm || other.projectNm === model.projectNm);
  // Beside a model without a project stand those of others, which only the user can take out of theirs. A colleague's
  // model would become a new one of the user's own.
  const [selected, setSelected] = useState(
    siblings
      .filter((other) => other.projectNm === model.projectNm && !isOthersModel(other))
      .map(({ key }) => key),
  );
  const [savePreview, setSavePreview] = useState(true);
  const [shareWithGroup, setShareWithGroup] = useState(false);
  const { assignment } = useParticipation();
  // Sharing needs an assignment and a single model. The switch keeps its state while the scope is
  // 'project', but shows as off and is sent as false; going back to 'current' shows the earlier
  // choice again.
  const canShare = !!assignment && scope === 'current';
  // A name of spaces alone doesn't count, yet a valid name is sent as typed, without trimming. The
  // project name may stay empty in either scope.
  const canSave = scope === 'current' ? !!modelName.trim() : selected.length > 0;

  const cancel = () => {
    onClose();
    onAnswer();
  };
  // The check is needed although the button is disabled, because Enter in the name or project
  // field calls this too.
  const save = () => {
    if (!canSave) return;
    // The request holds either the name and description or the chosen keys, so the receiver can
    // tell the two scopes apart by selectedModels.
    const names = scope === 'current' ? { modelName, description } : { selectedModels: selected };
    onClose();
    onAnswer({ projectNm, savePreview, shareWithGroup: canShare && shareWithGroup, ...names });
  };

  return (
    <Dialog
      isOpen={isOpen}
      width={720}
      onClose={cancel}
      shouldCloseOnEsc={false}
      shouldCloseOnOverlayClick={false}
    >
      <h4>클라우드에 모델 저장</h4>
      <p className="mt-0.5 text-xs text-quiet">모델을 클라우드에 저장하고 언제 어디서나 접근하세요</p>
      {model.mdlrmdlId && model.initialStats && <ChangeSummary before={model.initialStats} model={model} />}
      {siblings.length > 1 && (
        <fieldset className="mt-4">
          <legend className="mb-1.5">
            <h6>저장 범위</h6>
          </legend>
          <Radio.Group value={scope} onChange={setScope}>
            <Radio value="current">현재 모델만 ({model.modelName})</Radio>
            <Radio value="project">프로젝트 전체 ({siblings.length}개)</Radio>
          </Radio.Group>
          {scope === 'project' && (
            <ProjectModelPicker
              models={siblings}
              currentKey={model.key}
              selected={selected}
              onSelect={setSelected}
            />
          )}
        </fieldset>
      )}
      <div className="mt-5 grid grid-cols-2 gap-8">
        <section>
          <h6 className="mb-3">모델 정보</h6>
          {scope === 'current' && (
            <>
              <FormItem label="모델명" asterisk htmlFor={`${id}-name`} className="mb-4">
                <Input
                  id={`${id}-name`}
                  value={modelName}
                  placeholder="모델명을 입력하세요"
                  onChange={(event) => setModelName(event.target.value)}
                  onEnter={save}
                />
              </FormItem>
              <FormItem label="설명" htmlFor={`${id}-description`} className="mb-4">
                <Input
                  id={`${id}-description`}
                  textArea
                  rows={2}
                  value={description}
                  placeholder="모델에 대한 설명을 입력하세요"
                  onChange={(event) => setDescription(event.target.value)}
                />
              </FormItem>
            </>
          )}
          <FormItem label="프로젝트명" htmlFor={`${id}-project`} className="mb-0">
            <Input
              id={`${id}-project`}
              value={projectNm}
              placeholder="프로젝트명을 입력하세요 (선택)"
              onChange={(event) => setProjectNm(event.target.value)}
              onEnter={save}
            />
          </FormItem>
        </section>
        <section>
          <h6 className="mb-3">저장 옵션</h6>
          <Option label="자동 저장" hint={NOT_YET} isOn={false} isDisabled />
          <Option label="미리보기 저장" isOn={savePreview} onChange={setSavePreview} />
          <Option label="이력 저장" hint={NOT_YET} isOn={false} isDisabled />
          <Option
            label="공유그룹 공유"
            hint={canShare ? undefined : '참여 모드에서 모델 하나를 저장할 때 사용할 수 있습니다'}
            isOn={canShare && shareWithGroup}
            isDisabled={!canShare}
            onChange={setShareWithGroup}
          />
        </section>
      </div>
      <div className="dialog-buttons">
        <Button onClick={cancel}>취소</Button>
        <Button variant="solid" autoFocus disabled={!canSave} onClick={save}>
          저장
        </Button>
      </div>
    </Dialog>
  );
}

interface OptionProps {
  label: string;
  /** Why the user can't change the choice. */
  hint?: string;
  isOn: boolean;
  isDisabled?: boolean;
  /**
   * Gets the state wanted after the click, not the one before it.
   */
  onChange?: (isOn: boolean) => void;
}

/**
 * One row of the options: a label, and a switch whose state is held by the parent. A hint is shown
 * as a tooltip around the switch alone.
 */
function Option({ label, hint, isOn, isDisabled, onChange }: OptionProps) {
  const id = useId();
  // The value is turned round here because the switch reports the state it had. Passing it on as
  // it is would leave the option where it was.
  const toggle = (
    <Switcher id={id} checked={isOn} disabled={isDisabled} onChange={(before) => onChange?.(!before)} />
  );
  return (
    <div className="flex h-10 items-center justify-between">
      <label htmlFor={id} className={isDisabled ? 'text-gray-400 dark:text-gray-500' : ''}>
        {label}
      </label>
      {hint ? <Tooltip title={hint}>{toggle}</Tooltip> : toggle}
    </div>
  );
}
