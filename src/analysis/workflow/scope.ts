import type { WorkflowScope } from '@/core/state/daExtensionSlice';
import { countAttributes, countEntities } from '@/model/records/lookups';
import { identityOf, type ModelRecord } from '@/model/records/model';

/** The open models of the active model's project. */
export const projectModelsOf = (
  { projectNm }: Pick<ModelRecord, 'projectNm'>,
  openModels: ModelRecord[],
): ModelRecord[] => (projectNm ? openModels.filter((model) => model.projectNm === projectNm) : []);

export const tickedModels = (
  projectModels: ModelRecord[],
  { ticked, offered }: Pick<WorkflowScope, 'ticked' | 'offered'>,
): ModelRecord[] =>
  projectModels.filter((model) => {
    const id = identityOf(model);
    return ticked.includes(id) || (!!offered && !offered.includes(id));
  });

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
