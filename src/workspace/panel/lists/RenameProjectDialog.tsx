import { useState } from 'react';
import { tellUser } from '@/core/bus/tellUser';
import { renameProject } from '@/editing/models';
import { Button, Dialog, Input } from '@/ui/kit';
import type { Project } from './groupOpenModels';

/** The dialog mounts its content later than itself: only the field knows when it is there. */
const selectText = (field: HTMLInputElement | null) => field?.select();

/** Gives a project, and with it all its open models, another name. */
export function RenameProjectDialog({ project, onClose }: { project: Project; onClose: () => void }) {
  const [text, setText] = useState(project.name);

  const rename = () => {
    const newProjectNm = text.trim();
    if (newProjectNm && newProjectNm !== project.name) {
      renameProject(project.name, newProjectNm);
      tellUser(`프로젝트명이 "${project.name}"에서 "${newProjectNm}"(으)로 변경되었습니다.`);
    }
    onClose();
  };

  return (
    <Dialog isOpen width={420} onClose={onClose} onRequestClose={onClose}>
      <h5>프로젝트명 변경</h5>
      <p className="mt-3 mb-2">
        "{project.name}" 프로젝트의 {project.models.length}개 모델에 적용됩니다.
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
        <Button variant="solid" disabled={!text.trim()} onClick={rename}>
          변경
        </Button>
      </div>
    </Dialog>
  );
}
