import type { LeftOutModel, WorkflowScope } from '@/core/state/daExtensionSlice';
import { labelModels } from '@/model/records/labelModels';
import { countAttributes, countEntities } from '@/model/records/lookups';
import { identityOf, type ModelRecord } from '@/model/records/model';

/** The open models of the active model's project. */
export const projectModelsOf = (
  { projectNm }: Pick<ModelRecord, 'projectNm'>,
  openModels: ModelRecord[],
): ModelRecord[] => (projectNm ? openModels.filter((model) => model.projectNm === projectNm) : []);

/**
 * Tells whether a model is one that was noted, also when it was closed and came back. It may be alone now, or have other
 * namesakes in its project.
 */
export function recognize(projectModels: ModelRecord[]) {
  const open = projectModels.map(identityOf);
  const labels = labelModels(projectModels);
  return (model: ModelRecord, { key, name }: LeftOutModel): boolean => {
    const { modelName, sourceFileName } = model;
    if (open.includes(key)) return key === identityOf(model);
    return [modelName, `${modelName} (${sourceFileName})`, labels.get(model.key)].includes(name);
  };
}

export function tickedModels(
  projectModels: ModelRecord[],
  { ticked, leftOut, offered }: Pick<WorkflowScope, 'ticked' | 'leftOut' | 'offered'>,
): ModelRecord[] {
  const isNoted = recognize(projectModels);
  const isLeftOut = (model: ModelRecord) =>
    leftOut?.some((noted) => isNoted(model, noted)) ?? offered?.includes(identityOf(model)) ?? true;
  return projectModels.filter((model) => ticked.includes(identityOf(model)) || !isLeftOut(model));
}

/** The models without a tick, with those among them that are closed and may come back. */
export function leaveOut(
  projectModels: ModelRecord[],
  ticked: string[],
  before: LeftOutModel[] = [],
): LeftOutModel[] {
  const isNoted = recognize(projectModels);
  const labels = labelModels(projectModels);
  return [
    ...before.filter((noted) => !projectModels.some((model) => isNoted(model, noted))),
    ...projectModels
      .filter((model) => !ticked.includes(identityOf(model)))
      .map((model) => ({ key: identityOf(model), name: labels.get(model.key) ?? model.modelName })),
  ];
}

/** The models that the steps work on. */
export function targetModelsOf(
  model: ModelRecord,
  projectModels: ModelRecord[],
  scope: WorkflowScope,
): ModelRecord[] {
  if (scope.isProject) return tickedModels(projectModels, scope);
  return model.key ? [model] : [];
}

/** As "5개 엔터티, 31개 속성". */
export function countModels(models: ModelRecord[]): string {
  const entities = models.reduce((sum, { nodes }) => sum + countEntities(nodes), 0);
  const attributes = models.reduce((sum, { attrs }) => sum + countAttributes(attrs), 0);
  return `${entities}개 엔터티, ${attributes}개 속성`;
}
