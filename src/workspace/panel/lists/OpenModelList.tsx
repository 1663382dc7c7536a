/*
 * Shows the open models from the store, grouped by project, with those of no project below. Rows
 * and project headings only report what was pressed; this component keeps which projects are
 * unfolded and which field or dialog is open. Closing goes through a question that first gathers
 * what would be lost. Models opened from a share group are left out by the grouping and get no row
 * here.
 */
import { Plus } from 'lucide-react';
import { useDeferredValue, useState } from 'react';
import { useAppSelector } from '@/core/state/store';
import { createModel } from '@/editing/models';
import { labelModels } from '@/model/records/labelModels';
import type { ModelRecord } from '@/model/records/model';
import { describeLostResults } from '@/workspace/models/describeLoss';
import { ModelHistoryDialog } from '@/workspace/panel/history/ModelHistoryDialog';
import { NameField } from '@/workspace/panel/NameField';
import { PanelButton } from '@/workspace/panel/PanelButton';
import { CloseModelsDialog, type Closing } from './CloseModelsDialog';
import { groupOpenModels, type Project } from './groupOpenModels';
import { ModelRow } from './ModelRow';
import { ProjectRow } from './ProjectRow';
import { RenameProjectDialog } from './RenameProjectDialog';

/** The open models: which one is on show, which ones have changes, and how to make, name and close them. */
export function OpenModelList() {
  // Deferred, so the rows may lag behind a change for a moment. The active key below is not, so
  // the highlight moves without waiting for them.
  const models = useDeferredValue(useAppSelector((state) => state.base.common.multiModelData));
  const activeKey = useAppSelector((state) => state.base.common.modelInfo.key);
  const [isNaming, setIsNaming] = useState(false);
  const [expanded, setExpanded] = useState<string[]>([]);
  const [closing, setClosing] = useState<Closing>();
  // The dialog gets its target only once the lost results are known, so it does not open before it
  // can name them.
  const askToClose = async (asked: Omit<Closing, 'lostResults'>) =>
    setClosing({ ...asked, lostResults: await describeLostResults(asked.models) });
  const [renaming, setRenaming] = useState<Project>();
  /** The model whose history is open, as it stood then. */
  const [studied, setStudied] = useState<ModelRecord>();
  const { projects, noProject } = groupOpenModels(Object.values(models));
  // Names are told apart within each group, not across all: a 판매 in one project and a 판매 in
  // another are not numbered against each other, while two in the same project are.
  const labels = new Map(
    [noProject, ...projects.map((project) => project.models)].flatMap((list) => [...labelModels(list)]),
  );

  const row = (model: ModelRecord) => {
    const name = labels.get(model.key) ?? model.modelName;
    return (
      <ModelRow
        key={model.key}
        model={model}
        label={name}
        isActive={model.key === activeKey}
        onShowHistory={() => setStudied(model)}
        onClose={() => void askToClose({ name, models: [model], isProject: false })}
      />
    );
  };
  // Projects are remembered by name, so one that gets a new name is folded again.
  const toggle = (name: string) =>
    setExpanded(expanded.includes(name) ? expanded.filter((other) => other !== name) : [...expanded, name]);

  return (
    <section aria-label="모델 목록">
      <header className="panel-heading">
        <span className="grow">모델 목록</span>
        <PanelButton icon={Plus} label="새 모델" onClick={() => setIsNaming(true)} />
      </header>
      {projects.map((project) => {
        // Projects start folded, as the list of unfolded names starts empty.
        const isExpanded = expanded.includes(project.name);
        // What is on show or unsaved stays in sight.
        const pinned = project.models.filter((model) => model.key === activeKey || model.changed);
        return (
          <div key={project.name}>
            <ProjectRow
              project={project}
              isExpanded={isExpanded}
              onToggle={() => toggle(project.name)}
              onRename={() => setRenaming(project)}
              onClose={() => void askToClose({ ...project, isProject: true })}
            />
            <div className="ps-4">{(isExpanded ? project.models : pinned).map(row)}</div>
          </div>
        );
      })}
      {noProject.map(row)}
      {isNaming && (
        <NameField
          placeholder="새 모델 이름"
          ifBlank="stay"
          onCancel={() => setIsNaming(false)}
          onName={(modelName) => {
            // Reached only with a name: a blank one keeps the field open.
            setIsNaming(false);
            createModel({ modelName });
          }}
        />
      )}
      <CloseModelsDialog target={closing} onClose={() => setClosing(undefined)} />
      {studied && <ModelHistoryDialog model={studied} onClose={() => setStudied(undefined)} />}
      {renaming && <RenameProjectDialog project={renaming} onClose={() => setRenaming(undefined)} />}
    </section>
  );
}
