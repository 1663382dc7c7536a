/*
 * Draws the heading of a project and reports presses on it; whether it is unfolded is kept by the
 * list.
 */
import { ChevronDown, ChevronRight, CloudUpload, PencilLine, X } from 'lucide-react';
import { EventBus } from '@/core/bus/EventBus';
import { getEditionConfig } from '@/core/support/edition';
import { PanelButton } from '@/workspace/panel/PanelButton';
import type { Project } from './groupOpenModels';

interface Props {
  /**
   * Holds all open models of the project, also those hidden while it is folded. The count and the
   * cloud save therefore cover more than the rows in sight may show.
   */
  project: Project;
  isExpanded: boolean;
  onToggle: () => void;
  onRename: () => void;
  /**
   * Only asks for closing: the list answers with a question first.
   */
  onClose: () => void;
}

export function ProjectRow({ project, isExpanded, onToggle, onRename, onClose }: Props) {
  // While folded, the list still shows the active and the changed models below.
  const Arrow = isExpanded ? ChevronDown : ChevronRight;
  return (
    <div className="panel-row font-medium">
      <button type="button" className="panel-row-name" aria-expanded={isExpanded} onClick={onToggle}>
        <Arrow size={15} className="shrink-0 text-gray-400" aria-hidden />
        <span className="truncate" title={project.name}>
          {project.name}
        </span>
        <span className="shrink-0 text-xs font-normal text-quiet">({project.models.length}개 모델)</span>
      </button>
      <span className="panel-row-buttons">
        <PanelButton icon={PencilLine} label="프로젝트명 변경" onClick={onRename} />
        {!getEditionConfig().isStandalone && (
          <PanelButton
            icon={CloudUpload}
            label="프로젝트 전체 클라우드 저장"
            onClick={() =>
              EventBus.emit('SAVE-PROJECT-TO-CLOUD', { projectName: project.name, models: project.models })
            }
          />
        )}
        <PanelButton icon={X} label="프로젝트 전체 닫기" className="hover:text-red-500" onClick={onClose} />
      </span>
    </div>
  );
}
