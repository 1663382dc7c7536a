/*
 * Asks for a new project name and applies it to the models that are the user's own. Those of
 * others keep the old project, so after renaming both names can exist side by side.
 */
import { useState } from 'react';
import { isOthersModel } from '@/collab/live/participation';
import { tellUser } from '@/core/bus/tellUser';
import { renameProject } from '@/editing/models';
import { Button, Dialog, Input } from '@/ui/kit';
import type { Project } from './groupOpenModels';

/** The dialog mounts its content later than itself: only the field knows when it is there. */
const selectText = (field: HTMLInputElement | null) => field?.select();

/** Gives a project, and with it the user's own open models in it, another name. */
export function RenameProjectDialog({ project, onClose }: { project: Project; onClose: () => void }) {
  const [text, setText] = useState(project.name);
  // With five models of which two are others', this is 3: the text speaks of three models and adds
  // that the rest stay. With 0 the button is disabled.
  const ownCount = project.models.filter((model) => !isOthersModel(model)).length;
  const canRename = ownCount > 0 && !!text.trim();

  const rename = () => {
    const newProjectNm = text.trim();
    // Enter gets here past the disabled button, so the condition is checked again. A blank or
    // unchanged name just closes the dialog, without a message.
    if (canRename && newProjectNm !== project.name) {
      renameProject(project.name, newProjectNm, isOthersModel);
      tellUser(`프로젝트명이 "${project.name}"에서 "${newProjectNm}"(으)로 변경되었습니다.`);
    }
    onClose();
  };

  return (
    <Dialog isOpen width={420} onClose={onClose} onRequestClose={onClose}>
      <h5>프로젝트명 변경</h5>
      <p className="mt-3 mb-2">
        {ownCount > 0
          ? `"${project.name}" 프로젝트의 ${ownCount}개 모델에 적용됩니다.`
          : '다른 사용자의 모델만 있는 프로젝트는 이름을 바꿀 수 없습니다.'}
        {ownCount > 0 &&
          ownCount < project.models.length &&
          ' 다른 사용자의 모델은 원래 프로젝트에 그대로 있습니다.'}
      </p>
      <Input
        ref={selectText}
        autoFocus
        value={text}
        placeholder="새 프로젝트명"
        aria-label="새 프로젝트명"
        onChange={(event) => setText(event.target.value)}
        onEnter={rename}
      />
      <div className="dialog-buttons">
        <Button onClick={onClose}>취소</Button>
        <Button variant="solid" disabled={!canRename} onClick={rename}>
          변경
        </Button>
      </div>
    </Dialog>
  );
}
